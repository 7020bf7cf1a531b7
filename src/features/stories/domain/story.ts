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
