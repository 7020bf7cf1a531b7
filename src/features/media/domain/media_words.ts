import { type Json, type JsonObject, present } from '@/core/json'
import { readUserSummary, type UserSummary, writeUserSummary } from '@/features/people/domain/user_summary'

/** What an author says of their photos and videos, as it stands in the form. */
export interface MediaWords {
  readonly caption?: string
  readonly hashtags: readonly string[]
  /** The members who can be seen in the pictures. */
  readonly tags: readonly UserSummary[]
}

export const readMediaWords = (json: Json): MediaWords =>
  present({
    caption: json.optional.text('caption'),
    hashtags: json.texts('hashtags'),
    tags: json.wholeList('tags', readUserSummary),
  })

export const writeMediaWords = ({ tags, ...words }: MediaWords): JsonObject => ({
  ...words,
  tags: tags.map(writeUserSummary),
})
