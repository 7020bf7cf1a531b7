import { Eye, Plus } from 'lucide-react'
import { useRef } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { IconButton } from '@/app/widgets/button/icon_button'
import { PullToRefresh } from '@/app/widgets/paged/pull_to_refresh'
import { Skeleton, SkeletonBlock } from '@/app/widgets/skeleton/skeleton'
import { EmptyHint, ErrorRetry } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { MediaImage } from '@/features/media/presentation/media_image'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import { UserNames } from '@/features/people/presentation/user_names'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { LiveStream } from '../../domain/live_stream'
import { newStreamLocation, streamLocation } from '../../live_locations'
import { LiveBadge } from '../../presentation/widgets/live_badge'
import { LiveFaces } from '../../presentation/widgets/live_faces'
import { liveDiscoverProvider } from './live_discover'
import styles from './live_discover_screen.module.css'

const discoverTexts = texts({
  en: {
    goLive: 'Go live',
    nobody: 'No one is live right now',
    featured: 'Featured live',
    with: 'with',
    viewers: 'Viewers',
  },
  ru: {
    goLive: 'Начать эфир',
    nobody: 'Сейчас никто не в эфире',
    featured: 'Главный эфир',
    with: 'с',
    viewers: 'Зрители',
  },
})

/** From this gift level on, a stream is marked as featured. */
const featuredLevel = 3

export default function LiveDiscoverScreen() {
  const t = useTexts(discoverTexts)
  const { nav } = usePage()
  const { value: streams, error, busy } = useWatch(liveDiscoverProvider)
  const { refresh } = useOperations(liveDiscoverProvider)
  const scroller = useRef<HTMLDivElement>(null)
  return (
    <>
      <TopBar>
        <IconButton icon={Plus} label={t.goLive} onClick={() => void nav.push(newStreamLocation())} />
      </TopBar>
      <PullToRefresh refresh={refresh} scroller={scroller}>
        {!streams && error !== undefined && !busy && <ErrorRetry error={error} onRetry={refresh} />}
        {!streams && (busy || error === undefined) && <CardsToCome />}
        {streams?.length === 0 && <EmptyHint text={t.nobody} />}
        {streams && streams.length > 0 && (
          <ul className={styles.streams}>
            {streams.map(stream => (
              <li key={stream.id}>
                <StreamCard stream={stream} open={() => void nav.push(streamLocation(stream.id))} />
              </li>
            ))}
          </ul>
        )}
      </PullToRefresh>
    </>
  )
}

function CardsToCome() {
  return (
    <Skeleton>
      <div className={styles.streams}>
        {['1', '2', '3', '4'].map(each => (
          <div key={each} className={styles.card}>
            <div className={styles.picture} data-empty />
            <div className={styles.words}>
              <SkeletonBlock width="80%" height="0.875rem" radius={6} />
              <SkeletonBlock width="50%" height="0.75rem" radius={6} />
            </div>
          </div>
        ))}
      </div>
    </Skeleton>
  )
}

function StreamCard({ stream, open }: { stream: LiveStream; open: () => void }) {
  const t = useTexts(discoverTexts)
  const { host, guests, title, preview, viewers, giftLevel } = stream
  const isFeatured = giftLevel >= featuredLevel
  return (
    <button type="button" className={styles.card} onClick={open}>
      <span className={styles.picture} data-featured={isFeatured || undefined}>
        {preview ? (
          <MediaImage media={preview} alt="" isSmall />
        ) : guests.length > 0 ? (
          <LiveFaces people={[host, ...guests]} size={56} />
        ) : (
          <UserAvatar user={host} size={72} ring="new" />
        )}
        <span className={styles.top}>
          <LiveBadge />
        </span>
        <span className={styles.bottom}>
          {isFeatured && <span className={styles.featured}>{t.featured}</span>}
          <span className={styles.viewers} role="img" aria-label={`${t.viewers}: ${viewers}`}>
            <Eye size={14} aria-hidden="true" />
            {viewers}
          </span>
        </span>
      </span>
      <strong className={styles.title}>{title}</strong>
      <span className={styles.who}>
        <UserNameSpan user={host} text={host.username} badgeSize={12} />
      </span>
      {guests.length > 0 && (
        <span className={styles.guests}>
          {t.with} <UserNames users={guests} badgeSize={12} />
        </span>
      )}
    </button>
  )
}
