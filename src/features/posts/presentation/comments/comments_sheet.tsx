/*
 * Shows a post's caption, its comments and the box to write in, or the state of loading while the
 * post is not there. The post is looked up first; once it is there, the conversation reads one
 * flat list of rows in which comments, replies and buttons for more replies are mixed. Scrolling
 * and loading go to the list of top comments, so places in the rows are translated on the way.
 * Words and the person answered live in a provider that the field writes to, not in the
 * components.
 */
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { Button, Spinner } from '@/app/widgets/button/button'
import { CommentBox } from '@/app/widgets/fields/comment_box'
import { LongText } from '@/app/widgets/layout/long_text'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint, ErrorRetry } from '@/app/widgets/states/states'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWords } from '@/core/outbox/use_words'
import type { RowsInView } from '@/core/paging/loaded_pages'
import { useOpened } from '@/core/values/use_opened'
import { UserName } from '@/features/people/presentation/user_name'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { Comment } from '../../domain/comment'
import type { Post } from '../../domain/post'
import { postLimitsProvider } from '../../domain/post_limits'
import { postLoaderProvider, postProvider } from '../post_provider'
import {
  type CommentRow,
  commentRowsProvider,
  commentThreadsProvider,
  keyOfRow,
  type MoreReplies,
  repliesProvider,
  topCommentsProvider,
} from './comment_lists'
import { commentWordsProvider } from './comment_parcels'
import { CommentTile } from './comment_tile'
import styles from './comments_sheet.module.css'
import { commentFieldProvider } from './new_comments'

const sheetTexts = texts({
  en: {
    gone: "This post isn't available",
    none: 'No comments yet — be the first to comment',
    // The number comes in already formatted, hence a string.
    replies: (n: string) => `View replies (${n})`,
    moreReplies: 'View more replies',
  },
  ru: {
    gone: 'Публикация недоступна',
    none: 'Комментариев пока нет\u00a0— напишите первым',
    replies: n => `Показать ответы (${n})`,
    moreReplies: 'Ещё ответы',
  },
})

/** What people say about a post, and where to join in. */
export default function CommentsSheet({ id: postId }: { id: string }) {
  const t = useTexts(sheetTexts)
  const { nav, page } = usePage()
  const loader = useOperations(postLoaderProvider(postId))
  useOpened(loader)
  const { error, busy } = useWatch(postLoaderProvider(postId))
  const post = useWatch(postProvider(postId))
  // Tells a post that has gone from one that has not come yet: both are undefined, but just the
  // first may close the sheet. A ref suffices, since nothing drawn depends on it.
  const wasThere = useRef(false)
  useEffect(() => {
    if (post) wasThere.current = true
    // The post was deleted while its comments were open.
    else if (wasThere.current) nav.dismiss(page)
  }, [post, nav, page])

  // The post is asked for before the error, so a failed refresh does not take away a conversation
  // that can be shown.
  if (post) return <Conversation post={post} />
  // No post, no error and nothing under way means that the post is not available.
  if (error === undefined) return busy ? <Waiting /> : <EmptyHint text={t.gone} />
  return <ErrorRetry error={error} notFoundText={t.gone} onRetry={() => loader.refreshQuietly()} />
}

const Waiting = () => (
  <div className={styles.waiting}>
    <Spinner size={36} stroke={3} />
  </div>
)

