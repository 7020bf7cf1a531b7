import { streamLocation } from '@/features/live/live_locations'
import { provider } from '@/platform/container/container'
import type { Page } from '@/platform/navigation/page'
import { awaitSound } from '@/platform/sound/sound_to_come'
import { routerProvider } from './router/router'

/** A duty: whoever opens a stream also hears it. Its room comes too late to make use of the tap. */
export const streamSoundProvider = provider('streamSound', ref => {
  const nav = ref.watch(routerProvider)
  if (!nav) return
  let top: Page | undefined
  const look = () => {
    if (nav.top === top) return
    top = nav.top
    if (top.route.path === streamLocation.path) awaitSound()
  }
  ref.onDispose(nav.listen(look))
})
