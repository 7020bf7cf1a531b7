/*
 * Lists the gifts a member has been given. Visitors see tiles that lead to the sender; the owner
 * gets a menu on each tile to show the gift on the profile, take it off or delete it. These
 * actions change two shared states, the collection and the featured gifts, so that other views of
 * them follow. Featuring shows at once and is undone on failure, while deleting waits for the
 * service.
 */
import { EllipsisVertical, Eye, EyeOff, Trash2 } from 'lucide-react'
import { useCallback } from 'react'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useHandler } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { useOperations, useWatch } from '@/platform/container/react'
import { giftsRepositoryProvider } from '../data/gifts_repository'
import type { GiftItem } from '../domain/gift'
import styles from './gift_collection_screen.module.css'
import { GiftCover } from './gift_cover'
import { giftTexts } from './gift_texts'
import { giftCollectionProvider, giftFeaturedProvider } from './gifts'
import { SentBy } from './sent_by'

const collectionTexts = texts({
  en: {
    empty: 'Gifts received during live streams will appear here',
    isFeatured: 'Featured gift',
    feature: 'Show on profile',
    unfeature: 'Remove from profile',
    remove: 'Delete gift',
    removeQuestion: 'Delete this gift from your collection?',
  },
  ru: {
    empty: 'Здесь появятся подарки, полученные в эфирах',
    isFeatured: 'Подарок в профиле',
    feature: 'Показать в профиле',
    unfeature: 'Убрать из профиля',
    remove: 'Удалить подарок',
    removeQuestion: 'Удалить подарок из коллекции?',
  },
})

/** What a member has been given. The owner decides what of it shows on the profile. */
export default function GiftCollectionScreen({ userId }: { userId: string }) {
  const t = useTexts(collectionTexts)
  // Decides which tile a row gets, and whether the list gets its own refresh.
  const isOwn = useWatch(sessionUserIdProvider) === userId
  const collection = useOperations(giftCollectionProvider(userId))
  // Stays the same function between renders as long as the owner and the viewer do.
  const row = useCallback(
    (item: GiftItem) => (isOwn ? <OwnGift item={item} ownerId={userId} /> : <GivenGift item={item} />),
    [isOwn, userId],
  )
  const featured = useOperations(giftFeaturedProvider(userId))
  // On the own collection a refresh also reloads the featured gifts, since the tiles mark them.
  // For others the prop is left out altogether.
  return (
    <>
      <TopBar />
      <PagedView
        state={useWatch(giftCollectionProvider(userId))}
        controller={collection}
        row={row}
        empty={<EmptyHint text={t.empty} />}
        {...(isOwn && { onRefresh: () => Promise.all([collection.refresh(), featured.refresh()]) })}
      />
    </>
  )
}

function GivenGift({ item }: { item: GiftItem }) {
  const openProfile = useOpenProfile()
  const { sender } = item
  // A gift without a sender gets no handler, and the tile then shows its name as plain text.
  return <GiftTile item={item} {...(sender && { onClick: () => openProfile(sender) })} />
}

function OwnGift({ item, ownerId }: { item: GiftItem; ownerId: string }) {
  const t = useTexts(collectionTexts)
  const name = useTexts(giftTexts).nameOf(item.gift)
  const { showActionSheet, showConfirmDialog } = useDialogs()
  const gifts = useWatch(giftsRepositoryProvider)
  const collection = useOperations(giftCollectionProvider(ownerId))
  const featured = useOperations(giftFeaturedProvider(ownerId))
  // Undefined until the featured gifts have loaded; the tile then has no mark and the menu offers
  // to show the gift.
  const isFeatured = useWatch(giftFeaturedProvider(ownerId), ({ value }) =>
    value?.some(({ id }) => id === item.id),
  )
  // Generic, because it filters both the collection and the featured gifts, whose items differ in
  // type. It returns a new array.
  const drop = <T extends { id: string }>(items: readonly T[]) => items.filter(({ id }) => id !== item.id)

  // Closing the menu without an action does nothing.
  const act = async () => {
    const action = await showActionSheet(name, [
      isFeatured
        ? { icon: EyeOff, label: t.unfeature, value: 'unfeature' }
        : { icon: Eye, label: t.feature, value: 'feature' },
      { icon: Trash2, label: t.remove, value: 'remove', destructive: true },
    ])
    if (action === 'remove') {
      if (!(await showConfirmDialog({ title: t.removeQuestion, confirm: t.remove }))) return
      // The service comes first: if it fails, the error leaves this function and both lists still
      // have the gift.
      await gifts.remove(item.id)
      collection.update(drop)
      featured.update(drop)
    } else if (action) {
      const isWanted = action === 'feature'
      // The gift is dropped before it is added, so it can't stand there twice. With a and b shown,
      // showing a gives b, a.
      const show = (isShown: boolean) =>
        featured.update(shown => (isShown ? [...drop(shown), item] : drop(shown)))
      // Changes the mark right away, before the service has answered.
      show(isWanted)
      try {
        await gifts.setFeatured(item.id, isWanted)
      } catch (error) {
        // Puts the previous choice back, then passes the error on to the handler that the tile
        // wraps around this action. A gift restored this way stands last until the refresh below.
        show(!isWanted)
        throw error
      } finally {
        // Another choice may have overtaken this one, and the number of gifts on a profile is limited.
        void featured.refreshQuietly()
      }
    }
  }
  return <GiftTile item={item} isFeatured={isFeatured} isOwn onClick={act} />
}

interface GiftTileProps {
  item: GiftItem
  isOwn?: boolean
  isFeatured?: boolean | undefined
  onClick?: () => unknown
}

export function GiftTile({ item: { gift, sender }, isOwn, isFeatured, onClick }: GiftTileProps) {
  const t = useTexts(collectionTexts)
  const name = useTexts(giftTexts).nameOf(gift)
  // Without a click handler there is nothing to press, and the name is rendered in bold instead of
  // as a button.
  const press = useHandler(onClick)
  return (
    <div className={styles.gift}>
      <GiftCover gift={gift} size={72} />
      <div className={styles.text}>
        {press ? (
          <button type="button" onClick={press}>
            {name}
          </button>
        ) : (
          <b>{name}</b>
        )}
        <p>
          <SentBy sender={sender} isLink />
        </p>
        {isFeatured && <p className={styles.featured}>{t.isFeatured}</p>}
      </div>
      {isOwn && <EllipsisVertical aria-hidden="true" />}
    </div>
  )
}
