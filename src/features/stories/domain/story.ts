import { type Json, present } from '@/core/json'
import { readVisualMedia, type VisualMedia } from '@/features/media/domain/visual_media'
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

/** What only the author is told of a story. */
interface OwnStory {
  readonly viewsCount: number
}

export interface Story {
  readonly id: string
  readonly author: UserSummary
  readonly media: VisualMedia
  readonly seen: boolean
  readonly createdAt: Date
  /** From then on, the story is seen in highlights only. */
  readonly expiresAt: Date
  readonly caption?: string
  readonly tags: readonly UserSummary[]
  /** Absent when the story is somebody else's. */
  readonly own?: OwnStory
}

export const readStory = (json: Json): Story =>
  present({
    id: json.text('id'),
    author: json.object('author', readUserSummary),
    media: json.object('media', readVisualMedia),
    seen: json.boolean('seen'),
    createdAt: json.time('createdAt'),
    expiresAt: json.time('expiresAt'),
    caption: json.optional.text('caption'),
    tags: json.list('tags', readUserSummary),
    own: json.boolean('isOwn') ? readOwn(json) : undefined,
  })

const readOwn = (json: Json): OwnStory => ({ viewsCount: json.integer('viewsCount') })
