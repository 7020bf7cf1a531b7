import { PictureInPicture2 } from 'lucide-react'
import { useEffect, useEffectEvent, useLayoutEffect } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { pipEnabledProvider } from '@/core/pip/pip_preferences'
import type { Provider } from '@/platform/container/container'
import { useOperations, useScope, useWatch } from '@/platform/container/react'
import { useLife, usePage } from '@/platform/navigation/use_page'
import { type OpenStream, openStreamsProvider, type StreamScreen } from './open_streams'

const pipTexts = texts({ en: { pip: 'Picture in picture' }, ru: { pip: 'Картинка в картинке' } })

type Facts = Pick<StreamScreen, 'isOn'> & { isSent: boolean }

/**
 * Keeps `openStreamsProvider` up to date while the screen of a stream is there; without an id, the member's own.
 * `goesOn`: what must not end with the screen when the stream goes into the small window.
 */
export function useStreamScreen({ isOn, isSent }: Facts, goesOn: Provider<unknown>, streamId?: string) {
  const { nav, page } = usePage()
  const scope = useScope()
  const { isCurrent, isPainted } = useLife()
  const { show, minimise, close } = useOperations(openStreamsProvider)
  useLayoutEffect(() => {
    const before = show({ streamId, page, isTop: isCurrent, isCovered: !isPainted, isOn, isSent })
    // With two screens of one stream, the way back from the upper one would lead out of it.
    if (before) nav.close(before)
  }, [nav, show, streamId, page, isCurrent, isPainted, isOn, isSent])
  const leave = useEffectEvent(() => {
    // Who closes the screen leaves the air first. If they are still sent, something else has led them away.
    if (isOn && isSent) minimise(streamId, page, true)
    else close(streamId, page)
    const isOpen = (streams: readonly OpenStream[]) => streams.some(each => each.streamId === streamId)
    if (!isOpen(scope.read(openStreamsProvider))) return
    // The code of the small window may still be loading: without a listener, all would end before.
    const letGo = scope.listen(goesOn, () => {})
    const stop = scope.listen(openStreamsProvider, streams => {
      if (isOpen(streams)) return
      letGo()
      stop()
    })
  })
  useEffect(() => () => leave(), [])
}

/** What was opened for a stream ends with it: a panel, a gift that was being chosen. */
export function useNothingAbove(isOver: boolean) {
  const { nav, page } = usePage()
  useEffect(() => {
    if (!isOver) return
    const stack = nav.stack()
    for (const above of stack.slice(stack.indexOf(page) + 1)) {
      // A page with an address of its own is about more than this stream.
      if (!above.isSeeThrough || above.location !== undefined) return
      nav.close(above)
    }
  }, [isOver, nav, page])
}

/** The menu entry that puts a stream into the small window: unless that is off, or has a stream that is sent. */
export function usePipEntries(stream: Provider<{ phase: string }>, streamId?: string) {
  const t = useTexts(pipTexts)
  const { nav, page } = usePage()
  const { minimise } = useOperations(openStreamsProvider)
  const isWanted = useWatch(pipEnabledProvider)
  const isTaken = useWatch(openStreamsProvider, streams =>
    streams.some(each => each.isSent && each.streamId !== streamId),
  )
  // A lost stream would end in the small window at once.
  const isLost = useWatch(stream, ({ phase }) => phase === 'lost')
  const leave = () => {
    minimise(streamId, page)
    nav.close(page)
  }
  return isWanted && !isTaken && !isLost ? [{ icon: PictureInPicture2, label: t.pip, value: leave }] : []
}
