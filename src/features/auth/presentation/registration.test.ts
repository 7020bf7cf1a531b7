/*
 * Runs the registration from invitation to account against the real providers, with storage,
 * network and time replaced. Each test starts from newcomer, which has already opened an
 * invitation and confirmed an address, then changes the form, scripts the reply to
 * '/auth/register' and submits. Results are read from the flow state, from the errors the form
 * would show, and from the requests the scripted network has recorded. A reload is imitated by
 * starting a second app on the same storage.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sessionUserIdProvider } from '@/core/auth/session'
import { MemorySecrets, tokensOf } from '@/core/auth/testing'
import { AppLocalizations } from '@/core/l10n/localizations'
import { afterAllTime, startPhone } from '@/core/testing'
import { profileLimitsProvider } from '@/features/profile/domain/profile_limits'
import { profileLimits as limits } from '@/gallery/samples'
import { override } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { wait } from '@/platform/time/timers'
import { fieldErrors } from './field_errors'
import { type LoginFlowController, loginFlowProvider } from './login_flow'
import { pendingInvitationProvider } from './pending_invitation_controller'
import { submitForm } from './registration'

// The date is fixed because age depends on it: somebody born on 25.12.1990 is 35 on this day, well
// over the 18 years used below.
beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2026-05-01T12:00:00Z') }))
afterEach(() => void vi.useRealTimers())

/**
 * The spaces around the name are there on purpose: the state has to keep them as typed, while the
 * request has to go without them.
 */
const maria = {
  displayName: ' Мария ',
  username: 'maria',
  birthDate: '25.12.1990',
  gender: 'female',
} as const
const refused = (code: string, details = {}): Reply => ({ status: 400, body: { code, ...details } })

/** Somebody with an invitation and a confirmed address, on a phone that keeps its storage when the app is reloaded. */
async function newcomer() {
  // Looked up again for each request, so a test can change a reply at any time by assigning to its
  // path.
  const replies: Record<string, Reply | Promise<Reply>> = {
    '/invites/TAVO': { body: {} },
    '/auth/code': { body: { expiresIn: 600, resendIn: 30 } },
    '/auth/verify': { body: { status: 'registration_required', registrationToken: 'proof' } },
  }
  // The key is what follows '/v1' in the address. A path without a scripted reply gets 404.
  const network = new ScriptedNetwork(({ url }) => replies[url.split('/v1')[1]!] ?? 404)
  // Made once, outside start, so that every app started by this newcomer finds what the one before
  // has stored.
  const [secrets, files] = [new MemorySecrets(), memoryFiles()]
  const start = async () => {
    const { scope } = startPhone(
      secrets,
      override(filesProvider, () => files),
      override(fetchProvider, () => network.fetch),
      override(profileLimitsProvider, () => limits),
    )
    const registration = scope.read(loginFlowProvider.controller)
    // Moves no time, but lets the promises left by the start settle, so that a stored form is back
    // before a test looks at it.
    await vi.advanceTimersByTimeAsync(0)
    return { scope, registration }
  }
  const app = await start()
  // The order matters: the code has to be sent before it can be verified, and the verification
  // brings the token 'proof' that registering needs.
  await app.scope.read(pendingInvitationProvider.controller).open('TAVO')
  await app.registration.sendCode('maria@tavo.test')
  await app.registration.verify('123456')
  // Filters at the time of the call, so it also counts requests made after a reload.
  const sent = () => network.requests.filter(({ url }) => url.endsWith('/auth/register'))
  return { ...app, start, replies, secrets, sent }
}

/**
 * Timers stand still here unless they are moved, so a submit that waits for one would not end by a
 * plain await.
 */
const submit = (registration: LoginFlowController) => afterAllTime(submitForm(registration, limits))

/**
 * The flow state is passed whole as the last argument, since it carries both isChecked and the
 * refusal.
 */
const errorsOf = ({ state }: LoginFlowController) =>
  fieldErrors(new AppLocalizations('en'), limits, state.form, state)

test('a lost answer comes after all, also when the app was reloaded meanwhile', async () => {
  const { registration, start, replies, secrets, sent } = await newcomer()
  registration.change({ ...maria, city: { id: 5, name: 'Казань' } })
  replies['/auth/register'] = 'lost'
  await submit(registration)
  expect(registration.state).toMatchObject({ refusal: { request: 'register' } })

  const again = await start()
  replies['/auth/register'] = { body: { userId: 'maria', ...tokensOf('maria') } }
  await submit(again.registration)
  // A set drops duplicates, so a size of 1 means that all attempts, before and after the reload,
  // had the same key. The service can then recognise a repeated request instead of creating a
  // second account.
  expect(new Set(sent().map(({ headers }) => headers.get('idempotency-key'))).size).toBe(1)
  // What is typed differs from what is sent: the name is trimmed, '25.12.1990' becomes
  // '1990-12-25', 'female' becomes 'FEMALE', and of the city just the id 5 goes along.
  expect(sent().at(-1)!.body).toEqual({
    registrationToken: 'proof',
    inviteCode: 'TAVO',
    displayName: 'Мария',
    username: 'maria',
    birthDate: '1990-12-25',
    gender: 'FEMALE',
    cityId: 5,
    platform: 'android',
  })
  expect(again.scope.read(sessionUserIdProvider)).toBe('maria')
  // Signing in leaves nothing of the registration among the secrets: the tokens of the new session
  // are the sole record.
  expect([...secrets.records.keys()]).toEqual(['auth.tokens'])
  expect(again.registration.state.form.displayName).toBe('')
})

