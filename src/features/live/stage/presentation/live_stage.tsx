import { VideoOff } from 'lucide-react'
import { type CSSProperties, type ReactNode, useLayoutEffect, useRef } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { RoomVideoView, useHasBegun } from '@/app/widgets/room_video/room_video_view'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { UserName } from '@/features/people/presentation/user_name'
import { useWatch } from '@/platform/container/react'
import { moved } from '@/platform/touch/gestures'
import type { LiveVideos } from '../../domain/live_media'
import { LiveAirBadge } from '../../presentation/widgets/live_air_badge'
import { stagePlaces } from '../domain/stage_places'
import styles from './live_stage.module.css'

const stageTexts = texts({ en: { noVideo: 'No video' }, ru: { noVideo: 'Без видео' } })

interface LiveStageProps {
  hostId: string
  guests: readonly UserSummary[]
  videos: LiveVideos
  /** Shown until there is a picture of the host. */
  waiting: ReactNode
  /** What the host can do with a guest, under their name. */
  guestActions?: ((guest: UserSummary) => ReactNode) | undefined
  /** In the small window: pictures alone. */
  isCompact?: boolean
}

/**
 * Everybody on air. It is one flat list, in which a tile only gets another place: an element that moves to another
 * parent begins anew, and its picture with it.
 */
export function LiveStage({ hostId, guests: all, videos, waiting, guestActions, isCompact }: LiveStageProps) {
  const guests = videos.isWhole ? [] : all
  const hasBegun = useHasBegun(videos.host)
  const viewerId = useWatch(sessionUserIdProvider)
  const rows = stagePlaces(
    hostId,
    guests.map(each => each.id),
    viewerId,
  )
  const placeOf = (id: string) => {
    const row = rows.findIndex(each => each.includes(id))
    const neighbours = rows[row]!
    const place = neighbours.indexOf(id)
    const style = {
      '--row': row / rows.length,
      '--height': 1 / rows.length,
      '--place': place / neighbours.length,
      '--width': 1 / neighbours.length,
    }
    return {
      className: styles.tile,
      style: style as CSSProperties,
      'data-row': row,
      'data-place': place,
      'data-shares': neighbours.length > 1 || undefined,
    }
  }
  return (
    <div className={styles.stage}>
      <div key={hostId} {...placeOf(hostId)}>
        {!hasBegun && waiting}
        {videos.host && <RoomVideoView video={videos.host} />}
      </div>
      {guests.map(guest => (
        <div key={guest.id} {...placeOf(guest.id)}>
          <Guest guest={guest} video={videos.guests[guest.id]} isCompact={isCompact} />
          {!isCompact && (
            <Caption place={JSON.stringify(placeOf(guest.id).style)}>
              <span className={styles.name}>
                <UserName user={guest} badgeSize={14} />
                <LiveAirBadge as="guest" isMe={guest.id === viewerId} />
              </span>
              {guestActions?.(guest)}
            </Caption>
          )}
        </div>
      ))}
    </div>
  )
}

/** Who leaves the stage makes room for others: a tap that was meant for one guest must not take the next one off air. */
function Caption({ place, children }: { place: string; children: ReactNode }) {
  const caption = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: at another place, it has moved
  useLayoutEffect(() => moved(caption.current!), [place])
  return (
    <div ref={caption} className={styles.caption}>
      {children}
    </div>
  )
}

interface GuestProps {
  guest: UserSummary
  video: LiveVideos['host']
  isCompact: boolean | undefined
}

function Guest({ guest, video, isCompact }: GuestProps) {
  const t = useTexts(stageTexts)
  const hasBegun = useHasBegun(video)
  const faceless = isCompact ? (
    <VideoOff size={24} aria-hidden="true" />
  ) : (
    <div className={styles.faceless}>
      <UserAvatar user={guest} size={64} />
      {t.noVideo}
    </div>
  )
  return (
    <>
      {!hasBegun && faceless}
      {video && <RoomVideoView video={video} />}
    </>
  )
}
