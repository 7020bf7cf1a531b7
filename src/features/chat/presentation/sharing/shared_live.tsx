/*
 * Shows a shared stream as a card with its host, title and state, or a plain line when there is no
 * stream to show. The caller looks the stream up and tells whether the message still waits, so
 * nothing is loaded here.
 */
import { useRef } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { LiveStream } from '@/features/live/domain/live_stream'
import { streamLocation } from '@/features/live/live_locations'
import { MediaImage } from '@/features/media/presentation/media_image'
import { SharedCard } from './shared_card'
import styles from './shared_live.module.css'

const liveTexts = texts({
  en: { live: 'Live stream', ended: 'Stream ended', gone: 'Stream unavailable' },
  ru: { live: 'Эфир', ended: 'Эфир завершён', gone: 'Эфир недоступен' },
})

interface SharedLiveProps {
  /** Absent when it is gone, and as long as the message waits to be sent. */
  stream: LiveStream | undefined
  isWaiting: boolean
}

/** A stream inside of a message. */
export function SharedLive({ stream, isWaiting }: SharedLiveProps) {
  const t = useTexts(liveTexts)
  // The card's button lies over the picture and takes its taps, so the zoomable image is handed
  // that button.
  const opener = useRef<HTMLButtonElement>(null)
  // Without a stream, waiting decides the wording: an unsent message is not called unavailable.
  if (!stream) return <p>{isWaiting ? t.live : t.gone}</p>
  const { id, host, title, preview, status } = stream
  // Any status other than ended reads as live.
  const state = status === 'ended' ? t.ended : t.live
  return (
    <SharedCard
      ref={opener}
      label={`${state}: ${host.displayName}`}
      author={host}
      text={title}
      location={streamLocation(id)}
    >
      <div className={styles.screen}>
        {preview ? (
          <MediaImage media={preview} alt="" isZoomable under={opener} />
        ) : (
          <UserAvatar user={host} size={72} />
        )}
      </div>
      <p className={styles.state}>{state}</p>
    </SharedCard>
  )
}
