import {
  type MouseEvent,
  type Ref,
  type RefObject,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useRef,
} from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { isFocusLost } from '@/platform/navigation/focus'
import { swipeDirection } from '@/platform/navigation/swipe'
import { Trail } from '@/platform/page/trail'
import { followGesture } from '@/platform/touch/gestures'
import { hasBroughtSound } from '@/platform/video/element_player'
import type { StoryPlayer } from './story_media'
import styles from './story_surface.module.css'
import { isThrownDown } from './throw_down'

const surfaceTexts = texts({
  en: { back: 'Previous story', next: 'Next story', pause: 'Pause', play: 'Play' },
  ru: { back: 'Предыдущая история', next: 'Следующая история', pause: 'Пауза', play: 'Воспроизвести' },
})

interface StorySurfaceProps {
  ref: Ref<HTMLDivElement>
  /** The player of the story, if that is a video. */
  player: RefObject<StoryPlayer | null>
  /** How the member came here: 1 forwards, -1 back. */
  way: number
  isPaused: boolean
  /** For members who can't hold the story with a finger. */
  onPause: (isPaused: boolean) => void
  onStep: (by: number) => void
  /** A finger rests or moves on the story. */
  onHold: (isHeld: boolean) => void
  onClose: () => void
}

/**
 * Takes every finger on a story: taps and swipes go on or back, one that rests holds it, and looks for a place in a
 * video; one thrown down closes.
 */
export function StorySurface({
  ref,
  player,
  way,
  isPaused,
  onPause,
  onStep,
  onHold,
  onClose,
}: StorySurfaceProps) {
  const t = useTexts(surfaceTexts)
  const surface = useRef<HTMLDivElement>(null)
  useImperativeHandle(ref, () => surface.current!)
  const hold = useEffectEvent(onHold)
  const trail = useRef(new Trail())
  const leave = useEffectEvent((from: PointerEvent, to: PointerEvent, wasLooking: boolean) => {
    const [dx, dy] = [to.clientX - from.clientX, to.clientY - from.clientY]
    const { x, y } = trail.current.speedAt(to)
    const direction = wasLooking ? undefined : swipeDirection(dx, dy, x)
    if (direction) onStep(direction === 'left' ? 1 : -1)
    else if (isThrownDown(dx, dy, y)) onClose()
  })
  useEffect(() => {
    const element = surface.current!
    let landed: PointerEvent
    let isHeld = false
    const take = () => {
      isHeld = true
      hold(true)
    }
    /** Returns whether a gesture had held the story. */
    const letGo = () => {
      const wasHeld = isHeld
      isHeld = false
      if (wasHeld) hold(false)
      return wasHeld
    }
    const stopSwiping = followGesture(element, {
      stopsScrolling: true,
      fits: () => true,
      ready: finger => {
        landed = finger
        trail.current.land(finger)
      },
      start: take,
      move: ([finger]) => trail.current.follow(finger),
      end: lifted => {
        if (letGo() && lifted) leave(landed, lifted, false)
      },
    })
    const stopHolding = followGesture(element, {
      holds: true,
      stopsScrolling: true,
      start: ([finger]) => {
        landed = finger
        take()
      },
      move: ([finger]) => {
        trail.current.follow(finger)
        player.current?.lookFor((finger.clientX - landed.clientX) / element.clientWidth)
      },
      end: lifted => {
        player.current?.goThere()
        if (letGo() && lifted) leave(landed, lifted, true)
      },
    })
    return () => {
      stopSwiping()
      stopHolding()
    }
  }, [player])
  const lastUsed = useRef<HTMLButtonElement>(null)
  const goOn = useEffectEvent(() => {
    // The focus was lost with the surface of the last reel: whoever uses keys goes on from the same button.
    if (isFocusLost()) lastUsed.current!.focus()
  })
  useEffect(() => goOn(), [])
  const tap = (by: number) => (event: MouseEvent) => {
    // The first touch of a page may only have brought the sound.
    if (!hasBroughtSound(event.nativeEvent) && !player.current?.takeTouch()) onStep(by)
  }
  const pause = isPaused ? t.play : t.pause
  return (
    <div ref={surface} className={styles.surface} data-drummed>
      <button ref={way < 0 ? lastUsed : undefined} type="button" aria-label={t.back} onClick={tap(-1)} />
      <button ref={way > 0 ? lastUsed : undefined} type="button" aria-label={t.next} onClick={tap(1)} />
      <button type="button" className={styles.pause} onClick={() => onPause(!isPaused)}>
        {pause}
      </button>
    </div>
  )
}
