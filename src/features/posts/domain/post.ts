import { type Json, type JsonObject, present } from '@/core/json'
import { readVisualMedia, type VisualMedia, writeVisualMedia } from '@/features/media/domain/visual_media'
import { readUserSummary, type UserSummary, writeUserSummary } from '@/features/people/domain/user_summary'

export interface Post {
  /** Of one author's posts, the later one has the greater id. */
  readonly id: string
  readonly author: UserSummary
  readonly media: readonly VisualMedia[]
  readonly caption?: string
  readonly location?: string
  /** The members in the pictures. */
  readonly tags: readonly UserSummary[]
  readonly hashtags: readonly string[]
  readonly likesCount: number
  readonly commentsCount: number
  readonly sharesCount: number
  readonly savesCount: number
  /** By the signed-in member. */
  readonly liked: boolean
  readonly createdAt: Date
  readonly isOwn: boolean
  readonly viewsCount: number
}

export function readPost(json: Json): Post {
  return present({
    id: json.text('id'),
    author: json.object('author', readUserSummary),
    media: json.wholeList('media', readVisualMedia),
    caption: json.optional.text('caption'),
    location: json.optional.text('location'),
    // A list with gaps is refused: an edit sends all tags back, and would remove those that are missing.
    tags: json.wholeList('tags', readUserSummary),
    hashtags: json.texts('hashtags'),
    likesCount: json.integer('likesCount'),
    commentsCount: json.integer('commentsCount'),
    sharesCount: json.integer('sharesCount'),
    savesCount: json.integer('savesCount'),
    liked: json.boolean('liked'),
    createdAt: json.time('createdAt'),
    isOwn: json.boolean('isOwn'),
    viewsCount: json.integer('viewsCount'),
  })
}

/** The form that `readPost` reads, for what is kept on the phone. */
export const writePost = (post: Post): JsonObject => ({
  ...post,
  author: writeUserSummary(post.author),
  media: post.media.map(writeVisualMedia),
  tags: post.tags.map(writeUserSummary),
  createdAt: post.createdAt.toISOString(),
})

/** The post as it is when the signed-in member likes it, or does not. */
export const withLiked =
  (liked: boolean) =>
  (post: Post): Post =>
    post.liked === liked ? post : { ...post, liked, likesCount: post.likesCount + (liked ? 1 : -1) }

export const videosOf = ({ media }: Post) => media.filter(each => each.kind === 'video')

export const hasVideo = (post: Post) => videosOf(post).length > 0