test('another form has another key', async () => {
  const { registration, replies, sent } = await newcomer()
  replies['/auth/register'] = refused('city_not_found')
  registration.change(maria)
  await submit(registration)
  // The nationality is optional and the sole difference between the two forms, yet it has to be
  // enough for a new key.
  registration.change({ nationality: 'other' })
  await submit(registration)
  const [first, second] = sent().map(({ headers }) => headers.get('idempotency-key'))
  expect(first).not.toBe(second)
})

// Each row gives the code of the refusal, the errors expected at the fields, and whether the
// invitation is still there afterwards. The last two codes concern no field, so their errors are
// empty.
test.each([
  ['username_taken', { username: 'This @username is taken' }, true],
  ['username_reserved', { username: expect.stringContaining('reserved') }, true],
  ['too_young', { birthDate: 'You need to be 18 or older to join' }, true],
  ['invite_expired', {}, false],
  ['registration_expired', {}, true],
])('after %s the form stays, and says so at its place', async (code, errors, isInvited) => {
  const { scope, registration, replies, sent } = await newcomer()
  // The minimum age goes with every code, but just the text for 'too_young' makes use of it.
  replies['/auth/register'] = refused(code, { minAge: 18 })
  registration.change(maria)
  await submit(registration)
  expect(registration.state.form).toEqual(maria)
  expect(errorsOf(registration)).toEqual(errors)
  expect((await scope.read(pendingInvitationProvider.controller).current()) !== undefined).toBe(isInvited)

  // The same value would be refused again, so it is not sent.
  const [field] = Object.keys(errors)
  // A refusal that concerns no field has nothing to hold back, so those rows end here.
  if (!field) return
  await submit(registration)
  // Still the first request: refusedField finds the refused value unchanged in the form, so
  // submitForm does not call register.
  expect(sent()).toHaveLength(1)
  // Both fields change at once, so that the same step serves the username rows and the birth date
  // row.
  registration.change({ username: 'maria2', birthDate: '24.12.1990' })
  expect(errorsOf(registration)).toEqual({})
  // The refusal is kept while other values are typed, so going back to the refused value brings
  // its error back without asking the service.
  registration.change(maria)
  expect(errorsOf(registration)).toEqual(errors)
})

test.each(['username_taken', 'invite_used_up'])(
  '%s concerns what was sent, not what has taken its place since',
  async code => {
    const { scope, registration, replies, sent } = await newcomer()
    const invitations = scope.read(pendingInvitationProvider.controller)
    replies['/invites/NEXT'] = { body: {} }
    // Five seconds of fake time leave room to change the form and the invitation while the request
    // is under way.
    replies['/auth/register'] = wait(5_000).then(() => refused(code))
    registration.change(maria)
    const sending = submitForm(registration, limits)
    // Waits until the request is really out. With fake timers waitFor moves the time a little at
    // each check, far less than the five seconds of the reply.
    await vi.waitFor(() => expect(sent()).toHaveLength(1))
    registration.change({ username: 'maria2' })
    await invitations.open('NEXT')
    await afterAllTime(sending)
    // The refused username was 'maria' and the form now holds 'maria2', so no error is shown.
    // Likewise the refusal of 'TAVO' must not remove 'NEXT'.
    expect([errorsOf(registration), await invitations.current()]).toEqual([{}, { code: 'NEXT' }])
  },
)

test('an incomplete form says what is missing, and is not sent', async () => {
  const { registration, sent } = await newcomer()
  // An untouched form is just as incomplete, but nothing is reported until submitForm calls
  // showProblems.
  expect(errorsOf(registration)).toEqual({})
  await submit(registration)
  expect(errorsOf(registration)).toEqual({
    displayName: 'Enter a name',
    username: 'Choose a username',
    birthDate: 'Enter your date of birth',
    gender: 'Choose your gender',
  })
  expect(sent()).toEqual([])
})

test('a username that cannot become right is refused as it is typed', async () => {
  const { registration } = await newcomer()
  const shown = (username: string) => {
    registration.change({ username })
    return errorsOf(registration).username
  }
  // Nothing is submitted here, so these errors appear while typing. The Cyrillic text is refused
  // from its third letter on, whereas the short 'ma' may still grow into a valid name and is left
  // alone.
  expect(['м', 'ма', 'мар', 'ma', 'maria'].map(text => shown(text) !== undefined)).toEqual([
    false,
    false,
    true,
    false,
    false,
  ])
})

test('who has to confirm the address again finds the form, without what was refused', async () => {
  const { registration, replies } = await newcomer()
  registration.change(maria)
  replies['/auth/register'] = refused('registration_expired')
  await submit(registration)
  // The two answers tell which step comes next: the code first, then the registration form.
  expect(await registration.sendCode('maria@tavo.test')).toBe('code')
  expect(await registration.verify('654321')).toBe('register')
  expect(registration.state).toMatchObject({ form: maria, registrationToken: 'proof' })
  expect(registration.state.refusal).toBeUndefined()
})

test('nobody finds what was typed before a reload by somebody who then signed in', async () => {
  const { registration, start, replies } = await newcomer()
  registration.change(maria)
  // Lets the form reach the storage before the second start reads it.
  await vi.advanceTimersByTimeAsync(0)
  const { registration: flow } = await start()
  // Shows that the form did survive the reload; without this the empty name at the end would prove
  // nothing.
  expect(flow.state.form).toEqual(maria)
  replies['/auth/verify'] = { body: { status: 'authorized', userId: 'anna', ...tokensOf('anna') } }
  await flow.sendCode('anna@tavo.test')
  await flow.verify('123456')
  await vi.advanceTimersByTimeAsync(0)
  // A third start, because the form must be gone from the storage too, not just from the running
  // app.
  expect((await start()).registration.state.form.displayName).toBe('')
})
