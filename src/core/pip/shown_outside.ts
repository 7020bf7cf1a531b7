import { Controller, controllerProvider } from '@/platform/container/container'

class ShownOutside extends Controller<boolean> {
  readonly show = (isShown: boolean) => {
    this.state = isShown
  }
}

/** Whether the phone's own floating window shows a call or a stream, while the app is out of sight. */
export const isShownOutsideProvider = controllerProvider('isShownOutside', () => new ShownOutside(false), {
  keepAlive: true,
})
