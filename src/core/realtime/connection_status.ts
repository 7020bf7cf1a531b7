/*
 * Turns the live line's connects and losses into a status that views can watch, holding back bad
 * news so that a brief loss stays unseen. The provider ties a new controller to the current
 * client, and without a signed-in member it stays 'online'.
 */
import { Controller, controllerProvider } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { sessionUserIdProvider } from '../auth/session'
import { realtimeClientProvider } from './realtime_client'

/** In milliseconds: shorter interruptions are not shown. */
const patience = 2_000

type ConnectionStatus = 'online' | 'connecting'

class ConnectionStatusController extends Controller<ConnectionStatus> {
  #cancel = () => {}

  constructor() {
    super('online')
  }

  connected() {
    this.#cancel()
    this.state = 'online'
  }

  disconnected() {
    // A repeated loss starts the two seconds anew; without this, the older timer would run on, out
    // of reach of `connected`.
    this.#cancel()
    this.#cancel = after(patience, () => {
      this.state = 'connecting'
    })
  }

  override dispose() {
    this.#cancel()
  }
}

/** Whether the member's app is connected. */
export const connectionStatusProvider = controllerProvider('connectionStatus', ref => {
  const status = new ConnectionStatusController()
  if (ref.watch(sessionUserIdProvider) === undefined) return status
  const client = ref.watch(realtimeClientProvider)
  ref.onDispose(client.connected.listen(() => status.connected()))
  ref.onDispose(client.disconnected.listen(() => status.disconnected()))
  // A client that is still opening has told no loss, so the wait is started by hand.
  if (!client.isConnected) status.disconnected()
  return status
})
