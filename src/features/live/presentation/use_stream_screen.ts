import { PictureInPicture2 } from 'lucide-react'
import { useEffect, useLayoutEffect } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { pipEnabledProvider } from '@/core/pip/pip_preferences'
import type { Provider } from '@/platform/container/container'
import { useOperations, useScope, useWatch } from '@/platform/container/react'
import { useLife, usePage } from '@/platform/navigation/use_page'
import { openStreamsProvider } from './open_streams'

const pipTexts = texts({ en: { pip: 'Picture in picture' }, ru: { pip: 'Картинка в картинке' } })

/** Whoever is on the screen of a stream has opened it; without an id it is their own. */
export function useStreamScreen(streamId?: string) {
  const { page } = usePage()
  const { isCurrent } = useLife()
  const { show, close } = useOperations(openStreamsProvider)
  useLayoutEffect(() => {
    if (isCurrent) show(streamId, page)
  }, [isCurrent, show, streamId, page])
  useEffect(() => () => close(streamId, page), [close, streamId, page])
}

/** In the menu of a stream: it goes on in the small window, if the member wants one. */
export function usePipEntries(stream: Provider<unknown>, streamId?: string) {
  const t = useTexts(pipTexts)
  const { nav, page } = usePage()
  const scope = useScope()
  const { minimise } = useOperations(openStreamsProvider)
  const isOffered = useWatch(pipEnabledProvider)
  const leave = () => {
    minimise(streamId)
    // The small window may still be on its way, and with nobody there the stream would end.
    const letGo = scope.listen(stream, () => {})
    const stop = scope.listen(openStreamsProvider, streams => {
      if (streams.some(each => each.streamId === streamId)) return
      letGo()
      stop()
    })
    nav.close(page)
  }
  return isOffered ? [{ icon: PictureInPicture2, label: t.pip, value: leave }] : []
}
