/*
 * Shows a shared post as a card whose picture and spoken label depend on the kind of its first
 * medium. SharedPost turns an id into a post by way of PostContent, and SharedPostView draws it or
 * says that it is unavailable.
 */
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Post } from '@/features/posts/domain/post'
import { postLocation } from '@/features/posts/posts_locations'
import { PostContent } from '@/features/posts/presentation/post_content'
import { coverTexts, PostCover } from '@/features/posts/presentation/post_cover'
import { Gone, SharedCard, SharedCardSkeleton } from './shared_card'

const postTexts = texts({ en: { gone: 'Post unavailable' }, ru: { gone: 'Публикация недоступна' } })

/** A post inside of a message, as it is now. `id`: absent when there is none any more, or none for this member. */
export function SharedPost({ id }: { id: string | undefined }) {
  // Used at once when there is no id, and handed to PostContent for an id that leads to no post.
  const gone = <SharedPostView post={undefined} />
  if (id === undefined) return gone
  return (
    <PostContent id={id} loading={<SharedCardSkeleton />} gone={gone}>
      {post => <SharedPostView post={post} />}
    </PostContent>
  )
}

export function SharedPostView({ post }: { post: Post | undefined }) {
  const l10n = useLocalizations()
  // A post with an empty media list has no cover and is treated like one that is gone.
  const cover = post?.media[0]
  if (!cover) return <Gone>{l10n.of(postTexts).gone}</Gone>
  const { id, author, caption } = post
  // The label is picked by the kind of the cover and then filled with the author's name.
  return (
    <SharedCard
      label={l10n.of(coverTexts)[cover.kind](author.displayName)}
      author={author}
      text={caption}
      location={postLocation(id)}
    >
      <PostCover post={post} shown={cover} />
    </SharedCard>
  )
}
