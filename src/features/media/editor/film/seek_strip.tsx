/*
 * Turns a finger or an arrow key on a strip of film into a place in microseconds. Both ways end in
 * one local seek, which bounds and rounds the place before the caller hears of it. The component
 * stores no position: it shows the one that the caller passes back.
 */
import { type KeyboardEvent, type ReactNode, useEffect, useEffectEvent, useRef } from 'react'
import { followGesture } from '@/platform/touch/gestures'
import type { OpenedFilm } from '../../domain/edit/media_edit'
import { keySteps } from '../key_steps'
import { FilmStrip } from './film_strip'
import { minutes } from './playhead'
import styles from './seek_strip.module.css'

interface SeekStripProps {
  film: OpenedFilm
  label: string
  /** The stretch that it shows. */
  start: number
  end: number
  /**
   * Counted in the whole film, like start and end, not from start.
   */
  position: number
  seek: (place: number) => void
  /** The finger has left. */
  finish?: () => void
  children: ReactNode
}

/** A stretch of a film in which a finger chooses a place. */
export function SeekStrip({ film, label, start, end, position, children, ...events }: SeekStripProps) {
  const strip = useRef<HTMLDivElement>(null)
  const seek = (place: number) => events.seek(Math.round(Math.max(start, Math.min(end, place))))
  // An effect event reads the latest props, so the gesture is attached once and still uses the
  // current stretch. For 2_000_000 to 6_000_000 on a strip 200 pixels wide, a finger 50 pixels
  // from the left gives 3_000_000.
  const follow = useEffectEvent(({ clientX }: PointerEvent) => {
    const { left, width } = strip.current!.getBoundingClientRect()
    seek(start + ((end - start) * (clientX - left)) / width)
  })
  const finish = useEffectEvent(() => events.finish?.())
  useEffect(
    () =>
      followGesture(strip.current!, {
        isPrompt: true,
        start: ([finger]) => follow(finger),
        move: ([finger]) => follow(finger),
        end: () => finish(),
      }),
    [],
  )
  const step = (event: KeyboardEvent) => {
    const by = keySteps[event.key]
    if (!by) return
    event.preventDefault()
    // One second for each press; near an edge the bounds in seek shorten the step.
    seek(position + by * 1_000_000)
    events.finish?.()
  }
  const place = Math.max(0, position - start)
  return (
    <div
      className={styles.strip}
      role="slider"
      tabIndex={0}
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={end - start}
      aria-valuenow={place}
      aria-valuetext={minutes(place)}
      onKeyDown={step}
    >
      <FilmStrip ref={strip} film={film} start={start} end={end}>
        {children}
      </FilmStrip>
    </div>
  )
}
