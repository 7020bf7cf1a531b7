/*
 * Lets members change their own profile with one PATCH that may carry several fields. The body
 * passes first through a check of its shape, then through the rules that depend on the member and
 * the configured limits, and only then is everything written in a single world.change. The answer
 * is read from the member afterwards, so it must be built after the write. A still and a live
 * background exclude each other, and setting one clears the other.
 */
import type { FastifyInstance } from 'fastify'
import { expect, flag, integer, nullable, object, oneOf, optional, text } from '../../kit/checks'
import { type Language, languageOf } from '../../kit/conventions'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { reservedUsernames } from '../accounts/accounts'
import { prices } from '../backgrounds/backgrounds'
import { findCity } from '../cities/cities'
import { arrivalEffects, colours, type Member } from './members'

export const stillBackgrounds = [
  'STATUS_GOLD',
  'STATUS_BURGUNDY',
  'STATUS_EMERALD',
  'STATUS_SAPPHIRE',
  'STATUS_AMETHYST',
  'STATUS_SILVER',
  'EMERALD_VILLA',
  'BURGUNDY_LOUNGE',
  'MIDNIGHT_CITY',
  'GOLD_ONYX',
  'ALPINE_LAKE',
  'MEDITERRANEAN_MARINA',
  'DESERT_COURTYARD',
  'GRAND_LIBRARY',
  'AUTUMN_GARDEN',
  'WINTER_CHALET',
] as const

const day = 24 * 3600 * 1000

/**
 * Lengths are left open here because their limits come from world.config, and are checked later.
 * The live background takes no null: it is cleared by sending profileBackground, be it null or a
 * name.
 */
const profileChecks = object({
  displayName: optional(text()),
  username: optional(text()),
  bio: optional(nullable(text())),
  cityId: optional(nullable(integer(1))),
  profileBackground: optional(nullable(oneOf(...stillBackgrounds))),
  profileLiveBackground: optional(oneOf(...Object.keys(prices))),
  profileIncognito: optional(flag),
  liveArrivalEffect: optional(oneOf(...arrivalEffects)),
  avatarFrame: optional(oneOf(...colours)),
  commentHighlight: optional(oneOf(...colours)),
})

type ProfileChange = ReturnType<typeof profileChecks>

/** What only members of Tavo+ may choose; going back to the plain background is free. */
const ofTavoPlus = [
  'profileBackground',
  'profileLiveBackground',
  'profileIncognito',
  'liveArrivalEffect',
  'avatarFrame',
  'commentHighlight',
] as const

/** A username that has been given up stays reserved for its member until they choose another. */
function rename({ members, config }: World, member: Member, username: string): Partial<Member> {
  // Must come before the wait and the search for taken names, so that sending the present name
  // again changes nothing and starts no new wait.
  if (username === member.username) return {}
  const { usernameMin, usernameMax, usernamePattern, usernameChangeDays } = config.rules.profile
  const pattern = new RegExp(usernamePattern)
  expect(text({ min: usernameMin, max: usernameMax, pattern }), username, 'username')
  // Whoever goes back to the name before need not wait, and gains no time by it.
  if (username === member.previousUsername) return { username, previousUsername: null }
  const availableAt = member.usernameChangeAvailableAt
  if (availableAt && Date.parse(availableAt) > Date.now())
    throw new Refusal(409, 'username_change_cooldown', { availableAt })
  if (reservedUsernames.has(username)) throw new Refusal(409, 'username_reserved')
  if (members.isTaken(username)) throw new Refusal(409, 'username_taken')
  // Only one earlier name is kept: after anna, anna.b and anna.c it is anna.b. With
  // usernameChangeDays at 30, the next change is open 30 × 86,400,000 ms from now.
  return {
    username,
    previousUsername: member.username,
    usernameChangeAvailableAt: new Date(Date.now() + usernameChangeDays * day).toISOString(),
  }
}

/** All or nothing: whatever is refused leaves the rest as it was. */
function changeProfile(world: World, member: Member, change: ProfileChange) {
  const { displayNameMax, bioMax } = world.config.rules.profile
  const { displayName, username, bio, cityId, profileBackground, profileLiveBackground, ...choices } = change
  if (displayName !== undefined) expect(text({ min: 1, max: displayNameMax }), displayName, 'displayName')
  // Null and an empty text skip the length check but are still written below, since there only
  // undefined means untouched.
  if (bio) expect(text({ max: bioMax }), bio, 'bio')
  if (cityId && !findCity(cityId)) throw new Refusal(404, 'city_not_found')
  if (!member.hasTavoPlus && ofTavoPlus.some(key => change[key] !== undefined && change[key] !== null))
    throw new Refusal(403, 'tavo_plus_required')
  // Null counts as given here, so a null still background together with SATURN is refused as well.
  if (profileLiveBackground !== undefined && profileBackground !== undefined)
    throw new Refusal(400, 'invalid_request', {}, 'One background at a time')
  if (profileLiveBackground !== undefined && !member.ownedBackgrounds.includes(profileLiveBackground))
    throw new Refusal(403, 'live_background_not_owned')
  // rename runs while this object is being built, so its refusal comes before anything is written.
  // A false spreads to nothing, which keeps absent fields out of the change.
  world.change(member, {
    ...choices,
    ...(displayName !== undefined && { displayName }),
    ...(bio !== undefined && { bio }),
    ...(cityId !== undefined && { cityId }),
    ...(profileBackground !== undefined && { profileBackground, profileLiveBackground: null }),
    ...(profileLiveBackground !== undefined && { profileBackground: null, profileLiveBackground }),
    ...(username !== undefined && rename(world, member, username)),
  })
}

/** The changed fields as they are now, and those that depend on them. */
function changed(member: Member, change: ProfileChange, language: Language) {
  const { profileBackground, profileLiveBackground } = member
  // A request with only profileLiveBackground SATURN is answered with profileBackground null too,
  // because the other field changed along with it.
  const keys = Object.keys(change) as (keyof ProfileChange)[]
  return {
    ...Object.fromEntries(keys.map(key => [key, member[key]])),
    ...('cityId' in change && { city: findCity(member.cityId)?.name[language] ?? null }),
    ...(('profileBackground' in change || 'profileLiveBackground' in change) && {
      profileBackground,
      profileLiveBackground,
    }),
  }
}

export function ownProfileRoutes(v1: FastifyInstance, world: World) {
  v1.patch('/users/me', async request => {
    const member = world.members.get(request.memberId)
    const change = expect(profileChecks, request.body)
    changeProfile(world, member, change)
    return changed(member, change, languageOf(request))
  })
}
