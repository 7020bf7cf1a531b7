/*
 * Draws the row of circles above the feed: the member's own story, promoted hosts, streams on air,
 * then other authors. `StoriesTray` gathers the state from the providers, and `StoriesTrayView`
 * draws it from props alone, sorted by `trayOrder`. The promoted circles report their hosts
 * upwards, and that list comes back down to keep those hosts out of the rest of the row. A circle
 * opens the stream or the stories, while its label opens the person's profile.
 */
import { Plus, RotateCw } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { IconButton } from '@/app/widgets/button/icon_button'
import { late } from '@/app/widgets/late/late'
import { OneLineLabel } from '@/app/widgets/layout/one_line_label'
import { SidewaysRow } from '@/app/widgets/layout/sideways_row'
import { LoadMore } from '@/app/widgets/paged/load_more'
import { Skeleton, SkeletonBlock } from '@/app/widgets/skeleton/skeleton'
import { sessionUserIdProvider } from '@/core/auth/session'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Paged } from '@/core/network/page'
import type { LiveStream } from '@/features/live/domain/live_stream'
import { liveNowProvider } from '@/features/live/finding/presentation/live_now'
import { LiveRingAvatar } from '@/features/live/finding/presentation/live_ring_avatar'
import { streamLocation } from '@/features/live/live_locations'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { myAccountProvider } from '@/features/people/presentation/my_account'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import type { StoryTrayItem } from '@/features/stories/domain/story'
import { StoryCircle } from '@/features/stories/presentation/lists/story_circle'
import { storyTrayProvider } from '@/features/stories/presentation/lists/story_tray'
import { newStoryLocation, storyLocation } from '@/features/stories/stories_locations'
import type { Loaded } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { trayOrder } from '../domain/tray_order'
import styles from './stories_tray.module.css'

const trayTexts = texts({
  en: {
    tray: 'Stories',
    yours: 'Your story',
    add: 'New story',
    stories: (name: string) => `${name}, Stories`,
    live: (name: string) => `${name}, LIVE`,
    retry: 'Retry',
  },
  ru: {
    tray: 'Истории',
    yours: 'Ваша история',
    add: 'Новая история',
    stories: name => `${name}, Истории`,
    live: name => `${name}, LIVE`,
    retry: 'Повторить',
  },
})

/**
 * Imported dynamically, so the code for promoted circles is not among this module's static
 * imports.
 */
const PromotedCircles = late(
  () => import('@/features/live/finding/presentation/promoted_circles'),
  () => null,
  { isRare: true, isUnasked: true },
)

/**
 * Shared by avatars and skeletons, so that the row doesn't shift when the one takes the place of
 * the other.
 */
const size = 62
export function StoriesTray() {
  const tray = useOperations(storyTrayProvider)
  // Filled by `PromotedCircles` through `tellHosts`. Until it reports, the list is empty and
  // nobody is held back from the streams or the authors.
  const [promoted, setPromoted] = useState<readonly string[]>([])
  return (
    <StoriesTrayView
      memberId={useWatch(sessionUserIdProvider)}
      me={useWatch(myAccountProvider).value}
      live={useWatch(liveNowProvider).value?.items ?? []}
      promoted={{ hostIds: promoted, circles: <PromotedCircles tellHosts={setPromoted} /> }}
      stories={useWatch(storyTrayProvider)}
      loadMore={() => tray.loadMore()}
      retry={() => tray.retry()}
      retryMore={() => tray.retryMore()}
    />
  )
}

interface StoriesTrayViewProps {
  memberId: string | undefined
  /**
   * Undefined until the account has loaded, which may be before or after the stories.
   */
  me: UserSummary | undefined
  live: readonly LiveStream[]
  /**
   * The ids and the circles belong together: an id without its circle would take that host out of
   * the row altogether.
   */
  promoted?: { hostIds: readonly string[]; circles: ReactNode }
  stories: Loaded<Paged<StoryTrayItem>>
  /**
   * Three different requests: `loadMore` asks for the next page at the end of the row, `retry`
   * repeats a failed first load, and `retryMore` a failed next page.
   */
  loadMore: () => void
  retry: () => void
  retryMore: () => void
}

