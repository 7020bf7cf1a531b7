import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { inCallProvider } from '@/core/lifecycle/playback_focus'
import { provider } from '@/platform/container/container'

interface LivePlaybackFocus {
  /** A stream may be heard. */
  readonly mayPlay: boolean
  /** Somebody who watches a stream wants it back when its line is lost. */
  readonly keepsConnection: boolean
}

export const livePlaybackFocusProvider = provider('livePlaybackFocus', (ref): LivePlaybackFocus => {
  const isInFront = ref.watch(appForegroundProvider)
  return { mayPlay: isInFront && !ref.watch(inCallProvider), keepsConnection: isInFront }
})
