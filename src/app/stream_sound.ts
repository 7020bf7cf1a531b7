import { giftSoundProvider } from '@/features/live/gifts/presentation/gift_sound'
import { newStreamLocation, streamLocation } from '@/features/live/live_locations'
import { provider } from '@/platform/container/container'
import type { Page } from '@/platform/navigation/page'
import { awaitSound } from '@/platform/sound/sound_to_come'
import { routerProvider } from './router/router'

/**
 * A duty from the first moment on: whoever opens a stream also hears it, and its gifts. Browsers let sound begin only
 * within a tap, and both come too late for that: so it is prepared here.
 */
export const streamSoundProvider = provider('streamSound', ref => {
  const nav = ref.watch(routerProvider)
  if (!nav) return
  const prepareGifts = () => ref.read(giftSoundProvider).prepare()
  let top: Page | undefined
  const look = () => {
    if (nav.top === top) return
    top = nav.top
    const { path } = top.route
    if (path === streamLocation.path) awaitSound()
    if (path !== streamLocation.path && path !== newStreamLocation.path) return
    prepareGifts()
    // Whoever comes by a notification has touched nothing here yet: their first tap will do.
    document.addEventListener('click', prepareGifts, { capture: true, once: true })
  }
  look()
  ref.onDispose(nav.listen(look))
  ref.onDispose(() => document.removeEventListener('click', prepareGifts, true))
})