/** The member's own stories, who is on air, and who else has stories. */
export function StoriesTrayView(props: StoriesTrayViewProps) {
  const { memberId, me, live, promoted, stories, loadMore, retry, retryMore } = props
  const t = useTexts(trayTexts)
  const { nav } = usePage()
  const openProfile = useOpenProfile()
  // Returns a handler, so calling `open(...)` while rendering navigates nowhere until the tap.
  const open = (location: string) => () => void nav.push(location)
  const { value, busy, error } = stories
  // Before the stories load, an empty list stands in for them, so streams already known are shown
  // without waiting.
  const order = trayOrder(memberId, live, value?.items ?? [], promoted?.hostIds)
  // Without a value, the row ends in placeholders while busy and in a retry circle when not. With
  // a value, only a failed next page adds a retry circle, after the stories that did come; an
  // error from a refresh leaves the row as it is.
  return (
    <SidewaysRow className={styles.tray} label={t.tray}>
      <OwnStory item={order.own} me={me} isLoaded={value !== undefined} />
      {promoted?.circles}
      {order.live.map(({ id, host, guests }) => (
        <StoryCircle
          key={id}
          label={host.displayName}
          title={t.live(host.displayName)}
          isVerified={host.isVerified}
          avatar={<LiveRingAvatar user={host} second={guests[0]} size={size - 1} />}
          onClick={open(streamLocation(id))}
          onLabelClick={() => openProfile(host)}
        />
      ))}
      {order.authors.map(({ author, hasUnseen }) => (
        <StoryCircle
          key={author.id}
          label={author.displayName}
          title={t.stories(author.displayName)}
          isVerified={author.isVerified}
          avatar={<UserAvatar user={author} size={size} ring={hasUnseen ? 'new' : 'seen'} />}
          onClick={open(storyLocation(author.id))}
          onLabelClick={() => openProfile(author)}
        />
      ))}
      {!value && busy && <Placeholders />}
      {!value && !busy && <RetryCircle error={error} retry={retry} />}
      {value?.loadMoreError !== undefined && <RetryCircle error={value.loadMoreError} retry={retryMore} />}
      <LoadMore onEnd={loadMore} within={200} shown={value} />
    </SidewaysRow>
  )
}

interface OwnStoryProps {
  item: StoryTrayItem | undefined
  me: UserSummary | undefined
  /**
   * Tells "has no story" from "not known yet"; in both cases `item` is undefined.
   */
  isLoaded: boolean
}

/**
 * The member's own circle, with a small plus button on it. The circle opens the story if there is
 * one and starts a new one if there is none, while the plus button starts a new one in any case.
 */
function OwnStory({ item, me, isLoaded }: OwnStoryProps) {
  const t = useTexts(trayTexts)
  const { nav } = usePage()
  const add = () => void nav.push(newStoryLocation())
  // A story is enough to draw the avatar, since its author stands in until `me` arrives. Without a
  // story both the loaded tray and `me` are needed, or the skeleton stays. The ring is "new"
  // whether or not the story has been seen.
  const avatar = item ? (
    <UserAvatar user={me ?? item.author} size={size} ring="new" />
  ) : isLoaded && me ? (
    <UserAvatar user={me} size={size} />
  ) : (
    <SkeletonBlock width={size} height={size} radius="50%" />
  )
  // Until the tray has loaded, the circle has no action, because it isn't known whether a tap
  // should open a story or add one. The plus button works already. Once it merely repeats the
  // circle, it leaves the tab order as well as the accessibility tree, since focus must not land
  // on something hidden.
  return (
    <div className={styles.own}>
      <StoryCircle
        label={<OneLineLabel text={t.yours} />}
        title={item ? t.yours : t.add}
        avatar={avatar}
        onClick={isLoaded ? (item ? () => void nav.push(storyLocation(item.author.id)) : add) : undefined}
      />
      <button
        type="button"
        className={styles.add}
        data-touch-target
        aria-label={t.add}
        title={t.add}
        // Without a story, the circle does the same.
        aria-hidden={isLoaded && !item}
        tabIndex={isLoaded && !item ? -1 : 0}
        onClick={add}
      >
        <Plus size={16} aria-hidden="true" />
      </button>
    </div>
  )
}

/**
 * Three circles, each with a bar where the name will be. The list never changes, so the index will
 * do as the key.
 */
function Placeholders() {
  return (
    <Skeleton>
      <div className={styles.placeholders}>
        {[0, 1, 2].map(i => (
          <div key={i}>
            <SkeletonBlock width={size} height={size} radius="50%" />
            <SkeletonBlock width={56} height={11} radius={6} />
          </div>
        ))}
      </div>
    </Skeleton>
  )
}

/**
 * Serves the first load and the next pages alike; the caller decides which request `retry`
 * repeats. The reason for the failure is only in the label, as the circle has no room for it.
 */
function RetryCircle({ error, retry }: { error: unknown; retry: () => void }) {
  const t = useTexts(trayTexts)
  const l10n = useLocalizations()
  return (
    <div className={styles.retry}>
      <IconButton
        icon={RotateCw}
        label={`${t.retry}: ${userFacingMessage(l10n, error)}`}
        title={t.retry}
        onClick={retry}
      />
    </div>
  )
}
