import { sessionGenerationProvider } from '@/core/auth/session'
import { Controller, controllerProvider } from '@/platform/container/container'
import type { Page } from '@/platform/navigation/page'

export interface OpenStream {
  /** Absent for the member's own. */
  readonly streamId?: string | undefined
  /** Its screen. Without one, it lies in the small window. */
  readonly page?: Page | undefined
}

/** The streams that go on, the one in front last: at most one that the member watches, beside their own. */
class OpenStreams extends Controller<readonly OpenStream[]> {
  constructor() {
    super([])
  }

  /** On its screen, in place of whatever was watched. */
  readonly show = (streamId: string | undefined, page: Page) => {
    if (this.state.at(-1)?.page === page) return
    const others = this.state.filter(each => each.streamId === undefined && streamId !== undefined)
    this.state = [...others, { streamId, page }]
  }

  readonly minimise = (streamId: string | undefined) => {
    this.state = this.state.map(each => (each.streamId === streamId ? { streamId } : each))
  }

  /** `page`: the screen that is gone. The stream may be somewhere else by then. */
  readonly close = (streamId: string | undefined, page?: Page) => {
    this.state = this.state.filter(each => each.streamId !== streamId || each.page !== page)
  }
}

export const openStreamsProvider = controllerProvider(
  'openStreams',
  ref => {
    ref.watch(sessionGenerationProvider)
    return new OpenStreams()
  },
  { keepAlive: true },
)
