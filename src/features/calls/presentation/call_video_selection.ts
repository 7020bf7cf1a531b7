import { Controller, controllerFamily } from '@/platform/container/container'

class CallVideoSelection extends Controller<boolean> {
  readonly swap = () => {
    this.state = !this.state
  }
}

/** By the id of a call: whether the member's own picture is the large one. */
export const ownVideoIsLargeProvider = controllerFamily(
  'ownVideoIsLarge',
  (_ref, _callId: string | undefined) => new CallVideoSelection(false),
)
