/*
 * Describes how changes of the Tavo+ appearance are stored as parcels and sent with PATCH to the
 * member's own record. A change holds only some of the settings, and lineOf builds its line from
 * their names: { avatarFrame } goes to "appearance avatarFrame", so it doesn't wait behind a
 * change of commentHighlight. The wanted and leaving providers are both derived from this one
 * definition.
 */
import { tavoPlusColors } from '@/core/appearance/tavo_plus_color'
import { sessionUserIdProvider } from '@/core/auth/session'
import { type Json, present } from '@/core/json'
import { path } from '@/core/network/api_path'
import { leavingProvider, ownRecordParcels, wantedProvider } from '@/core/outbox/own_record_parcels'
import { profileChangesProvider } from '@/features/people/data/profile_changes'
import { liveArrivalEffects } from '@/features/people/domain/live_arrival_effect'
import { readProfileBackground } from '@/features/people/domain/profile_background'
import { type ProfileChange, writeProfileChange } from '../../domain/profile_change'
import { tavoPlusLocation } from '../../profile_locations'

const read = (json: Json): ProfileChange => {
  const { optional, keys } = json
  // The background is read from the whole object and not from one key, so it is read only if some
  // key ends in "background", in upper or lower case. A change of the frame alone leaves it
  // undefined.
  const hasBackground = keys.some(key => /background$/i.test(key))
  return present({
    profileIncognito: optional.boolean('profileIncognito'),
    liveArrivalEffect: optional.enum('liveArrivalEffect', liveArrivalEffects),
    avatarFrame: optional.enum('avatarFrame', tavoPlusColors),
    commentHighlight: optional.enum('commentHighlight', tavoPlusColors),
    background: hasBackground ? readProfileBackground(json) : undefined,
  })
}

/** How a member of Tavo+ appears to others. */
export const appearanceParcels = ownRecordParcels<ProfileChange>({
  name: 'appearance',
  request: ['PATCH', path`/users/me`],
  location: tavoPlusLocation(),
  read,
  write: writeProfileChange,
  // One line for each setting: a later choice waits for the earlier one of the same setting.
  lineOf: change => `appearance ${Object.keys(change).join(' ')}`,
  // The id is read at this moment, and nobody is told if no member is signed in by then.
  settled(ref) {
    const userId = ref.read(sessionUserIdProvider)
    if (userId !== undefined) ref.read(profileChangesProvider).tell(userId)
  },
})

export const wantedAppearanceProvider = wantedProvider(appearanceParcels)

export const leavingAppearanceProvider = leavingProvider(appearanceParcels)
