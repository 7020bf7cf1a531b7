import { sessionGenerationProvider } from '@/core/auth/session'
import { Controller, controllerProvider } from '@/platform/container/container'
import type { Page } from '@/platform/navigation/page'

export interface OpenStream {
  /** Absent for the member's own. */
  readonly streamId?: string | undefined
  /** The screen of the stream. Without one, it lies in the small window. */
  readonly page?: Page | undefined
  /** Another page lies over the screen. */
  readonly isCovered?: boolean
  /** This phone sends picture or sound there. */
  readonly isSent?: boolean
  /** The member has not made it small: something has led them away from its screen. */
  readonly isLeftByChance?: boolean
}

/** What the screen of a stream says of that stream. */
export interface StreamScreen extends OpenStream {
  readonly page: Page
  /** Not even a sheet lies over the screen. */
  readonly isTop: boolean
  /** The stream is on air, and can be watched. */
  readonly isOn: boolean
}

/** The streams that go on, the one in front last: at most one that the member watches, beside their own. */
class OpenStreams extends Controller<readonly OpenStream[]> {
  constructor() {
    super([])
  }

  /**
   * Whenever something of it changes. Only a stream that is on takes the place of another, and none is opened behind
   * another page. Gives the screen that the stream had before, when this one is opened above it.
   */
  readonly show = ({ isTop, isOn, ...stream }: StreamScreen): Page | undefined => {
    const { streamId, page, isCovered, isSent } = stream
    const last = this.state.find(each => each.streamId === streamId)?.page
    const before = isTop && last !== page ? last : undefined
    if (!isOn && !isSent && !isCovered) {
      this.close(streamId, page)
      return before
    }
    // A screen that was restored together with a sheet above it still opens its stream, if no other is open.
    if (!isTop && (isCovered || this.state.length > 0)) {
      this.state = this.state.map(each => (each.page === page ? stream : each))
      return undefined
    }
    const others = this.state.filter(each => each.streamId !== streamId)
    const own = others.filter(each => each.streamId === undefined)
    this.state = [...(isOn ? own : others), stream]
    return before
  }

  /** `page`: the screen that it leaves. */
  readonly minimise = (streamId: string | undefined, page: Page, isLeftByChance = false) => {
    this.state = this.state.map(each =>
      each.streamId === streamId && each.page === page
        ? { ...each, page: undefined, isCovered: false, isLeftByChance }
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

/** What this phone sends is seen in the small window over every other page, and can be ended there. */
const isMinimised = ({ page, isCovered, isSent }: OpenStream) => !page || (isCovered && isSent) === true

export interface StreamPlace {
  /** The stream is shown in the small window, not on its screen. */
  readonly isMinimised: boolean
  /** The small window comes by itself. */
  readonly isUnasked: boolean
  /** It has the small windows of app and phone. Of two streams that go on, that is the one that this phone sends. */
  readonly isInFront: boolean
}

export function placeOf(stream: OpenStream, streams: readonly OpenStream[]): StreamPlace {
  const first = streams.findLast(each => each.isSent) ?? streams.at(-1)
  const isSmall = isMinimised(stream)
  const isUnasked = stream.page !== undefined || stream.isLeftByChance === true
  return { isMinimised: isSmall, isUnasked, isInFront: stream === first && (isSmall || !stream.isCovered) }
}

/** Whether the member can see the stream somewhere in the app. */
export function isShown(streamId: string | undefined, streams: readonly OpenStream[]) {
  const stream = streams.find(each => each.streamId === streamId)
  if (!stream) return false
  return isMinimised(stream) ? placeOf(stream, streams).isInFront : !stream.isCovered
}
