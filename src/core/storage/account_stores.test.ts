/*
 * Checks what a change of session does to the folders under `local` and to a store that somebody
 * still holds. `phone` prepares logins and folders over memory files and secrets, and returns the
 * controller with `store`, which asks the provider anew at each call. A test changes the session
 * and then works with `store()`. The provider has queued any erasing ahead of that store's work,
 * and so has the closing of the store before it.
 */
import { beforeEach, expect, test } from 'vitest'
import { createScope, override } from '@/platform/container/container'
import { type Files, filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { SecretLost, SecureStorageUnavailable, secureStorageProvider } from '@/platform/files/secure_storage'
import { wait } from '@/platform/time/timers'
import { type SessionController, sessionProvider } from '../auth/session'
import { collectReports, loginFor, MemorySecrets, storageOn, tokensOf } from '../auth/testing'
import { localStoreProvider } from './account_stores'
import { deviceStoreProvider } from './local_store'

beforeEach(() => {
  collectReports()
})

/** Boris is signed in, Anna is kept, and something of Carl was left behind. */
async function phone({ problem, files = memoryFiles() }: { problem?: Error; files?: Files } = {}) {
  const secrets = new MemorySecrets()
  const storage = storageOn(secrets)
  const always = { isCurrent: true }
  await storage.storeLogin(loginFor('anna'), always)
  await storage.switchLogin(undefined, undefined, always)
  await storage.storeLogin(loginFor('boris'), always)
  // Set after the logins are stored, so that the problem can't disturb this preparation.
  secrets.problem = problem
  for (const account of ['anna', 'boris', 'carl'])
    await files.write(`local/${account}/durable/x`, new Uint8Array())

  const scope = createScope({
    overrides: [override(secureStorageProvider, () => secrets), override(filesProvider, () => files)],
  })
  await scope.read(deviceStoreProvider).write('language', {})
  const session = scope.read(sessionProvider.controller)
  const store = () => scope.read(localStoreProvider)
  store()
  await wait(0)
  return { files, scope, session, store }
}

// Folders are erased when the session is signed out and its `remainingIds` are known. Signing out
// Boris leaves Anna, so the folders of Boris and Carl go; putting Boris aside keeps him among the
// remaining, and Carl's alone goes. A change of account is no sign-out, and without `remainingIds`
// all folders stay.
test.each<[string, string, (session: SessionController) => unknown, Error?]>([
  ['a start', 'anna boris carl device', () => {}],
  ['a sign-out', 'anna device', session => session.signOut()],
  ['putting the account aside', 'anna boris device', session => session.switchAccount(undefined)],
  ['a change of account', 'anna boris carl device', session => session.switchAccount('anna')],
  [
    'a sign-out before the kept accounts could be read',
    'anna boris carl device',
    session => session.end(),
    new SecureStorageUnavailable(),
  ],
  ['the loss of the kept accounts', 'anna boris carl device', () => {}, new SecretLost()],
])('%s leaves the data of %s', async (_, left, happen, problem) => {
  const { files, session, store } = await phone(problem && { problem })
  await happen(session)
  // The new store starts after the queued erasing, so its answer means that the folders are gone.
  // Without this wait the list could be read too early.
  await store().keys('')
  expect((await files.directories('local')).sort().join(' ')).toBe(left)
})

test('work of an earlier session finds nothing, changes nothing, and ends before the next begins', async () => {
  const memory = memoryFiles()
  const log: string[] = []
  let finish = () => {}
  const slow = new Promise<void>(resolve => {
    finish = resolve
  })
  const { session, store } = await phone({
    files: {
      ...memory,
      async write(path, content, options) {
        if (options?.durable) await slow
        await memory.write(path, content, options)
        log.push(`written ${path.split('/')[1]}`)
      },
      read(path) {
        log.push(`read ${path.split('/')[1]}`)
        return memory.read(path)
      },
    },
  })
  const old = store()
  await old.write('me', { name: 'Boris' })
  const running = old.write('durable:unsent', { text: 'hello' }, { durable: true })
  // One microtask lets the write pass the check for an open store. Otherwise the change of session
  // could close the store first, and the write would be dropped like `late`.
  await Promise.resolve()
  log.length = 0

  await session.switchAccount('anna')
  const late = old.write('me', { name: 'late' })
  const next = store().read('me')
  finish()
  expect(await next).toBeUndefined()
  await Promise.all([running, late])
  // `late` has left no line, and Anna's read began after Boris's slow write had ended, though it
  // was asked for before `finish`.
  expect(log).toEqual(['written boris', 'read anna'])
  expect(await old.read('me')).toBeUndefined()
  expect(await old.keys('')).toEqual([])
  await expect(old.keepFile('photo', new Blob())).rejects.toThrow('Account store closed')

  await session.switchAccount('boris')
  expect(await store().read('me')).toEqual({ name: 'Boris' })
  expect(await store().read('durable:unsent')).toEqual({ text: 'hello' })
})

test('what is kept while nobody is signed in stays out of the next account', async () => {
  const { files, session, store } = await phone()
  await session.switchAccount(undefined)
  await store().write('draft', { a: 1 })
  expect(await store().read('draft')).toEqual({ a: 1 })
  await session.signIn(tokensOf('dora'), {}, session.lease())
  expect(await store().read('draft')).toBeUndefined()
  // The store without an account had memory files of its own, so its folder can't turn up among
  // the phone's.
  expect(await files.directories('local')).not.toContain('nobody')
})
