import { type SessionState, sessionProvider } from '@/core/auth/session'
import { type Errands, errandsProvider } from '@/core/errands'
import { reporter } from '@/core/errors/reporter'
import { catchUpProvider } from '@/core/realtime/catch_up'
import { Controller, controllerProvider } from '@/platform/container/container'
import { Turns } from '@/platform/time/turns'
import { type PushDevice, type PushPermission, pushDeviceProvider } from '@/platform/worker/push_subscription'
import { type PushRepository, pushRepositoryProvider } from '../data/push_repository'
import { type PushToken, pushTokenProvider } from '../data/push_token'

/** What of a session concerns the phone's token. */
type Signed = Pick<SessionState, 'phase' | 'generation'>

interface Needs {
  readonly device: Pick<PushDevice, 'permission' | 'touched' | 'ask'>
  readonly token: Pick<PushToken, 'current' | 'forget'>
  /** Service and errands are those of the session at the time of the call. */
  readonly service: () => Pick<PushRepository, 'key' | 'registerToken'>
  readonly errands: () => Pick<Errands, 'run'>
}

/** Tells the service by what token it reaches the member on this phone. The state is what the phone allows. */
export class PushRegistration extends Controller<PushPermission> {
  readonly #needs: Needs
  /** The session whose member the service knows to be here. */
  #session: Signed | undefined
  #registered: string | undefined
  readonly #turns = new Turns()

  constructor(needs: Needs) {
    super(needs.device.permission)
    this.#needs = needs
  }

  /** After a sign-in, the member is asked to allow notifications. A restart, with its first session, asks nothing. */
  follow(session: Signed) {
    if (session.phase === 'restoring' || session.generation === this.#session?.generation) return
    if (this.#session) {
      this.#registered = undefined
      this.#turns
        .take('token', () => this.#needs.token.forget())
        .catch(error => reporter.reportError(error, 'push token not forgotten'))
    }
    this.#session = session.phase === 'signedIn' ? session : undefined
    if (!this.#session) return
    if (session.generation > 1 && this.#needs.device.permission === 'unasked') void this.#askWhenTouched()
    this.register()
  }

  async #askWhenTouched() {
    const session = this.#session
    await this.#needs.device.touched()
    if (session === this.#session) await this.ask()
  }

  /** The member may never answer the browser's question: nothing else may wait for this. */
  readonly ask = async () => {
    this.state = await this.#needs.device.ask()
    this.register()
  }

  /** Also looks whether the token is still the same: browsers end subscriptions without a word. */
  readonly register = () => {
    this.state = this.#needs.device.permission
    if (this.#session) this.#needs.errands().run('push token', this.#tell)
  }

  /** One at a time, or the same token would be told twice. */
  readonly #tell = () =>
    this.#turns.take('token', async () => {
      const session = this.#session
      if (!session) return
      const service = this.#needs.service()
      const token = await this.#needs.token.current(() => service.key())
      if (token === undefined || token === this.#registered || session !== this.#session) return
      await service.registerToken(token)
      if (session === this.#session) this.#registered = token
    })
}

export const pushRegistrationProvider = controllerProvider(
  'pushRegistration',
  ref => {
    const registration = new PushRegistration({
      device: ref.read(pushDeviceProvider),
      token: ref.read(pushTokenProvider),
      service: () => ref.read(pushRepositoryProvider),
      errands: () => ref.read(errandsProvider),
    })
    registration.follow(ref.read(sessionProvider))
    ref.listen(sessionProvider, session => registration.follow(session))
    ref.listen(catchUpProvider, () => registration.register())
    ref.read(pushDeviceProvider).whenLate(() => registration.register())
    return registration
  },
  { keepAlive: true },
)
