import { type Json, present } from '@/core/json'
import { type Relationship, readRelationship } from '@/features/people/domain/relationship'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'
import { type ProfileBackground, readProfileBackground } from './profile_background'

export interface ProfileCounts {
  readonly posts: number
  readonly followers: number
  readonly following: number
}

/** What a member shows of themselves. */
export interface Profile {
  readonly user: UserSummary
  readonly isPrivate: boolean
  readonly counts: ProfileCounts
  readonly bio?: string
  readonly city?: string
  readonly background: ProfileBackground
}

/** A profile as the signed-in member finds it. */
export interface ProfileView extends Profile {
  /** Posts, stories and who follows whom. */
  readonly canSeeContent: boolean
  /** Absent when it is the member's own. */
  readonly relationship?: Relationship
}

const readCounts = (json: Json): ProfileCounts => ({
  posts: json.integer('posts'),
  followers: json.integer('followers'),
  following: json.integer('following'),
})

export function readProfile(json: Json): Profile {
  const user = readUserSummary(json)
  return present({
    user,
    isPrivate: json.boolean('isPrivate'),
    counts: json.object('counts', readCounts),
    bio: json.optional.text('bio'),
    city: json.optional.text('city'),
    // A choice outlives the subscription that it was made with.
    background: user.hasTavoPlus ? readProfileBackground(json) : 'standard',
  })
}

export const readProfileView = (json: Json): ProfileView =>
  present({
    ...readProfile(json),
    canSeeContent: json.boolean('canSeeContent'),
    relationship: json.optional.object('relationship', readRelationship),
  })
