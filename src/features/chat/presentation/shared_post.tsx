/*
 * Shows a post as a card inside of a message. SharedPost resolves the id through PostContent, with
 * a skeleton while it loads, and SharedPostView draws the result or a short note that the post is
 * unavailable. The view takes a plain post, so it can be drawn without any loading.
 */
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { MediaImage } from '@/features/media/presentation/media_image'
import type { Post } from '@/features/posts/domain/post'
import { postLocation } from '@/features/posts/posts_locations'
import { PostContent } from '@/features/posts/presentation/post_content'
import { Gone, SharedCard, SharedCardSkeleton } from './shared_card'

const postTexts = texts({
  en: { post: (author: string) => `Post by ${author}`, gone: 'Post unavailable' },
  ru: { post: author => `Публикация: ${author}`, gone: 'Публикация недоступна' },
})

/** A post inside of a message, as it is now. `id`: absent when there is none any more, or none for this member. */
export function SharedPost({ id }: { id: string | undefined }) {
  // One element serves both cases: no id at all, and an id for which PostContent finds no post.
  const gone = <SharedPostView post={undefined} />
  if (id === undefined) return gone
  return (
    <PostContent id={id} loading={<SharedCardSkeleton />} gone={gone}>
      {post => <SharedPostView post={post} />}
    </PostContent>
  )
}

export function SharedPostView({ post }: { post: Post | undefined }) {
  const t = useTexts(postTexts)
  // The first medium is the cover. A post without media therefore ends up as unavailable too, just
  // like an undefined post.
  const cover = post?.media[0]
  if (!cover) return <Gone>{t.gone}</Gone>
  const { id, author, caption } = post
  return (
    <SharedCard label={t.post(author.displayName)} author={author} text={caption} location={postLocation(id)}>
      <MediaImage media={cover} alt="" isSmall={cover.thumbnailUrl !== undefined} />
    </SharedCard>
  )
}
