/*
 * Tests who is signed in after restarts, sign-ins, changes of account and failures of the
 * protected storage, and how long a lease holds. Phones started on the same secrets stand for a
 * later start or for another window, as they share only what is stored. Setting a problem on the
 * secrets makes them unreadable until it is taken away.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SecureStorageUnavailable } from '@/platform/files/secure_storage'
import { appOutdatedProvider } from '../network/app_outdated'
import { startPhone } from '../testing'
import {
  type SessionController,
  type SessionState,
  sessionGenerationProvider,
  sessionLeaseProvider,
  sessionProvider,
  sessionUserIdProvider,
} from './session'
import { collectReports, secretsOf, tokensOf } from './testing'
import { tokenStorageProvider } from './token_storage'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

const settled = () => vi.advanceTimersByTimeAsync(0)

/**
 * Puts a state into one line for comparison. Kept accounts that are not known read differently
 * from none at all, because only in the second case may data be deleted.
 */
function summary(state: SessionState): string {
  if (state.phase === 'signedIn') return `${state.userId}${state.newAccount ? ', new' : ''}`
  if (state.phase === 'restoring') return 'restoring'
  const kept = state.remainingIds ? [...state.remainingIds].join(' ') : 'not known'
  return `nobody; kept: ${kept}`
}

// Each row has a title, the stored accounts, an action and the expected summary. The last account
// is the signed-in one, and undefined in its place means nobody. In the rows with two calls at
// once, both take their lease before either is done, so the one that goes through first ends the
// other's.
test.each<[string, (string | undefined)[], (session: SessionController) => Promise<unknown>, string]>([
  ['a fresh phone', [], async () => {}, 'nobody; kept: '],
  ['a restart', ['anna', 'boris'], async () => {}, 'boris'],
  ['a restart after leaving', ['anna', undefined], async () => {}, 'nobody; kept: anna'],
  [
    'sign-in',
    ['anna', undefined],
    s => s.signIn(tokensOf('carl'), { newAccount: true }, s.lease()),
    'carl, new',
  ],
  ['sign-out', ['anna', 'boris'], s => s.signOut(), 'nobody; kept: anna'],
  [
    'putting the account aside',
    ['anna', 'boris'],
    s => s.switchAccount(undefined),
    'nobody; kept: anna boris',
  ],
  ['changing the account', ['anna', 'boris'], s => s.switchAccount('anna'), 'anna'],
  ['changing to the same account', ['anna'], s => s.switchAccount('anna'), 'anna'],
  [
    'two changes at once: the first counts',
    ['anna', 'boris', 'carl'],
    s => Promise.all([s.switchAccount('anna'), s.switchAccount('boris')]),
    'anna',
  ],
  [
    'signing out and changing at once',
    ['anna', 'boris'],
    s => Promise.all([s.signOut(), s.switchAccount('anna')]),
    'nobody; kept: anna',
  ],
  [
    'changing and signing out at once',
    ['anna', 'boris'],
    s => Promise.all([s.switchAccount('anna'), s.signOut()]),
    'anna',
  ],
])('%s', async (_, accounts, act, shown) => {
  const secrets = await secretsOf(...accounts)
  const { session } = startPhone(secrets)
  await settled()
  await act(session)
  expect(summary(session.state)).toBe(shown)
  // A second phone on the same secrets must come to the same result. That an account is new is not
  // stored, so 'carl, new' is just 'carl' after the restart.
  const restarted = startPhone(secrets)
  await settled()
  expect(summary(restarted.session.state), 'the next start agrees').toBe(shown.replace(', new', ''))
})

test('a phone that cannot read its logins yet keeps them, and tries again', async () => {
  const secrets = await secretsOf('anna', 'boris')
  const before = secrets.stored
  secrets.problem = new SecureStorageUnavailable('locked')
  const { session, lifecycle } = startPhone(secrets)
  await settled()
  expect(session.state).toMatchObject({ phase: 'restoring', problem: secrets.problem })
  // While the session is being restored, a change of account is refused before the storage is
  // asked.
  expect(await session.switchAccount('anna')).toBe(false)

  secrets.problem = undefined
  // The clock stands still here, so it is the return to the app that cuts the wait for the next
  // attempt short.
  lifecycle.change({ state: 'hidden' })
  lifecycle.change({ state: 'resumed' })
  await settled()
  expect(summary(session.state)).toBe('boris')
  expect(secrets.stored).toEqual(before)
})

