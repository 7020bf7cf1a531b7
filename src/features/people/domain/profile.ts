import { type Json, present } from '@/core/json'
import { type LiveArrivalEffect, liveArrivalEffects } from './live_arrival_effect'
import { type ProfileBackground, readProfileBackground } from './profile_background'
import { type Relationship, readRelationship } from './relationship'
import { readUserSummary, type UserSummary } from './user_summary'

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
  /** Whether the signed-in member may see the posts, the stories and who follows whom. */
  readonly canSeeContent: boolean
  /** Absent when the profile is the signed-in member's own. */
  readonly relationship?: Relationship
}

/** The signed-in member's own profile. */
export interface MyProfile extends Profile {
  readonly cityId?: number
  /** The username is locked until then. */
  readonly usernameChangeAvailableAt?: Date
  /** The username to which the member can go back, also while the username is locked. */
  readonly previousUsername?: string
  /** Others don't hear that the member has visited their profile. */
  readonly profileIncognito: boolean
  /** Only for members of Tavo+. */
  readonly liveArrivalEffect?: LiveArrivalEffect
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
    // The service keeps the chosen background when Tavo+ has ended.
    background: user.hasTavoPlus ? readProfileBackground(json) : 'standard',
  })
}

export function readMyProfile(json: Json): MyProfile {
  const profile = readProfile(json)
  const { hasTavoPlus } = profile.user
  return present({
    ...profile,
    cityId: json.optional.integer('cityId'),
    usernameChangeAvailableAt: json.optional.time('usernameChangeAvailableAt'),
    previousUsername: json.optional.text('previousUsername'),
    profileIncognito: json.boolean('profileIncognito') && hasTavoPlus,
    liveArrivalEffect: hasTavoPlus ? json.enum('liveArrivalEffect', liveArrivalEffects) : undefined,
  })
}

export const readProfileView = (json: Json): ProfileView =>
  present({
    ...readProfile(json),
    canSeeContent: json.boolean('canSeeContent'),
    relationship: json.optional.object('relationship', readRelationship),
  })
