import { reporter } from '@/core/errors/reporter'
import { HeartbeatLoop } from '@/core/livekit/heartbeat_loop'
import { ApiException } from '@/core/network/api_exception'
import type { OwnStanding } from '../../presentation/own_standing'

const lostSeat = ['guest_not_on_air', 'live_elsewhere']

/** Keeps a guest's seat, as long as it is this device's. */
export class SeatPresence {
  readonly #loop = new HeartbeatLoop<true>()

  constructor(
    private readonly beat: () => Promise<unknown>,
    private readonly standing: Pick<OwnStanding, 'read'>,
  ) {}

  /** Settles when the member's standing knows whether this device has the seat, or the service can't be asked. */
  async confirm() {
    await this.#beat().catch(this.#note)
  }

  /** `interval` in milliseconds. Whoever can't be seen or heard keeps no seat. */
  keep(interval: number, isThere: () => boolean) {
    this.#loop.start({
      interval,
      beat: async () => {
        if (!isThere()) return undefined
        await this.#beat()
        return true
      },
      onResult() {},
      onError: this.#note,
    })
  }

  stop() {
    this.#loop.stop()
  }

  /** Each answer tells the member's standing, also a refusal: then another device has the seat, or nobody. */
  async #beat() {
    const told = this.beat().then(
      () => ({ guestStanding: 'onAir' as const }),
      error => {
        if (error instanceof ApiException && lostSeat.includes(error.code ?? ''))
          return { guestStanding: 'none' as const }
        throw error
      },
    )
    await this.standing.read(told)
    await told
  }

  readonly #note = (error: unknown) => {
    if (error instanceof ApiException)
      reporter.recordMessage(`guest presence not confirmed, will retry: ${error}`)
    else reporter.reportError(error, 'guest presence')
  }
}
