import { type KeyboardEvent, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { formatMinutesSeconds } from '@/core/l10n/time_formats'
import { followGesture } from '@/platform/touch/gestures'
import type { AudioAttachment } from '../domain/audio_attachment'
import type { VoicePlayback } from '../playback/voice_player'
import styles from './voice_note.module.css'

const waveTexts = texts({ en: { position: 'Position' }, ru: { position: 'Место в записи' } })

const [width, height] = [150, 28]
const keySteps: Readonly<Record<string, number>> = { ArrowLeft: -0.05, ArrowRight: 0.05 }

interface WaveformProps {
  note: AudioAttachment
  /** Undefined while another note is loaded, or none. */
  playback: VoicePlayback | undefined
  /** In seconds, at this moment: the browser tells of it four times a second only. */
  positionNow: () => number
  /** Goes to this part of the note, from 0 to 1. */
  seek: (share: number) => void
}

/** How loud the note is along its way, how much of it was heard, and a finger's way to any place in it. */
export function Waveform({ note, playback, positionNow, seek }: WaveformProps) {
  const t = useTexts(waveTexts)
  const box = useRef<HTMLDivElement>(null)
  const time = useRef<HTMLTimeElement>(null)
  /** Where the finger is. */
  const [target, setTarget] = useState<number>()
  const duration = playback?.duration || note.durationMs / 1000
  const count = note.waveform?.length ?? 0

  // A layout effect ends together with its elements: an ordinary one might draw once more when they are gone.
  useLayoutEffect(() => {
    const draw = () => {
      const position = target === undefined ? (playback ? positionNow() : 0) : target * duration
      const share = Math.min(1, position / duration)
      // Bars change as a whole.
      const played = count > 0 ? Math.ceil(share * count) / count : share
      box.current!.style.setProperty('--played', String(played))
      const shown = formatMinutesSeconds(1000 * (position > 0 || target !== undefined ? position : duration))
      if (time.current!.textContent !== shown) time.current!.textContent = shown
    }
    draw()
    if (!playback?.isPlaying) return
    let frame = requestAnimationFrame(function next() {
      draw()
      frame = requestAnimationFrame(next)
    })
    return () => cancelAnimationFrame(frame)
  }, [playback, positionNow, target, duration, count])

  const seekTo = useEffectEvent(seek)
  useEffect(() => {
    const bars = box.current!
    let share = 0
    const move = ([finger]: readonly [PointerEvent, PointerEvent?]) => {
      share = shareAt(bars, finger)
      setTarget(share)
    }
    return followGesture(bars, {
      fits: (dx, dy) => Math.abs(dx) > Math.abs(dy),
      start: move,
      move,
      end(lifted) {
        setTarget(undefined)
        if (lifted) seekTo(share)
      },
    })
  }, [])

  const press = (event: KeyboardEvent) => {
    const step = keySteps[event.key]
    if (step === undefined) return
    event.preventDefault()
    seek(Math.min(1, Math.max(0, (playback ? positionNow() / duration : 0) + step)))
  }

  return (
    <>
      <div
        ref={box}
        className={styles.bars}
        role="slider"
        tabIndex={0}
        aria-label={t.position}
        aria-valuemin={0}
        aria-valuemax={Math.round(duration)}
        aria-valuenow={Math.round(playback?.position ?? 0)}
        onClick={event => seek(shareAt(event.currentTarget, event))}
        onKeyDown={press}
      >
        <Bars samples={note.waveform} />
        <Bars samples={note.waveform} />
      </div>
      <time ref={time} />
    </>
  )
}

const shareAt = (bars: HTMLElement, { clientX }: { clientX: number }) => {
  const { left, width } = bars.getBoundingClientRect()
  return Math.min(1, Math.max(0, (clientX - left) / width))
}

/** The bars of the waveform, or a thin line where the service knows none. */
function Bars({ samples = [] }: { samples: readonly number[] | undefined }) {
  const slot = width / samples.length
  const bars = samples.map((sample, i) => ({
    x: (i + 0.2) * slot,
    width: 0.6 * slot,
    height: Math.max(2, (sample / 255) * height),
  }))
  return (
    <svg viewBox={`0 0 ${width} ${height}`} aria-hidden="true">
      {(bars.length > 0 ? bars : [{ x: 0, width, height: 2 }]).map(bar => (
        <rect key={bar.x} {...bar} y={(height - bar.height) / 2} rx={1} />
      ))}
    </svg>
  )
}
