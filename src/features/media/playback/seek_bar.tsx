/*
 * Draws the place in a video as a range input and sends changes of that input to `playback.seek`.
 * The position comes from the player's facts, copied into state whenever the player reports a
 * change. While a scrub has a target, that is shown instead, so playback does not pull the bar
 * from under the finger.
 */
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
export function SeekBar({ playback, scrub: { target, followOnBar } }: SeekBarProps) {
  const t = useTexts(barTexts)
  const { player } = playback
  const [{ position, duration }, setFacts] = useState(() => player?.facts ?? { position: 0, duration: 0 })
  useEffect(() => player?.listen(() => setFacts(player.facts)), [player])
  // Kept within the duration: a target of 12 in a video of 10 shows as 10, and before a duration
  // is known everything shows as 0.
  const shown = Math.min(target ?? position, duration)
  const share = duration > 0 ? shown / duration : 0
  return (
    <div ref={followOnBar} className={styles.bar} data-held={target !== undefined || undefined}>
      {/* For keys and screen readers only: each engine does something else with a finger here. */}
      <input
        type="range"
        style={{ '--share': share } as CSSProperties}
        aria-label={t.video}
        aria-valuetext={`${Math.round(share * 100)}%`}
        disabled={duration === 0}
        max={duration || 1}
        step="any"
        value={shown}
        onChange={event => playback.seek(event.target.valueAsNumber)}
      />
    </div>
  )
}
