import { reporter } from '@/core/errors/reporter'
import { HeartbeatLoop } from '@/core/livekit/heartbeat_loop'
import { ApiException } from '@/core/network/api_exception'

const lostSeat = ['guest_not_on_air', 'live_elsewhere']
const saysSeatIsLost = (error: unknown) =>
  error instanceof ApiException && lostSeat.includes(error.code ?? '')

/** Keeps a guest's seat, as long as it is this device's. */
export class SeatPresence {
  readonly #loop = new HeartbeatLoop<true>()

  /** `isLost`: another device has the seat, or nobody. */
  constructor(
    private readonly beat: () => Promise<unknown>,
    private readonly isLost: () => void,
  ) {}

  /** Whether the seat is still ours, as far as anybody knows. */
  async confirm() {
    try {
      await this.beat()
    } catch (error) {
      this.#failed(error)
      return !saysSeatIsLost(error)
    }
    return true
  }

  /** `interval` in milliseconds. Whoever can't be seen or heard keeps no seat. */
  keep(interval: number, isThere: () => boolean) {
    this.#loop.start({
      interval,
      beat: async () => {
        if (!isThere()) return undefined
        await this.beat()
        return true
      },
      onResult() {},
      onError: error => this.#failed(error),
    })
  }

  stop() {
    this.#loop.stop()
  }

  #failed(error: unknown) {
    if (saysSeatIsLost(error)) this.isLost()
    else if (error instanceof ApiException)
      reporter.recordMessage(`guest presence not confirmed, will retry: ${error}`)
    else reporter.reportError(error, 'guest presence')
  }
}
