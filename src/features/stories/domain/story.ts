import type { Json } from '@/core/json'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'

/** An author with stories that have not run out. */
export interface StoryTrayItem {
  readonly author: UserSummary
  readonly storiesCount: number
  readonly hasUnseen: boolean
  readonly lastStoryAt: Date
}

export const readStoryTrayItem = (json: Json): StoryTrayItem => ({
  author: json.object('author', readUserSummary),
  storiesCount: json.integer('storiesCount'),
  hasUnseen: json.boolean('hasUnseen'),
  lastStoryAt: json.time('lastStoryAt'),
})

/** All stories of an author, from the first that is new to the member. */
export const storyLocation = (authorId: string) => `/stories/${encodeURIComponent(authorId)}`
