import { type CSSProperties, useEffect, useState } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import styles from './seek_bar.module.css'
import type { Scrub } from './use_scrub'
import type { VideoPlayback } from './video_playback'

const barTexts = texts({ en: { video: 'Video' }, ru: { video: 'Видео' } })

interface SeekBarProps {
  playback: VideoPlayback
  scrub: Scrub
}

/** Where the video is, and the way to another place in it. */
export function SeekBar({ playback: { player }, scrub: { target, move, end } }: SeekBarProps) {
  const t = useTexts(barTexts)
  const [{ position, duration }, setFacts] = useState(() => player?.facts ?? { position: 0, duration: 0 })
  useEffect(() => player?.listen(() => setFacts(player.facts)), [player])
  const shown = Math.min(target ?? position, duration)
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
      onChange={event => move(event.target.valueAsNumber)}
      onPointerUp={end}
      onPointerCancel={end}
      onKeyUp={end}
    />
  )
}
