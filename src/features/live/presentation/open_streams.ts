import { sessionGenerationProvider } from '@/core/auth/session'
import { Controller, controllerProvider } from '@/platform/container/container'
import type { Page } from '@/platform/navigation/page'

export interface OpenStream {
  /** Absent for the member's own. */
  readonly streamId?: string | undefined
  /** Its screen. Without one, it lies in the small window. */
  readonly page?: Page | undefined
  /** Another page lies over its screen. */
  readonly isCovered?: boolean
  /** This phone sends picture or sound there. */
  readonly isSent?: boolean
}

/** What the screen of a stream says of it. */
export interface StreamScreen extends OpenStream {
  readonly page: Page
  /** Not even a sheet lies over it. */
  readonly isTop: boolean
  /** It is there to be watched. */
  readonly isOn: boolean
}

/** The streams that go on, the one in front last: at most one that the member watches, beside their own. */
class OpenStreams extends Controller<readonly OpenStream[]> {
  constructor() {
    super([])
  }

  /**
   * Whenever something of it changes. Only a stream that is on takes the place of another, and none is opened behind
   * another page.
   */
  readonly show = ({ isTop, isOn, ...stream }: StreamScreen) => {
    const { streamId, page, isCovered, isSent } = stream
    const isOver = !isOn && !isSent && !isCovered
    if (isOver) return this.close(streamId, page)
    // Under a sheet that came back with it, it is the first one.
    if (!isTop && (isCovered || this.state.length > 0)) {
      this.state = this.state.map(each => (each.page === page ? stream : each))
      return
    }
    const others = this.state.filter(each => each.streamId !== streamId)
    const own = others.filter(each => each.streamId === undefined)
    this.state = [...(isOn ? own : others), stream]
  }

  /** To another screen of the same stream, which is still coming. */
  readonly move = (from: Page, to: Page) => {
    this.state = this.state.map(each => (each.page === from ? { ...each, page: to, isCovered: false } : each))
  }

  /** `page`: the screen that it leaves. */
  readonly minimise = (streamId: string | undefined, page: Page) => {
    this.state = this.state.map(each =>
      each.streamId === streamId && each.page === page
        ? { ...each, page: undefined, isCovered: false }
        : each,
    )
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

/** Whoever sends something sees it over every page, and can end it there. */
const isMinimised = ({ page, isCovered, isSent }: OpenStream) => !page || (isCovered && isSent) === true

export interface StreamPlace {
  /** It lies in the small window, not on its screen. */
  readonly isMinimised: boolean
  /** Of two that go on, one can have the small windows of app and phone: the one that is sent. */
  readonly isInFront: boolean
}

export function placeOf(stream: OpenStream, streams: readonly OpenStream[]): StreamPlace {
  const first = streams.findLast(each => each.isSent) ?? streams.at(-1)
  const isSmall = isMinimised(stream)
  return { isMinimised: isSmall, isInFront: stream === first && (isSmall || !stream.isCovered) }
}

/** Whether the member can see it somewhere in the app. */
export function isShown(streamId: string | undefined, streams: readonly OpenStream[]) {
  const stream = streams.find(each => each.streamId === streamId)
  if (!stream) return false
  return isMinimised(stream) ? placeOf(stream, streams).isInFront : !stream.isCovered
}
