import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { inCallProvider } from '@/core/lifecycle/playback_focus'
import { isShownOutsideProvider } from '@/core/pip/shown_outside'
import { provider } from '@/platform/container/container'

export interface LivePlaybackFocus {
  /** A stream may be heard. */
  readonly mayPlay: boolean
  /** Somebody who watches a stream wants it back when its line is lost. */
  readonly keepsConnection: boolean
}

export const livePlaybackFocusProvider = provider('livePlaybackFocus', (ref): LivePlaybackFocus => {
  const isSeen = ref.watch(appForegroundProvider) || ref.watch(isShownOutsideProvider)
  return { mayPlay: isSeen && !ref.watch(inCallProvider), keepsConnection: isSeen }
})
