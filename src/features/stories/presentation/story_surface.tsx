import { type MouseEvent, useEffect, useEffectEvent, useRef } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { followGesture } from '@/platform/gestures'
import { hasBroughtSound } from '@/platform/video/element_player'
import styles from './story_surface.module.css'

const surfaceTexts = texts({
  en: { back: 'Previous story', next: 'Next story' },
  ru: { back: 'Предыдущая история', next: 'Следующая история' },
})

interface StorySurfaceProps {
  onStep: (by: number) => void
  /** A finger rests or moves on the story. */
  onHold: (isHeld: boolean) => void
  onClose: () => void
}

/** Takes every finger on a story: taps and swipes go on or back, one that rests holds it, one thrown down closes. */
export function StorySurface({ onStep, onHold, onClose }: StorySurfaceProps) {
  const t = useTexts(surfaceTexts)
  const surface = useRef<HTMLDivElement>(null)
  const hold = useEffectEvent(onHold)
  const leave = useEffectEvent((from: PointerEvent, to: PointerEvent) => {
    const [dx, dy] = [to.clientX - from.clientX, to.clientY - from.clientY]
    const seconds = Math.max(1, to.timeStamp - from.timeStamp) / 1000
    const isThrown = Math.abs(dx) >= 16 && Math.abs(dx) / seconds >= 600
    if (Math.abs(dx) >= 1.5 * Math.abs(dy) && (Math.abs(dx) >= 72 || isThrown)) onStep(dx < 0 ? 1 : -1)
    else if (dy > Math.abs(dx) && dy / seconds > 300) onClose()
  })
  useEffect(() => {
    let landed: PointerEvent
    let isOurs = false
    return followGesture(surface.current!, {
      holds: true,
      stopsScrolling: true,
      fits: () => true,
      ready: finger => {
        landed = finger
      },
      start: () => {
        isOurs = true
        hold(true)
      },
      end: lifted => {
        if (!isOurs) return
        isOurs = false
        hold(false)
        if (lifted) leave(landed, lifted)
      },
    })
  }, [])
  const tap = (by: number) => (event: MouseEvent) => {
    // The first touch of a page may only have brought the sound.
    if (!hasBroughtSound(event.nativeEvent)) onStep(by)
  }
  return (
    <div ref={surface} className={styles.surface}>
      <button type="button" aria-label={t.back} onClick={tap(-1)} />
      <button type="button" aria-label={t.next} onClick={tap(1)} />
    </div>
  )
}
