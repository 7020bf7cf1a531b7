import type { TavoPlusColor } from '@/core/appearance/tavo_plus_color'
import { type JsonObject, present } from '@/core/json'
import { apiName } from '@/core/network/api_enum'
import type { LiveArrivalEffect } from '@/features/people/domain/live_arrival_effect'
import type { MyProfile } from '@/features/people/domain/profile'
import { type ProfileBackground, writeProfileBackground } from '@/features/people/domain/profile_background'

/** What a member may change about themselves. Null takes away. */
export interface ProfileChange {
  readonly displayName?: string
  readonly username?: string
  readonly bio?: string | null
  readonly cityId?: number | null
  readonly background?: ProfileBackground
  readonly profileIncognito?: boolean
  readonly liveArrivalEffect?: LiveArrivalEffect
  readonly avatarFrame?: TavoPlusColor
  readonly commentHighlight?: TavoPlusColor
}

/** The profile as it is now, written like a change. */
function currentValues({ user, ...profile }: MyProfile): ProfileChange {
  const { bio = null, city, cityId } = profile
  // An older city has a name alone, and can be taken away as well.
  const hasNoCity = city === undefined && cityId === undefined
  return { ...user, ...profile, bio, ...(hasNoCity && { cityId: null }) }
}

/** The profile with what the member has changed of their appearance, before the service has answered. */
export function withAppearance<P extends MyProfile>(profile: P, appearance: ProfileChange): P {
  const { avatarFrame, commentHighlight, ...own } = appearance
  return { ...profile, ...own, user: { ...profile.user, ...present({ avatarFrame, commentHighlight }) } }
}

/** The wanted changes without those that the profile has already. */
export function newsIn(wanted: ProfileChange, profile: MyProfile): ProfileChange {
  const now = currentValues(profile)
  const isNew = (key: string) => wanted[key as keyof ProfileChange] !== now[key as keyof ProfileChange]
  return Object.fromEntries(Object.entries(wanted).filter(([key]) => isNew(key)))
}

/** Sends only what was changed: the rest may have changed on another phone. */
export function writeProfileChange(change: ProfileChange): JsonObject {
  const { background, liveArrivalEffect, avatarFrame, commentHighlight, ...plain } = change
  const names = { liveArrivalEffect, avatarFrame, commentHighlight }
  const chosen = Object.entries(names).flatMap(([key, name]) => (name ? [[key, apiName(name)]] : []))
  return { ...plain, ...Object.fromEntries(chosen), ...(background && writeProfileBackground(background)) }
}
