/*
 * Shows the inbox: a strip of visitors on top, then the paged list under a header with
 * invitations, follow requests and promotions. These parts load from separate providers, and the
 * list and its header are held back until they can appear together. While the page is really in
 * view, an effect tells the controller of unread entries that the member is looking.
 */
import { ChevronRight, UserRoundPlus } from 'lucide-react'
import { useEffect } from 'react'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { useWhole } from '@/core/use_whole'
import { isSettled } from '@/core/values/settled'
import { invitedStreamsProvider } from '@/features/live/finding/presentation/invited_streams'
import LivePromotionCards from '@/features/live/finding/presentation/live_promotion_cards'
import { livePromotionsProvider } from '@/features/live/finding/presentation/live_promotions'
import { requestsLocation } from '@/features/people/people_locations'
import { followRequestCountProvider } from '@/features/people/presentation/follow_request_count'
import { profileVisitorsProvider } from '@/features/profile/presentation/visitors/profile_visitors'
import { ProfileVisitorsStrip } from '@/features/profile/presentation/visitors/profile_visitors_strip'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife, usePage } from '@/platform/navigation/use_page'
import type { AppNotification } from '../domain/notification'
import { NoticeTile, NotificationTile } from './notification_tile'
import { notificationsProvider } from './notifications'
import styles from './notifications_screen.module.css'
import { StreamInvitations } from './stream_invitations'
import { unreadNotificationsProvider } from './unread_notifications'

const screenTexts = texts({
  en: {
    requests: 'Requests',
    empty: 'Nothing here yet. Likes, comments and new followers will show up here',
  },
  ru: {
    requests: 'Заявки',
    empty: 'Пока пусто. Здесь появятся лайки, комментарии и новые подписчики',
  },
})

/** What happened to the member. Whoever looks at it has read it. */
export default function NotificationsScreen() {
  const t = useTexts(screenTexts)
  const inbox = useOperations(notificationsProvider)
  const requests = useOperations(followRequestCountProvider)
  const visitors = useOperations(profileVisitorsProvider)
  const list = useWatch(notificationsProvider)
  const requestCount = useWatch(followRequestCountProvider)
  // The three sources of the header. The hooks inside the array are called in the same order at
  // each render, as React requires.
  const above = [requestCount, useWatch(invitedStreamsProvider), useWatch(livePromotionsProvider('inbox'))]
  // Until this is true, PagedView gets only a busy state and no header, so entries that came early
  // don't jump down when the header's parts arrive.
  const isWhole = useWhole(isSettled(list), above.every(isSettled))
  /** The list says that the service can't be reached, for all that stands here. */
  const isFailureShown = !list.value && list.error !== undefined
  // Selects just whether there is a value. The strip is hidden only when the list shows its
  // failure and there are no visitors to show either.
  const hasVisitors = useWatch(profileVisitorsProvider, ({ value }) => value !== undefined)
  const { look } = useOperations(unreadNotificationsProvider)
  const isInFront = useWatch(appForegroundProvider)
  // Both are needed: the page may be covered by another one, or the whole app may be in the
  // background.
  const isSeen = useLife().isCurrent && isInFront
  // Whatever look returns becomes the cleanup of the effect, so React runs it when the page goes
  // out of view or is left. Coming back into view calls look again.
  useEffect(() => (isSeen ? look() : undefined), [isSeen, look])

  // The refresh started by the member covers the list, the request count and the visitors
  // together. It ends when all three have, and fails as soon as one does.
  return (
    <>
      <TopBar />
      {(hasVisitors || !isFailureShown) && (
        <div className={styles.visitors}>
          <ProfileVisitorsStrip />
        </div>
      )}
      <PagedView
        state={isWhole ? list : { busy: true }}
        controller={inbox}
        row={row}
        header={
          isWhole && (
            <>
              <StreamInvitations isFailureShown={isFailureShown} />
              <RequestsEntry count={requestCount.value ?? 0} />
              <div className={styles.promotions}>
                <LivePromotionCards surface="inbox" limit={20} />
              </div>
            </>
          )
        }
        empty={<EmptyHint text={t.empty} />}
        onRefresh={() => Promise.all([inbox.refresh(), requests.refresh(), visitors.refresh()])}
      />
    </>
  )
}

/**
 * Defined outside the component, so the list gets the same function at each render.
 */
const row = (entry: AppNotification) => <NotificationTile entry={entry} />

export function RequestsEntry({ count }: { count: number }) {
  const t = useTexts(screenTexts)
  const counted = useTexts(countedTexts)
  const { nav } = usePage()
  // A count that is not known yet arrives as 0 too, so the row stays away until there are
  // requests. The hooks stand above this line because they must run at each render.
  if (count === 0) return null
  return (
    <NoticeTile
      isNew={false}
      icon={UserRoundPlus}
      title={t.requests}
      more={counted.followRequests(count)}
      trailing={<ChevronRight aria-hidden="true" />}
      onClick={() => void nav.push(requestsLocation())}
    />
  )
}
