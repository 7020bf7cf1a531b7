/*
 * Tests how the member's own record is shown, kept, changed and reloaded, against a scripted
 * service and a fake clock. Phones started with the same files stand for restarts of one app,
 * since only the files and the service carry anything over. While the service is slow, a test
 * decides when the held answers arrive, and so can put a change or another account in between.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { override } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { appLanguageProvider } from '../l10n/language'
import { startPhone } from '../testing'
import { jwtSubject } from './login'
import { meProvider } from './me'
import { myPermissionsProvider } from './permissions'
import { collectReports, secretsOf } from './testing'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * Moves no time: it only lets timers that are due and waiting promises run.
 */
const settled = () => vi.advanceTimersByTimeAsync(0)

/** Knows everybody's record. While the service is slow, its answers wait and grow old. */
class Service {
  bio = 'first'
  reply: Reply | undefined
  #answerLate: (() => void)[] = []
  isSlow = false

  /**
   * The body is made before the wait and `reply` is read after it. A held answer therefore tells
   * the old bio, while a failure set in the meantime still takes its place.
   */
  readonly network = new ScriptedNetwork(async ({ headers }) => {
    const id = jwtSubject(headers.get('authorization')!.replace('Bearer ', ''))
    const body = { id, bio: this.bio, city: 'Riga', permissions: ['audit.read', 'moon.fly'] }
    if (this.isSlow) await new Promise<void>(answer => this.#answerLate.push(answer))
    return this.reply ?? { body }
  })

  answer() {
    // Taking the waiting answers out of the list lets each of them go only once.
    for (const answer of this.#answerLate.splice(0)) answer()
    return settled()
  }
}

/**
 * The last account given to `secretsOf` is the active one, here boris. The first wait lets the
 * session be restored, the second lets the kept record and the answer arrive. With a slow service
 * the phone is returned while its request still waits.
 */
async function phone(service: Service, files = memoryFiles()) {
  const start = startPhone(
    await secretsOf('anna', 'boris'),
    override(fetchProvider, () => service.network.fetch),
    override(filesProvider, () => files),
  )
  await settled()
  const { scope } = start
  const me = scope.read(meProvider.controller)
  await settled()
  return { ...start, files, me, shown: () => scope.read(meProvider).value }
}

test('the kept record shows until the service answers, also when it does not', async () => {
  const service = new Service()
  const { files } = await phone(service)
  service.bio = 'second'
  service.isSlow = true
  const { shown } = await phone(service, files)
  expect(shown()).toMatchObject({ id: 'boris', bio: 'first' })
  await service.answer()
  expect(shown()).toMatchObject({ bio: 'second' })
  expect(service.network.requests).toHaveLength(2)

  // The service is still slow, so this failure meets the third phone's request on release. The
  // kept bio stays beside the error.
  service.reply = 500
  const offline = await phone(service, files)
  await service.answer()
  expect(offline.scope.read(meProvider)).toMatchObject({
    value: { bio: 'second' },
    error: { statusCode: 500 },
  })
})

test('a change outlives an answer that is older', async () => {
  const service = new Service()
  const { me, shown, files } = await phone(service)
  // The reload is held with the bio 'first' in it, and the merge comes after that. When the old
  // answer arrives, the change is made to it again, so 'mine' stays.
  service.isSlow = true
  const reload = me.refresh()
  await settled()
  me.merge({ bio: 'mine' })
  expect(shown()).toMatchObject({ bio: 'mine', city: 'Riga' })
  await service.answer()
  await reload
  expect(shown()).toMatchObject({ bio: 'mine' })
  // The service still holds its answers, so this phone can show only what the files kept.
  expect((await phone(service, files)).shown(), 'it is kept').toMatchObject({ bio: 'mine' })
})

test('a late answer for one account never shows in another', async () => {
  const service = new Service()
  service.isSlow = true
  const { session, shown } = await phone(service)
  await session.switchAccount('anna')
  await settled()
  expect(shown()).toBeUndefined()
  // Lets two answers go at once, that for boris and that for anna. Only the second may show.
  await service.answer()
  expect(shown()).toMatchObject({ id: 'anna' })
  await session.signOut()
  expect(shown()).toBeUndefined()
  await settled()
  expect(service.network.requests).toHaveLength(2)
})

test('reloads do not pile up', async () => {
  const service = new Service()
  const { scope, me } = await phone(service)
  service.isSlow = true
  const language = scope.read(appLanguageProvider.controller)
  await language.select('ru')
  await language.select('en')
  const reloads = [me.refresh(), me.refresh(), me.refresh()]
  await service.answer()
  await service.answer()
  await Promise.all(reloads)
  // Two changes of language and three reloads lead to two requests: one under way in Russian, and
  // one in English for all that came later. The slice skips the request of the phone's start.
  expect(service.network.requests.slice(1).map(({ headers }) => headers.get('accept-language'))).toEqual([
    'ru',
    'en',
  ])
})

test('permissions are those that this version knows, for as long as the account is there', async () => {
  const { scope, session } = await phone(new Service())
  const permissions = () => [...scope.read(myPermissionsProvider)]
  // The service also sends 'moon.fly', which the table of permissions does not have, so it is left
  // out.
  expect(permissions()).toEqual(['auditRead'])
  await session.signOut()
  expect(permissions()).toEqual([])
})
