/*
 * Resolves a post by its id and draws it as a card: author and time, pictures, action buttons,
 * then the words. PostCard goes through PostContent, which calls back with a post once there is
 * one, and hands that post to PostCardView with a ready toggleLike. The view keeps no copy of the
 * like or the counts but reads them from the post at each render, so a change shows as soon as a
 * new post comes down. Likes run through runUserAction; comments, likers, sharing and hashtags
 * push a location.
 */
import { Heart, MessageCircle, Send } from 'lucide-react'
import { useRef } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { LongText } from '@/app/widgets/layout/long_text'
import { useUserActions } from '@/core/errors/react'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { plural, texts } from '@/core/l10n/texts'
import { UserName, UserNameSpan } from '@/features/people/presentation/user_name'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { Post } from '../domain/post'
import {
  hashtagLocation,
  postCommentsLocation,
  postLikesLocation,
  sharePostLocation,
} from '../posts_locations'
import { postActionsProvider } from './post_actions'
import styles from './post_card.module.css'
import { PostContent } from './post_content'
import { PostMedia } from './post_media'
import { PostMenu } from './post_menu'
import { PostSkeleton } from './post_skeleton'
import { PostTags } from './post_tags'
import { PostViews } from './post_views'
import { useSeen } from './use_seen'

const cardTexts = texts({
  en: {
    post: (author: string) => `Post by ${author}`,
    like: 'Like',
    unlike: 'Unlike',
    // Takes text, not a number: the view formats the count first, with formatCount for this label
    // and formatCompactCount for what the button shows.
    likes: (n: string) => `Likes: ${n}`,
    comments: 'Comments',
    share: 'Send as a message',
    // Takes the raw number because plural chooses the form by it: 1 gives "View 1 comment", 5
    // gives "View all 5 comments". Zero doesn't come here, as the button is drawn only above it.
    allComments: (n: number) => plural(n, { one: `View ${n} comment`, other: `View all ${n} comments` }),
  },
  ru: {
    post: author => `Публикация: ${author}`,
    like: 'Нравится',
    unlike: 'Убрать лайк',
    likes: n => `Отметок «Нравится»: ${n}`,
    comments: 'Комментарии',
    share: 'Отправить в личные сообщения',
    // The number stands in brackets after the noun, so one phrase fits 1, 3 and 5 alike and no
    // plural form is chosen.
    allComments: n => `Все комментарии (${n})`,
  },
})

interface PostCardProps {
  id: string
  /** Only for a post that the service has chosen. */
  onNotInterested?: () => unknown
  /** The post stands alone on its page, which shows the comments itself. */
  isAlone?: boolean
}

/** One post, as feeds show it. */
export function PostCard({ id, ...props }: PostCardProps) {
  const actions = useWatch(postActionsProvider)
  // The id is bound here, so the view can toggle the like without knowing the actions. No `gone`
  // is passed: a post that turns out to be missing leaves PostContent's place empty.
  return (
    <PostContent id={id} loading={<PostSkeleton />}>
      {post => <PostCardView post={post} toggleLike={() => actions.toggleLike(id)} {...props} />}
    </PostContent>
  )
}

/**
 * The id is left out because the post brings its own, and two could disagree.
 */
interface PostCardViewProps extends Omit<PostCardProps, 'id'> {
  post: Post
  /**
   * Flips the like instead of setting it, so whoever only wants to add one must look at `liked`
   * first.
   */
  toggleLike: () => Promise<void>
}

/** The card has its final height before its pictures have loaded. */
export function PostCardView({ post, toggleLike, onNotInterested, isAlone }: PostCardViewProps) {
  const t = useTexts(cardTexts)
  const l10n = useLocalizations()
  const { nav } = usePage()
  const { runUserAction } = useUserActions()
  // Still null during the first render, so useSeen gets the ref itself and not the element.
  const card = useRef<HTMLElement>(null)
  const { id, author, caption, hashtags, tags, liked, likesCount, commentsCount, sharesCount, viewsCount } =
    post
  useSeen(card, id)
  // Falls back to the display name only when the username is null or undefined. The same name goes
  // into LongText's `words`, which must match what is drawn inside it.
  const name = author.username ?? author.displayName
  // Hands over the function, not a started promise, so the call happens inside runUserAction. The
  // heart calls this in both states; the double tap only while `liked` is false, so double tapping
  // a liked post does nothing.
  const like = () => void runUserAction(toggleLike)
  const openComments = () => void nav.push(postCommentsLocation(id))
  // Zero becomes an empty string, which leaves the comment and share buttons with their icon
  // alone. The likers button has no icon, so it isn't drawn at all at zero.
  const count = (n: number) => (n > 0 ? l10n.formatCompactCount(n) : '')
  // The heart keeps one aria-label and tells its state by aria-pressed; if the label changed too,
  // the state would be told twice. LongText has the caption as its key, so an edited caption
  // mounts it anew instead of keeping state that belonged to the old text.
  return (
    <article ref={card} className={styles.card} aria-label={t.post(author.displayName)}>
      <header className={styles.header}>
        <UserAvatar user={author} size={36} />
        <div className={styles.author}>
          <UserName user={author} text={name} />
          <time dateTime={post.createdAt.toISOString()}>{l10n.formatRecentTime(post.createdAt)}</time>
        </div>
        <div className={styles.menu}>
          <PostMenu post={post} onNotInterested={onNotInterested} />
        </div>
      </header>
      <PostMedia post={post} onDoubleTap={() => liked || like()}>
        {tags.length > 0 && <PostTags users={tags} />}
      </PostMedia>
      <div className={styles.actions}>
        <button
          type="button"
          className={styles.like}
          aria-pressed={liked}
          title={liked ? t.unlike : t.like}
          aria-label={t.like}
          onClick={like}
        >
          <Heart aria-hidden="true" />
        </button>
        {likesCount > 0 && (
          <button
            type="button"
            className={styles.likers}
            aria-label={t.likes(l10n.formatCount(likesCount))}
            onClick={() => void nav.push(postLikesLocation(id))}
          >
            {count(likesCount)}
          </button>
        )}
        <button type="button" title={t.comments} onClick={openComments}>
          <MessageCircle role="img" aria-label={t.comments} />
          {count(commentsCount)}
        </button>
        <button type="button" title={t.share} onClick={() => void nav.push(sharePostLocation(id))}>
          <Send role="img" aria-label={t.share} />
          {count(sharesCount)}
        </button>
      </div>
      <div className={styles.words}>
        <PostViews count={viewsCount} className={styles.views} />
        {caption && (
          <LongText key={caption} words={`${name} ${caption}`}>
            <b>
              <UserNameSpan user={author} text={name} isLink />
            </b>{' '}
            <span>{caption}</span>
          </LongText>
        )}
        {hashtags.length > 0 && (
          <p className={styles.hashtags}>
            {hashtags.map(tag => (
              <button
                key={tag}
                type="button"
                data-touch-target
                onClick={() => void nav.push(hashtagLocation(tag))}
              >
                #{tag}
              </button>
            ))}
          </p>
        )}
        {!isAlone && commentsCount > 0 && (
          <button type="button" className={styles.allComments} data-touch-target onClick={openComments}>
            {t.allComments(commentsCount)}
          </button>
        )}
      </div>
    </article>
  )
}
