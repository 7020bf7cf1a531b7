import { CircleAlert } from 'lucide-react'
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { late } from '@/app/widgets/late/late'
import { PullToRefresh } from '@/app/widgets/paged/pull_to_refresh'
import { EmptyHint, ErrorRetry, SavingBar } from '@/app/widgets/states/states'
import { CloseIcon } from '@/core/icons/action_icons'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { isClosed } from '@/core/network/api_exception'
import { useOpened } from '@/core/values/use_opened'
import { provider } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage, useWhilePainted } from '@/platform/navigation/use_page'
import { postEventsProvider } from '../../data/post_events'
import { postRecordsProvider } from '../../data/post_records'
import { profilePostsProvider, recommendedVideosProvider, savedVideosProvider } from '../post_lists'
import { postLoaderProvider } from '../post_provider'
import { Reel } from './reel'
import { ReelPager } from './reel_pager'
import { firstReels, reelsAfter } from './reels'
import styles from './reels_screen.module.css'

const screenTexts = texts({
  en: {
    none: 'No reels yet',
    gone: "This post isn't available",
    close: 'Close',
    retry: 'Retry',
    more: 'Loading more',
  },
  ru: {
    none: 'Пока нет роликов',
    gone: 'Публикация недоступна',
    close: 'Закрыть',
    retry: 'Повторить',
    more: 'Загружаем ещё',
  },
})

function listOf(query: URLSearchParams) {
  const userId = query.get('userId')
  if (userId !== null) return profilePostsProvider({ userId, kind: 'videos' })
  return query.has('saved') ? savedVideosProvider : recommendedVideosProvider
}

const Promotions = late(
  () => import('@/features/live/finding/presentation/live_promotion_cards'),
  () => null,
  { isRare: true, isUnasked: true },
)

/** Moves what lies at the top of each reel below the card of a promotion, however large its letters are. */
function makeRoom(promotion: HTMLElement | null) {
  if (!promotion) return
  const screen = promotion.parentElement!
  const observer = new ResizeObserver(() =>
    screen.style.setProperty('--promotion', `${promotion.offsetHeight}px`),
  )
  observer.observe(promotion)
  return () => observer.disconnect()
}

const noneOpened = provider('noneOpened', () => undefined)

