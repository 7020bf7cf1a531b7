import { useMemo } from 'react'
import { useWatch } from '@/platform/container/react'
import { postSignalsProvider } from '../post_signals'

/** Tells the service for how long a reel was watched, all its pauses left out, and that it was watched to its end. */
export function useWatched(postId: string) {
  const signals = useWatch(postSignalsProvider)
  return useMemo(() => {
    let since: number | undefined
    let before = 0
    let isCompleted = false
    return {
      playing(isPlaying: boolean) {
        if (isPlaying) {
          signals.seen(postId)
          since = performance.now()
        } else if (since !== undefined) {
          before += performance.now() - since
          since = undefined
          signals.lookedAt(postId, before)
        }
      },
      completed() {
        if (!isCompleted) signals.videoCompleted(postId)
        isCompleted = true
      },
    }
  }, [signals, postId])
}
