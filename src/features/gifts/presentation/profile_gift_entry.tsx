/*
 * Draws the gifts part of a profile in two layers. `ProfileGiftEntry` watches the featured gifts
 * and the signed-in member, and passes plain values and an `open` callback to
 * `ProfileGiftEntryView`. The view draws covers when there are featured gifts, and otherwise a
 * single button; all of them lead to the same collection page.
 */
import { Gift } from 'lucide-react'
import { Button } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { usePagePart } from '@/app/widgets/paged/pull_to_refresh'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { FeaturedGift } from '../domain/gift'
import { giftCollectionLocation } from '../gifts_locations'
import { GiftCover } from './gift_cover'
import { giftTexts } from './gift_texts'
import { giftFeaturedProvider } from './gifts'
import styles from './profile_gift_entry.module.css'

/** On a profile: the gifts that its owner shows, and the way to all of them. */
export function ProfileGiftEntry({ userId }: { userId: string }) {
  const { nav } = usePage()
  usePagePart(useOperations(giftFeaturedProvider(userId)))
  // While nothing has loaded, or the first load has failed, `value` is undefined and counts as an
  // empty list, so the way to the collection is there from the start.
  return (
    <ProfileGiftEntryView
      featured={useWatch(giftFeaturedProvider(userId)).value ?? []}
      isOwn={useWatch(sessionUserIdProvider) === userId}
      open={() => void nav.push(giftCollectionLocation(userId))}
    />
  )
}

interface ProfileGiftEntryViewProps {
  featured: readonly FeaturedGift[]
  isOwn: boolean
  open: () => void
}

export function ProfileGiftEntryView({ featured, isOwn, open }: ProfileGiftEntryViewProps) {
  const { collection } = useTexts(giftTexts)
  // Every cover carries the collection's label and not the gift's, because a tap opens the whole
  // collection.
  if (featured.length > 0)
    return (
      <div className={styles.gifts}>
        {featured.map(({ id, gift }) => (
          <button key={id} type="button" aria-label={collection} title={collection} onClick={open}>
            <GiftCover gift={gift} size={60} />
          </button>
        ))}
      </div>
    )
  return (
    <div className={styles.gifts}>
      {isOwn ? (
        <Button kind="text" compact icon={<Gift aria-hidden="true" />} onClick={open}>
          {collection}
        </Button>
      ) : (
        <IconButton icon={Gift} label={collection} onClick={open} />
      )}
    </div>
  )
}