/** One video after the other over the whole screen: from `postId` on, or those that the service recommends. */
export default function ReelsScreen({ postId }: { postId?: string }) {
  const t = useTexts(screenTexts)
  const { nav, page } = usePage()
  const source = useMemo(() => listOf(page.query), [page])
  const list = useOperations(source)
  const { value, error, busy } = useWhilePainted(useWatch(source))
  // Reads the post anew that the member came for: the phone's copy may be old.
  useWatch(postId === undefined ? noneOpened : postLoaderProvider(postId))
  const items = value?.items
  const scroller = useRef<HTMLDivElement>(null)

  const isChosenByService = source === recommendedVideosProvider
  const left = useLeft(postId, source === savedVideosProvider)
  const [reels, setReels] = useState(() => firstReels(items ?? [], postId, !isChosenByService))
  const [followed, setFollowed] = useState({ items, left })
  const [isMoving, setIsMoving] = useState(false)
  if (!isMoving && (items !== followed.items || left !== followed.left)) {
    setFollowed({ items, left })
    setReels(reelsAfter(reels, items ?? reels.ids, left))
  }
  const { ids, current } = reels

  useOpened(list)
  const watched = current === undefined ? undefined : items?.indexOf(current)
  useEffect(() => {
    if (watched !== undefined && watched >= 0) list.look({ first: watched, end: watched + 2 })
  }, [list, watched])
  const place = current === undefined ? 0 : ids.indexOf(current)
  const isNearEnd = place >= ids.length - 2
  const isMoreComing = isNearEnd && (value ? value.nextCursor !== undefined : busy)
  useEffect(() => {
    if (isNearEnd && value) void list.loadMore()
  }, [list, isNearEnd, value])

  const refresh = async () => {
    await list.refresh()
    setReels(firstReels(list.state.value?.items ?? []))
  }
  const [chosen] = useState(
    () => new Map(postId === undefined ? [] : [[postId, page.query.get('video') ?? '']]),
  )

  const failure = value ? value.loadMoreError : error
  const retry = () => (value ? list.retryMore() : list.retry())
  let content: ReactNode
  if (isClosed(failure))
    content = (
      <div className={styles.middle}>
        <EmptyHint text={t.gone} />
      </div>
    )
  else if (current !== undefined)
    content = (
      <ReelPager
        ids={ids}
        current={current}
        onMoving={() => setIsMoving(true)}
        onRest={id => {
          setIsMoving(false)
          setReels(now => (now.current === id ? now : { ...now, current: id }))
        }}
        reel={(id, isCurrent) => (
          <Reel
            id={id}
            isCurrent={isCurrent}
            nextId={ids[ids.indexOf(id) + 1]}
            chosen={chosen}
            isChosenByService={isChosenByService}
          />
        )}
      />
    )
  else if (value && value.nextCursor === undefined)
    content = (
      <div className={styles.middle}>
        <EmptyHint text={postId === undefined ? t.none : t.gone} />
      </div>
    )
  else if (failure === undefined)
    content = (
      <div className={styles.middle}>
        <Spinner size={36} stroke={3} />
      </div>
    )

  return (
    <div className={styles.screen}>
      <PullToRefresh refresh={postId === undefined ? refresh : null} scroller={scroller} snaps>
        {content}
      </PullToRefresh>
      {failure !== undefined && !content && (
        <div className={styles.middle}>
          <ErrorRetry error={failure} onRetry={retry} />
        </div>
      )}
      {content && (
        <MoreReels isComing={isMoreComing && current !== undefined} failure={failure} retry={retry} />
      )}
      {postId === undefined && (
        <div ref={makeRoom} className={styles.promotion}>
          <Promotions surface="reels" limit={1} />
        </div>
      )}
      {postId !== undefined && (
        <div className={styles.close}>
          <IconButton icon={CloseIcon} label={t.close} onClick={() => nav.dismiss(page)} />
        </div>
      )}
    </div>
  )
}

/** The reels that the member has sent away, or that are gone. The one that they came for stays, and says so. */
function useLeft(cameFor: string | undefined, isSaved: boolean): ReadonlySet<string> {
  const posts = useWatch(postRecordsProvider)
  const events = useWatch(postEventsProvider)
  const [left, setLeft] = useState<ReadonlySet<string>>(new Set())
  useEffect(() => {
    const leave = (...ids: string[]) => ids.length > 0 && setLeft(now => new Set([...now, ...ids]))
    const stopListening = [
      posts.gone.listen(gone => leave(...gone.filter(id => id !== cameFor))),
      events.listen(event => {
        if (event.kind === 'deleted') leave(event.post.id)
        if (event.kind === 'dismissed') leave(event.postId)
        if (event.kind === 'saved' && isSaved) {
          if (event.saved) setLeft(now => new Set([...now].filter(id => id !== event.postId)))
          else leave(event.postId)
        }
      }),
    ]
    return () => {
      for (const stop of stopListening) stop()
    }
  }, [posts, events, cameFor, isSaved])
  return left
}

interface MoreReelsProps {
  isComing: boolean
  failure: unknown
  retry: () => Promise<void>
}

/** Tells that more reels are being loaded, or could not be. */
function MoreReels({ isComing, failure, retry }: MoreReelsProps) {
  const t = useTexts(screenTexts)
  const [isTrying, setIsTrying] = useState(false)
  const run = async () => {
    setIsTrying(true)
    await retry()
    setIsTrying(false)
  }
  if (failure !== undefined)
    return (
      <div className={styles.retry}>
        <Button kind="text" compact icon={<CircleAlert aria-hidden="true" />} busy={isTrying} onClick={run}>
          {t.retry}
        </Button>
      </div>
    )
  if (!isComing) return null
  return (
    <div className={styles.coming}>
      <SavingBar label={t.more} />
    </div>
  )
}