test('it also tries again by itself, and an end that came before wins', async () => {
  const secrets = await secretsOf('anna')
  const hasty = startPhone(secrets)
  // The end comes while the logins are still being read. When they arrive, restoring sees that the
  // phase has changed and leaves the state alone.
  hasty.session.end()
  await settled()
  expect(hasty.session.state.phase).toBe('signedOut')

  secrets.problem = new SecureStorageUnavailable('locked')
  const [patient, ended] = [startPhone(secrets), startPhone(secrets)]
  await settled()
  ended.session.end()
  expect(summary(ended.session.state), 'nothing of the kept accounts may be deleted').toBe(
    'nobody; kept: not known',
  )
  secrets.problem = undefined
  // A minute is longer than all the listed pauses together, which make 23 seconds. The patient
  // phone has tried again by then, while the ended one left its loop when the phase changed.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(summary(patient.session.state)).toBe('anna')
  expect(summary(ended.session.state)).toBe('nobody; kept: not known')
})

test('a lease ends with its session, also when the same member comes back', async () => {
  const { scope, session } = startPhone(await secretsOf('anna'))
  await settled()
  const lease = scope.read(sessionLeaseProvider)
  const generation = scope.read(sessionGenerationProvider)
  expect(lease.isCurrent).toBe(true)

  await session.signOut()
  const signedOut = scope.read(sessionLeaseProvider)
  // Being signed out is a session of its own with its own lease, and the next sign-in has to bring
  // that one.
  expect([lease.isCurrent, signedOut.isCurrent]).toEqual([false, true])
  expect(await session.signIn(tokensOf('anna'), {}, lease), 'too late').toBe(false)
  expect(await session.signIn(tokensOf('anna'), {}, signedOut)).toBe(true)

  // The same member is back, but under a higher generation, so neither older lease comes to life
  // again.
  expect([lease.isCurrent, signedOut.isCurrent, scope.read(sessionLeaseProvider).isCurrent]).toEqual([
    false,
    false,
    true,
  ])
  expect(scope.read(sessionUserIdProvider)).toBe('anna')
  expect(scope.read(sessionGenerationProvider)).not.toBe(generation)

  const last = scope.read(sessionLeaseProvider)
  // The state does not change here: a lease also ends when its controller is disposed of.
  scope.dispose()
  expect(last.isCurrent).toBe(false)
})

test('a lease ends when another window goes to another account', async () => {
  const secrets = await secretsOf('anna', 'boris')
  const [{ scope }, other] = [startPhone(secrets), startPhone(secrets)]
  await settled()
  const lease = scope.read(sessionLeaseProvider)
  await other.session.switchAccount('anna')
  expect(await scope.read(tokenStorageProvider).readSavedAccounts()).toEqual([{ userId: 'boris' }])
  // A lease compares the generation of the storage as well, so it can end although nobody signed
  // in or out in this window.
  expect(lease.isCurrent).toBe(false)
})

test('an app that must be updated has no session until the service takes it again', async () => {
  const { scope } = startPhone(await secretsOf('anna'))
  const outdated = scope.read(appOutdatedProvider.controller)
  await settled()
  outdated.markOutdated()
  await settled()
  // The session is built anew without reading the logins, so it stays at its first phase. The
  // stored login is untouched and comes back below.
  expect(scope.read(sessionProvider).phase).toBe('restoring')
  outdated.markWelcome()
  await settled()
  expect(summary(scope.read(sessionProvider))).toBe('anna')
})

test('only the active window has a session, and the one that takes over reads the logins anew', async () => {
  const secrets = await secretsOf('anna', 'boris')
  const { scope, window } = startPhone(secrets)
  await settled()
  const lease = scope.read(sessionLeaseProvider)
  window.become('elsewhere')
  await settled()
  expect(scope.read(sessionProvider).phase).toBe('restoring')
  expect(lease.isCurrent).toBe(false)

  const other = startPhone(secrets)
  await settled()
  await other.session.switchAccount('anna')
  window.become('active')
  await settled()
  // The other window chose anna in the meantime. A window that went on with what it knew before
  // would show boris.
  expect(summary(scope.read(sessionProvider))).toBe('anna')
})
