import { type ChangeEvent, type CSSProperties, useEffect, useRef, useState } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import styles from './seek_bar.module.css'
import type { VideoPlayback } from './video_playback'

const barTexts = texts({ en: { video: 'Video' }, ru: { video: 'Видео' } })

/** Where the video is, and the way to another place in it. */
export function SeekBar({ playback }: { playback: VideoPlayback }) {
  const t = useTexts(barTexts)
  const { player } = playback
  const [{ position, duration }, setFacts] = useState(() => player?.facts ?? { position: 0, duration: 0 })
  useEffect(() => player?.listen(() => setFacts(player.facts)), [player])

  const [wanted, setWanted] = useState<number>()
  const goTo = useRef<(position: number) => void>(undefined)
  const move = ({ target }: ChangeEvent<HTMLInputElement>) => {
    goTo.current ??= playback.scrub()
    setWanted(target.valueAsNumber)
  }
  const end = () => {
    if (wanted !== undefined) goTo.current?.(wanted)
    goTo.current = undefined
    setWanted(undefined)
  }
  const shown = Math.min(wanted ?? position, duration)
  const share = duration > 0 ? shown / duration : 0
  return (
    <input
      type="range"
      className={styles.bar}
      style={{ '--share': share } as CSSProperties}
      aria-label={t.video}
      aria-valuetext={`${Math.round(share * 100)}%`}
      disabled={duration === 0}
      max={duration || 1}
      step="any"
      value={shown}
      onChange={move}
      onPointerUp={end}
      onPointerCancel={end}
      onKeyUp={end}
    />
  )
}
