/*
 * Puts the home page together: the bar with its unread counts above the feed of posts, whose
 * header is the stories tray. `Bar` and `Feed` watch their own providers, so a new unread count
 * doesn't render the feed again. Pulling to refresh renews the tray, the streams and the feed
 * together, and a tap on the open tab scrolls the list to its top.
 */
import { Users } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { Button } from '@/app/widgets/button/button'
import { PagedView, type PagedViewHandle } from '@/app/widgets/paged/paged_view'
import { MessageView } from '@/app/widgets/states/states'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useAccountSwitcher } from '@/features/auth/presentation/account_switcher'
import { chatLimitsProvider } from '@/features/chat/domain/chat_limits'
import { unreadMessageCountProvider } from '@/features/chat/presentation/list/unread_messages'
import { invitesLocation } from '@/features/invites/invites_locations'
import { liveNowProvider } from '@/features/live/finding/presentation/live_now'
import { notificationLimitsProvider } from '@/features/notifications/domain/notification_limits'
import { unreadNotificationsProvider } from '@/features/notifications/presentation/unread_notifications'
import { PostCard } from '@/features/posts/presentation/post_card'
import { followingFeedProvider } from '@/features/posts/presentation/post_lists'
import { PostSkeleton } from '@/features/posts/presentation/post_skeleton'
import { storyTrayProvider } from '@/features/stories/presentation/lists/story_tray'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { HomeBar } from './home_bar'
import { homeTabProvider } from './home_tab'
import { StoriesTray } from './stories_tray'

export default function HomeScreen() {
  return (
    <>
      <Bar />
      <Feed />
    </>
  )
}

/**
 * Counts are 0 until they are known, and a cap is undefined until its limits can be read, so the
 * bar is there at once.
 */
function Bar() {
  return (
    <HomeBar
      notifications={{
        count: useWatch(unreadNotificationsProvider).value ?? 0,
        cap: useWatch(notificationLimitsProvider.ifReadable)?.unreadCap,
      }}
      messages={{
        count: useWatch(unreadMessageCountProvider),
        cap: useWatch(chatLimitsProvider.ifReadable)?.unreadCap,
      }}
      switchAccount={useAccountSwitcher()}
    />
  )
}

/**
 * Kept outside the component so that the function stays the same from one render to the next.
 */
const row = (id: string) => <PostCard id={id} />

function Feed() {
  const feed = useOperations(followingFeedProvider)
  const tray = useOperations(storyTrayProvider)
  const live = useOperations(liveNowProvider)
  const list = useRef<PagedViewHandle>(null)
  const tab = useWatch(homeTabProvider)
  // The arrow returns what `listen` gives back, and React calls that as the cleanup. With braces
  // and no `return`, listeners would pile up.
  useEffect(() => tab.listen(() => list.current?.scrollToTop()), [tab])

  const refresh = async () => {
    // `allSettled` waits for all three even when one fails, so the refresh doesn't end while
    // others are still under way.
    const all = await Promise.allSettled([tray, live, feed].map(each => each.refresh()))
    // The first failure in the order tray, streams, feed is passed on: if the streams and the feed
    // both fail, the caller gets the streams' reason. What did succeed stays refreshed.
    const failed = all.find(each => each.status === 'rejected')
    if (failed) throw failed.reason
  }
  return (
    <PagedView
      ref={list}
      state={useWatch(followingFeedProvider)}
      controller={feed}
      row={row}
      header={<StoriesTray />}
      loading={<PostSkeleton />}
      empty={<EmptyFeed />}
      onRefresh={refresh}
    />
  )
}

const emptyTexts = texts({
  en: { empty: 'Posts from your people will show up here', invite: 'Invite to Tavo' },
  ru: { empty: 'Здесь будут публикации ваших людей', invite: 'Пригласить в Tavo' },
})

/**
 * Exported so that the gallery can show it without a feed.
 */
export function EmptyFeed() {
  const t = useTexts(emptyTexts)
  const { nav } = usePage()
  return (
    <MessageView
      icon={Users}
      text={t.empty}
      button={
        <Button compact onClick={() => void nav.push(invitesLocation())}>
          {t.invite}
        </Button>
      }
    />
  )
}