function Conversation({ post }: { post: Post }) {
  const t = useTexts(sheetTexts)
  const postId = post.id
  const { commentMax } = useWatch(postLimitsProvider)
  const box = useRef<HTMLTextAreaElement>(null)
  const field = useWatch(commentFieldProvider(postId))
  const [{ text, answers }] = useWords(commentWordsProvider(postId))

  // Keeps its identity while the field is the same, and so does the row function built on it.
  const reply = useCallback(
    (comment: Comment) => {
      field.answer(comment)
      box.current!.focus()
    },
    [field],
  )

  const rows = useWatch(commentRowsProvider(postId))
  const list = useOperations(topCommentsProvider(postId))
  const shown = rows.value?.items
  // PagedView counts rows, the list counts top comments. This stands between the two and is made
  // anew when the rows change, because look counts in them.
  const controller = useMemo(() => {
    const { loadMore, retryMore, refresh } = list
    // With the rows a, b, (r1), +1, c and a view from 2 to 5, three rows up to and including the
    // first hold two top comments, so first is 2 - 1 = 1, which is b, and end is 3. A comment
    // whose replies are at the upper edge thus counts as in view. With a waiting comment alone at
    // the top the result would be -1, so it is held at 0.
    const look = ({ first, end }: RowsInView) => {
      const before = (place: number) => shown!.slice(0, place).filter(isTop).length
      list.look({ first: Math.max(0, before(first + 1) - 1), end: before(end) })
    }
    return {
      keyOf: keyOfRow,
      look,
      // Wrapped so that whatever arguments the view may pass do not reach the list.
      loadMore: () => loadMore(),
      retryMore: () => retryMore(),
      refresh: () => refresh(),
      readSince: (moment: number) => list.readSince(moment),
    }
  }, [list, shown])
  const row = useCallback(
    (each: CommentRow) =>
      'moreOf' in each ? <MoreRepliesButton {...each} /> : <CommentTile comment={each} onReply={reply} />,
    [reply],
  )
  return (
    <>
      <PagedView
        state={rows}
        controller={controller}
        row={row}
        header={<Description post={post} />}
        isOneStop
        loading={<Waiting />}
        empty={<EmptyHint text={t.none} />}
      />
      <CommentBox
        ref={box}
        value={text}
        onChanged={field.write}
        maxLength={commentMax}
        replyTo={answers?.name}
        onCancelReply={field.stopAnswering}
        onSend={text.trim() === '' ? null : field.send}
      />
    </>
  )
}

/**
 * Waiting comments are left out along with replies and buttons; counting them would shift the
 * places that look hands on.
 */
const isTop = (row: CommentRow) => !('moreOf' in row) && row.parentId === undefined && !row.isWaiting

/** The post's caption, above its comments. */
function Description({ post: { author, caption, createdAt } }: { post: Post }) {
  const l10n = useLocalizations()
  return (
    <div className={styles.post} data-stop>
      <UserAvatar user={author} size={36} />
      <div>
        <UserName user={author} text={author.username} />
        {caption && <LongText words={caption} />}
        <time dateTime={createdAt.toISOString()}>{l10n.formatRecentTime(createdAt)}</time>
      </div>
    </div>
  )
}

/**
 * The first press opens the thread. After that the same place holds the button that loads further
 * replies, so a thread's replies are watched from here just once it is open.
 */
function MoreRepliesButton({ moreOf: { id, postId }, remaining, isOpen }: MoreReplies) {
  const threads = useOperations(commentThreadsProvider(postId))
  const t = useTexts(sheetTexts)
  const l10n = useLocalizations()
  return (
    <div className={styles.more}>
      {isOpen ? (
        <NextReplies id={id} />
      ) : (
        <Button kind="text" compact data-stop onClick={() => threads.open(id)}>
          {t.replies(l10n.formatCount(remaining))}
        </Button>
      )}
    </div>
  )
}

function NextReplies({ id }: { id: string }) {
  const t = useTexts(sheetTexts)
  const replies = useOperations(repliesProvider(id))
  const { value, error, busy } = useWatch(repliesProvider(id))
  const [isLoading, setIsLoading] = useState(false)
  // With replies already there, the error that matters is that of loading more; without them, that
  // of the first load. The retry below makes the same distinction.
  const failure = value ? value.loadMoreError : error
  const loadMore = async () => {
    // Kept beside the provider's busy, so the button stays busy until this very load has ended.
    setIsLoading(true)
    await replies.loadMore()
    setIsLoading(false)
  }
  if (failure !== undefined)
    return <ErrorRetry error={failure} onRetry={() => (value ? replies.retryMore() : replies.retry())} />
  return (
    <Button kind="text" compact data-stop busy={busy || isLoading} onClick={loadMore}>
      {t.moreReplies}
    </Button>
  )
}
