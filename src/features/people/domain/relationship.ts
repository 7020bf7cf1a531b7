import type { Json } from '@/core/json'
import { readUserSummary, type UserSummary } from './user_summary'

/** Whether the signed-in member follows another one. 'requested' while a private account has not agreed. */
export type FollowState = 'none' | 'following' | 'requested'

/** How the signed-in member stands to another one. */
export interface Relationship {
  readonly follow: FollowState
  readonly followsYou: boolean
  /** The signed-in member blocked them. */
  readonly blockedByYou: boolean
}

/** A member in a list of followers, or of whom somebody follows. */
export interface Connection {
  readonly user: UserSummary
  readonly relationship: Relationship
}

const followStates = { none: 'none', following: 'following', requested: 'requested' } as const

export const readFollowState = (json: Json, key: string): FollowState => json.enum(key, followStates)

export const readRelationship = (json: Json): Relationship => ({
  follow: readFollowState(json, 'follow'),
  followsYou: json.boolean('followsYou'),
  blockedByYou: json.boolean('blockedByYou'),
})

export const readConnection = (json: Json): Connection => ({
  user: json.object('user', readUserSummary),
  relationship: json.object('relationship', readRelationship),
})
