import { Heart, MessageCircle, Send } from 'lucide-react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { plural, texts } from '@/core/l10n/texts'
import { UserName, UserNameSpan } from '@/features/people/presentation/user_name'
import { usePage } from '@/platform/navigation/use_page'
import type { Post } from '../domain/post'
import { hashtagLocation, postCommentsLocation, sharePostLocation } from '../posts_locations'
import { PostCaption } from './post_caption'
import styles from './post_card.module.css'
import { PostMedia } from './post_media'

const cardTexts = texts({
  en: {
    likes: (n: string) => `Likes: ${n}`,
    comments: 'Comments',
    share: 'Send as a message',
    allComments: (n: number) => plural(n, { one: `View ${n} comment`, other: `View all ${n} comments` }),
    views: (n: string) => `${n} views`,
  },
  ru: {
    likes: n => `Отметок «Нравится»: ${n}`,
    comments: 'Комментарии',
    share: 'Отправить в личные сообщения',
    allComments: n => `Все комментарии (${n})`,
    views: n => `${n} просмотров`,
  },
})

/** One post, as feeds show it. Its height is known before its pictures are there. */
export function PostCard({ post }: { post: Post }) {
  const t = useTexts(cardTexts)
  const counted = useTexts(countedTexts)
  const l10n = useLocalizations()
  const { nav } = usePage()
  const { id, author, caption, hashtags, liked, likesCount, commentsCount, sharesCount, viewsCount } = post
  const name = author.username ?? author.displayName
  const openComments = () => void nav.push(postCommentsLocation(id))
  const count = (n: number) => (n > 0 ? l10n.formatCompactCount(n) : '')
  return (
    <article className={styles.card}>
      <header className={styles.header}>
        <UserAvatar
          name={author.displayName}
          avatarUrl={author.avatarUrl}
          avatarFrame={author.avatarFrame}
          size={36}
        />
        <div className={styles.author}>
          <UserName user={author} text={name} />
          <time dateTime={post.createdAt.toISOString()}>{l10n.formatDateTime(post.createdAt)}</time>
        </div>
      </header>
      <PostMedia post={post} />
      <div className={styles.actions}>
        <span className={styles.likes} data-liked={liked || undefined}>
          <Heart role="img" aria-label={t.likes(l10n.formatCount(likesCount))} />
          <span aria-hidden="true">{count(likesCount)}</span>
        </span>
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
        <p className={styles.views}>
          {viewsCount < 1000 ? counted.views(viewsCount) : t.views(l10n.formatCompactCount(viewsCount))}
        </p>
        {caption && (
          <PostCaption key={caption} length={name.length + caption.length}>
            <b>
              <UserNameSpan user={author} text={name} isLink />
            </b>{' '}
            {caption}
          </PostCaption>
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
        {commentsCount > 0 && (
          <button type="button" className={styles.allComments} data-touch-target onClick={openComments}>
            {t.allComments(commentsCount)}
          </button>
        )}
      </div>
    </article>
  )
}
