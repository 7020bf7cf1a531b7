import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { inCallProvider } from '@/core/lifecycle/playback_focus'
import { isShownOutsideProvider } from '@/core/pip/shown_outside'
import { family } from '@/platform/container/container'
import { isShown, openStreamsProvider } from './open_streams'

export interface LivePlaybackFocus {
  /** The stream may be heard. */
  readonly mayPlay: boolean
  /** The stream is seen, so it is to come back when its line is lost. */
  readonly keepsConnection: boolean
}

/** What may play of a stream; without an id, of the member's own. */
export const livePlaybackFocusProvider = family(
  'livePlaybackFocus',
  (ref, streamId: string | undefined): LivePlaybackFocus => {
    const isAppSeen = ref.watch(appForegroundProvider) || ref.watch(isShownOutsideProvider)
    const isSeen = ref.watch(openStreamsProvider, streams => isShown(streamId, streams)) && isAppSeen
    return { mayPlay: isSeen && !ref.watch(inCallProvider), keepsConnection: isSeen }
  },
)

/** The stream lies open before the member, not in a small window. Only there do they come on air. */
export const isOnScreenProvider = family(
  'isOnScreen',
  (ref, streamId: string) =>
    ref.watch(appForegroundProvider) &&
    ref.watch(openStreamsProvider, streams =>
      streams.some(each => each.streamId === streamId && each.page && !each.isCovered),
    ),
)
