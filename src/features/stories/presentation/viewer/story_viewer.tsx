import { startTransition, useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePage } from '@/platform/navigation/use_page'
import { type MoreReels, ReelsToCome } from './reels_to_come'
import { type StoryReel, StoryReelView } from './story_reel'
import styles from './story_viewer.module.css'
import { useThrowDown } from './throw_down'

interface StoryViewerProps {
  /** More may be added at the end. */
  reels: readonly StoryReel[]
  /** The id of the reel to begin with. */
  start: string
  /** The id of the story to begin with, in that reel. */
  storyId?: string | undefined
  onNearEnd?: () => void
  /** Absent when there are no more reels than these. */
  more?: MoreReels | undefined
}

/** Plays stories over the whole screen, one reel after the other. */
export function StoryViewer({ reels, start, storyId, onNearEnd, more }: StoryViewerProps) {
  const { nav, page } = usePage()
  // Of the way to another reel, `wanted` knows from the tap on, `shown` once React has drawn it, and `arrived` when the
  // row has come to rest there.
  const [shown, setShown] = useState(() => ({ place: reels.findIndex(({ id }) => id === start), way: 1 }))
  const [arrived, setArrived] = useState(shown)
  const { place, way } = shown
  const wanted = useRef(place)
  const row = useRef<HTMLDivElement>(null)
  useEffect(() => {
    let isOver = false
    const moves = row.current!.getAnimations().map(({ finished }) => finished)
    void Promise.allSettled(moves).then(() => isOver || setArrived(shown))
    return () => {
      isOver = true
    }
  }, [shown])

  const isNearEnd = place >= reels.length - 2
  const tellNearEnd = useEffectEvent(() => onNearEnd?.())
  // biome-ignore lint/correctness/useExhaustiveDependencies: what was added may be little
  useEffect(() => {
    if (isNearEnd) tellNearEnd()
  }, [isNearEnd, reels.length])

  const close = () => nav.dismiss(page)
  /** Goes to the next reel on a side, and returns false when there is none. */
  const leave = (way: number) => {
    const next = place + way
    if (!reels[next] && !(more && way > 0)) return false
    if (wanted.current !== place) return true
    wanted.current = next
    // Set by hand, so that the browser begins to move the row before React has drawn the rest.
    row.current!.style.transform = moveTo(next)
    startTransition(() => setShown({ place: next, way }))
    return true
  }
  const isBeyond = place >= reels.length
  const isOver = isBeyond && !more
  const leaveBeyond = useEffectEvent(close)
  useEffect(() => {
    if (isOver) leaveBeyond()
  }, [isOver])
  const first = Math.max(0, place - 1)
  const viewer = useRef<HTMLDivElement>(null)
  useThrowDown(viewer, () => {
    // While an answer is typed, the gesture only closes the keyboard.
    const { activeElement } = viewer.current!.ownerDocument
    if (activeElement instanceof HTMLInputElement) activeElement.blur()
    else close()
  })
  return (
    <div ref={viewer} className={styles.viewer}>
      <div ref={row} className={styles.row} style={{ transform: moveTo(place) }}>
        {reels.slice(first, place + 2).map((reel, i) => {
          const index = first + i
          const isShown = index === place
          return (
            <div key={reel.id} className={styles.reel} style={{ left: `${index * 100}%` }} inert={!isShown}>
              <StoryReelView
                reel={reel}
                storyId={storyId}
                isShown={isShown}
                isMoving={arrived !== shown}
                way={way}
                isLeft={() => wanted.current !== index}
                onEnd={() => leave(1) || close()}
                onStart={() => leave(-1)}
                onEmpty={wereSeen => {
                  if (leave(way)) return true
                  // Whoever came for this reel alone, and finds it empty, is told why.
                  const hasSeenAny = wereSeen || reel.id !== start || way < 0
                  if (hasSeenAny) close()
                  return hasSeenAny
                }}
                onClose={close}
              />
            </div>
          )
        })}
        {isBeyond && more && (
          <div className={styles.reel} style={{ left: `${place * 100}%` }}>
            <ReelsToCome more={more} onClose={close} />
          </div>
        )}
      </div>
    </div>
  )
}

const moveTo = (place: number) => `translateX(${place * -100}%)`
