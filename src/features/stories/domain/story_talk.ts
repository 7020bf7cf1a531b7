/*
 * Describes the comments and views of a story, and reads both from the service's JSON.
 */
import type { Json } from '@/core/json'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'

export interface StoryComment {
  readonly id: string
  readonly author: UserSummary
  readonly text: string
  /** The service doesn't have it yet. */
  readonly isWaiting?: boolean
}

/**
 * Leaves `isWaiting` unset, so a comment read from the service never counts as waiting. Whoever
 * shows one before it is sent has to set the flag.
 */
export const readStoryComment = (json: Json): StoryComment => ({
  id: json.text('id'),
  author: json.object('author', readUserSummary),
  text: json.text('text'),
})

/** Somebody has seen a story. */
export interface StoryView {
  readonly user: UserSummary
  readonly viewedAt: Date
}

export const readStoryView = (json: Json): StoryView => ({
  user: json.object('user', readUserSummary),
  viewedAt: json.time('viewedAt'),
})
