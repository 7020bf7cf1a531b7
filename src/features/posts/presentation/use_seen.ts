import { type RefObject, useEffect } from 'react'
import { useScope } from '@/platform/container/react'
import { lifecycleProvider } from '@/platform/page/lifecycle'
import { postSignalsProvider } from './post_signals'

/** Tells the service that the post was looked at, and for how long: as long as half of its element is on the screen. */
export function useSeen(element: RefObject<HTMLElement | null>, postId: string) {
  const scope = useScope()
  useEffect(() => {
    const signals = scope.read(postSignalsProvider)
    const lifecycle = scope.read(lifecycleProvider)
    let isVisible = false
    /** Since when the post is looked at now, and for how long it was before, with the app away in between. */
    let since: number | undefined
    let before = 0
    const look = () => {
      const isSeen = isVisible && lifecycle.state === 'resumed'
      if (isSeen && since === undefined) {
        since = performance.now()
        signals.seen(postId)
      } else if (!isSeen && since !== undefined) {
        before += performance.now() - since
        since = undefined
        signals.lookedAt(postId, before)
      }
      if (!isVisible) before = 0
    }
    const observer = new IntersectionObserver(
      looks => {
        isVisible = looks.at(-1)!.intersectionRatio >= 0.5
        look()
      },
      { threshold: 0.5 },
    )
    observer.observe(element.current!)
    const stopListening = lifecycle.listen(look)
    return () => {
      observer.disconnect()
      stopListening()
      isVisible = false
      look()
    }
  }, [scope, element, postId])
}
