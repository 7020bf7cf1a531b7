import { Controller, controllerProvider, provider } from '@/platform/container/container'
import { appForegroundProvider } from './app_foreground'

class InCall extends Controller<boolean> {
  constructor() {
    super(false)
  }

  readonly set = (isInCall: boolean) => {
    this.state = isInCall
  }
}

/** Whether a call has the phone's sound. Calls say so. */
export const inCallProvider = controllerProvider('inCall', () => new InCall(), { keepAlive: true })

/** Whether anything may play at all. A player that has to stop when this ends does not start again by itself. */
export const playbackFocusProvider = provider(
  'playbackFocus',
  ref => ref.watch(appForegroundProvider) && !ref.watch(inCallProvider),
)
