/*
 * Checks when PushRegistration asks for permission, tells the service a token and forgets it. Most
 * tests feed sessions to a registration built on small fakes and compare the log of calls, in
 * order. The last one runs the real providers on a started phone whose device never answers.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { Errands } from '@/core/errands'
import { ApiException } from '@/core/network/api_exception'
import { pushRecipientDutyProvider, pushRecipientProvider } from '@/core/push/push_recipient'
import { MemoryShade } from '@/core/push/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { wait } from '@/platform/time/timers'
import { type PushDevice, type PushPermission, pushDeviceProvider } from '@/platform/worker/push_subscription'
import { shadeProvider } from '@/platform/worker/shade'
import { PushRegistration, pushRegistrationProvider } from './push_registration'

beforeEach(() => void collectReports())

/**
 * The generation tells sessions apart. A signed-in session with generation 1 counts as a restart,
 * a higher one as a fresh sign-in.
 */
const signedIn = (generation: number) => ({ phase: 'signedIn' as const, generation })
const signedOut = (generation: number) => ({ phase: 'signedOut' as const, generation })

/**
 * A phone with fakes around the registration. The first calls to registerToken fail, as many as
 * refusals says.
 */
function phone({ permission = 'granted' as PushPermission, refusals = 0 } = {}) {
  const done: string[] = []
  const errands = new Errands()
  // Tests change this object midway, and the fakes read it at each call. Until the registration
  // waits for a touch, touch does nothing.
  const it = { permission, token: 'token' as string | undefined, touch: () => {} }
  const registration = new PushRegistration({
    device: {
      get permission() {
        return it.permission
      },
      // Each wait puts its own resolver into it.touch, so a test decides when the member touches
      // the screen.
      touched: () => new Promise(touched => Object.assign(it, { touch: () => touched(undefined) })),
      async ask() {
        done.push('ask')
        it.permission = 'granted'
        return it.permission
      },
    },
    token: {
      // As long as the permission is missing there is no token, so nothing is registered.
      current: async () => (it.permission === 'granted' ? it.token : undefined),
      forget: async () => void done.push('forget'),
    },
    errands: () => errands,
    service: () => ({
      key: async () => undefined,
      async registerToken(token) {
        done.push(`register ${token}`)
        // The count is compared before it goes down: with 1, the first call throws and the second
        // finds 0 and passes. The attempt is logged before it fails, so refused calls appear in
        // the log too.
        if (refusals-- > 0) throw new ApiException({})
      },
    }),
  })
  // A timer of zero runs after the promises that are already due, which lets the queued steps
  // finish.
  const settle = () => wait(0)
  const register = async () => {
    registration.register()
    await settle()
  }
  return { registration, register, it, done, settle }
}

// Following the session registers once. The next call finds the same token and stays silent, and
// only the changed token is told.
test('a restart uses what was granted, and the same token is told once', async () => {
  const { registration, register, it, done, settle } = phone()
  registration.follow(signedIn(1))
  await settle()
  await register()
  it.token = 'another'
  await register()
  expect(done).toEqual(['register token', 'register another'])
})

// The first phone starts signed in with generation 1 and is not asked. The second goes from signed
// out to generation 2, and even then the question waits for the touch. The sign-out at the start
// logs no forget, as no session came before it.
test('who signs in is asked at the next touch, and a restart asks nobody', async () => {
  const restarted = phone({ permission: 'unasked' })
  restarted.registration.follow(signedIn(1))
  await restarted.settle()
  expect(restarted.done).toEqual([])

  const { registration, it, done, settle } = phone({ permission: 'unasked' })
  registration.follow(signedOut(1))
  registration.follow(signedIn(2))
  await settle()
  expect(done).toEqual([])
  it.touch()
  await settle()
  expect([done, registration.state]).toEqual([['ask', 'register token'], 'granted'])
})

// The touch comes after the sign-out, when the session that waited for it is no longer the current
// one. The forget is logged although no token was ever registered.
test('who has signed in and leaves untouched is not asked at the next touch', async () => {
  const { registration, it, done, settle } = phone({ permission: 'unasked' })
  registration.follow(signedIn(2))
  registration.follow(signedOut(3))
  it.touch()
  await settle()
  expect(done).toEqual(['forget'])
})

// Three occasions give two entries: the refused attempt, the one that succeeds, and then silence.
test('a refused token is told again with the next occasion', async () => {
  const { registration, register, done, settle } = phone({ refusals: 1 })
  registration.follow(signedIn(1))
  await settle()
  await register()
  await register()
  expect(done).toEqual(['register token', 'register token'])
})

// A restoring session is ignored, so it logs nothing. Generation 2 first forgets, then registers
// the same token text again, because what was registered counted for the earlier member only.
test('the next account has a token of its own, and a window that is set aside takes none away', async () => {
  const { registration, done, settle } = phone()
  registration.follow(signedIn(1))
  await settle()
  registration.follow({ phase: 'restoring', generation: 0 })
  registration.follow(signedIn(2))
  await settle()
  registration.follow(signedOut(3))
  await settle()
  expect(done).toEqual(['register token', 'forget', 'register token', 'forget'])
})

test('who signs out is forgotten at once, while neither the member nor the push server ever answers', async () => {
  // A promise that stays pending for good stands in for a member or a server without an answer.
  const never = () => new Promise<never>(() => {})
  const device: PushDevice = {
    permission: 'granted',
    touched: never,
    ask: never,
    isReady: async () => true,
    whenLate() {},
    subscribe: never,
    unsubscribe: never,
  }
  const shade = new MemoryShade()
  const { scope, session } = startPhone(
    await secretsOf('anna'),
    override(pushDeviceProvider, () => device),
    override(shadeProvider, () => shade),
  )
  // Both providers run here, so the sign-out happens while the registration is stuck on the
  // device.
  scope.subscribe(pushRecipientDutyProvider, () => {})
  scope.subscribe(pushRegistrationProvider, () => {})
  const recipient = scope.read(pushRecipientProvider)
  // Waits until Anna is stored as the recipient. Otherwise the undefined expected at the end could
  // simply mean that she was never written.
  await vi.waitFor(async () => expect(await recipient.userId()).toBe('anna'))
  await shade.show({ tag: 'tavo:v1:', title: 'For Anna', body: '', data: {} })

  await session.signOut()
  // Signing out must clear both the recipient and the notification already on display, with the
  // device's promises still pending.
  await vi.waitFor(async () => expect([await recipient.userId(), shade.texts]).toEqual([undefined, []]))
})
