import { present } from '@/core/json'
import type { MediaWords } from '@/features/media/domain/media_words'

/** What an author says of their pictures, and may change later. */
export interface PostWords {
  readonly caption?: string
  readonly hashtags: readonly string[]
  readonly taggedUserIds: readonly string[]
}

export const wordsOf = ({ caption, hashtags, tags }: MediaWords): PostWords =>
  present({ caption, hashtags, taggedUserIds: tags.map(({ id }) => id) })

/** Hashtags have an order; people do not. Spaces around a caption say nothing. */
export const sameWords = (one: PostWords, other: PostWords) =>
  (one.caption ?? '').trim() === (other.caption ?? '').trim() &&
  one.hashtags.join(' ') === other.hashtags.join(' ') &&
  one.taggedUserIds.length === other.taggedUserIds.length &&
  one.taggedUserIds.every(id => other.taggedUserIds.includes(id))
