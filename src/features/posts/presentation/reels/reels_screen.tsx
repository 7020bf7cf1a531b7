import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { late } from '@/app/widgets/late/late'
import { PullToRefresh } from '@/app/widgets/paged/pull_to_refresh'
import { EmptyHint, ErrorRetry } from '@/app/widgets/states/states'
import { CloseIcon } from '@/core/icons/action_icons'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { provider } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { postEventsProvider } from '../../data/post_events'
import { postRecordsProvider } from '../../data/post_records'
import { profilePostsProvider, recommendedVideosProvider, savedVideosProvider } from '../post_lists'
import { postLoaderProvider } from '../post_provider'
import { Reel } from './reel'
import { ReelPager } from './reel_pager'
import { firstReels, reelsAfter } from './reels'
import styles from './reels_screen.module.css'

const screenTexts = texts({
  en: { none: 'No reels yet', gone: "This post isn't available", close: 'Close' },
  ru: { none: 'Пока нет роликов', gone: 'Публикация недоступна', close: 'Закрыть' },
})

function listOf(query: URLSearchParams) {
  const userId = query.get('userId')
  if (userId !== null) return profilePostsProvider({ userId, kind: 'videos' })
  return query.has('saved') ? savedVideosProvider : recommendedVideosProvider
}

const Promotions = late(
  () => import('@/features/live/presentation/promotions/live_promotion_cards'),
  () => null,
  { isRare: true },
)

const noneOpened = provider('noneOpened', () => undefined)

/** One video after the other over the whole screen: from `postId` on, or those that the service recommends. */
export default function ReelsScreen({ postId }: { postId?: string }) {
  const t = useTexts(screenTexts)
  const { nav, page } = usePage()
  const source = useMemo(() => listOf(page.query), [page])
  const list = useOperations(source)
  const { value, error } = useWatch(source)
  // Read anew: the phone may know it from another time.
  useWatch(postId === undefined ? noneOpened : postLoaderProvider(postId))
  const items = value?.items
  const scroller = useRef<HTMLDivElement>(null)

  const [reels, setReels] = useState(() => firstReels(items ?? [], postId))
  const [followed, setFollowed] = useState(items)
  const [isMoving, setIsMoving] = useState(false)
  if (items && items !== followed && !isMoving) {
    setFollowed(items)
    setReels(reelsAfter(reels, items))
  }
  const { ids, current } = reels

  const posts = useWatch(postRecordsProvider)
  const events = useWatch(postEventsProvider)
  useEffect(() => {
    // Whoever came for what is gone is told so in its place…
    const stopTelling = posts.gone.listen(gone =>
      setReels(now => (now.current === postId && gone.includes(postId!) ? { ...now, guest: postId } : now)),
    )
    // … and whoever took it away goes on to the next.
    const stopLeaving = events.listen(event => {
      const left = event.kind === 'deleted' ? event.post.id : event.kind === 'dismissed' && event.postId
      setReels(now =>
        now.guest === left ? reelsAfter({ ...now, guest: undefined }, list.state.value?.items ?? []) : now,
      )
    })
    return () => {
      stopTelling()
      stopLeaving()
    }
  }, [posts, events, list, postId])

  const place = current === undefined ? 0 : ids.indexOf(current)
  const isNearEnd = place >= ids.length - 2
  useEffect(() => {
    if (isNearEnd && value) void list.loadMore()
  }, [list, isNearEnd, value])

  const refresh = async () => {
    await list.refresh()
    setReels(firstReels(list.state.value?.items ?? []))
  }
  const isChosenByService = source === recommendedVideosProvider
  const [chosen] = useState(
    () => new Map(postId === undefined ? [] : [[postId, page.query.get('video') ?? '']]),
  )

  let content: ReactNode
  if (current !== undefined)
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
  else if (error === undefined)
    content = (
      <div className={styles.middle}>
        <Spinner size={36} stroke={3} />
      </div>
    )

  const failure = value ? value.loadMoreError : error
  return (
    <div className={styles.screen}>
      <PullToRefresh refresh={postId === undefined ? refresh : null} scroller={scroller} snaps>
        {content}
      </PullToRefresh>
      {failure !== undefined && (
        <div className={current === undefined ? styles.middle : styles.stuck}>
          <ErrorRetry error={failure} onRetry={() => (value ? list.retryMore() : list.retry())} />
        </div>
      )}
      {postId === undefined && (
        <div className={styles.promotion}>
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
