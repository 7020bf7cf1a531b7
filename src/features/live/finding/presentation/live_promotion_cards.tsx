import { Play } from 'lucide-react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { dot } from '@/core/l10n/dot'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { MediaImage } from '@/features/media/presentation/media_image'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { unasked } from '@/platform/touch/gestures'
import { streamLocation } from '../../live_locations'
import { type LivePromotion, type PromotionSurface, promotionLevels } from '../domain/live_promotion'
import { keyOf, livePromotionsProvider } from './live_promotions'
import { OnceSeen } from './once_seen'
import styles from './promotions.module.css'

const cardTexts = texts({
  en: { reached: 'Level 4 · 30,000 points', watch: 'Watch live' },
  ru: { reached: 'Уровень 4 · 30\u202f000 очков', watch: 'Смотреть эфир' },
})

interface LivePromotionCardsProps {
  surface: PromotionSurface
  /** The most cards. */
  limit: number
}

/** Streams that have been given much, above what the member came for. */
export default function LivePromotionCards({ surface, limit }: LivePromotionCardsProps) {
  const promotions = useWatch(livePromotionsProvider(surface)).value?.slice(0, limit)
  if (!promotions?.length) return null
  return (
    <div className={styles.cards}>
      {promotions.map(promotion => {
        const card = (
          <PromotionCard key={keyOf(promotion)} promotion={promotion} isInInbox={surface === 'inbox'} />
        )
        return surface === 'inbox' ? (
          card
        ) : (
          <OnceSeen key={keyOf(promotion)} surface={surface} promotion={promotion}>
            {card}
          </OnceSeen>
        )
      })}
    </div>
  )
}

interface PromotionCardProps {
  promotion: LivePromotion
  isInInbox: boolean
}

export function PromotionCard({ promotion: { level, stream }, isInInbox }: PromotionCardProps) {
  const t = useTexts(cardTexts)
  const levels = useTexts(promotionLevels)
  const { nav } = usePage()
  const { id, host, title, preview } = stream
  return (
    <button
      ref={unasked}
      type="button"
      className={styles.card}
      onClick={() => void nav.push(streamLocation(id))}
    >
      <span className={styles.picture}>
        {preview && !isInInbox ? (
          <MediaImage media={preview} alt="" isSmall />
        ) : (
          <UserAvatar user={host} size={44} />
        )}
      </span>
      <span className={styles.words}>
        <strong>{levels[level - 1]}</strong>
        <span>
          {isInInbox && `${t.reached}\n`}
          {host.displayName}
          {dot}
          {title}
        </span>
      </span>
      <Play role="img" aria-label={t.watch} />
    </button>
  )
}
