import { expect, test } from 'vitest'
import { serverConfigParts } from '@/app/server_config_parts'
import { tavoPlusColors } from '@/core/appearance/tavo_plus_color'
import { permissions } from '@/core/auth/permissions'
import { Json } from '@/core/json'
import { type ApiEnum, apiName } from '@/core/network/api_enum'
import * as account from '@/features/auth/domain/new_account'
import * as calls from '@/features/calls/domain/call_record'
import { chatGifs } from '@/features/chat/domain/chat_gif'
import { messageKinds } from '@/features/chat/domain/chat_message'
import { liveVisibilities } from '@/features/live/domain/live_stream'
import { longestWarning, muteLengths } from '@/features/live/order/domain/restriction'
import { liveReactions, mostTaps } from '@/features/live/reactions/domain/reaction'
import { canvasRanges } from '@/features/live/words/domain/canvas_words'
import { reportReasons } from '@/features/moderation/domain/report_reason'
import { reportTargets } from '@/features/moderation/domain/report_target'
import { sanctionTypes } from '@/features/moderation/domain/sanction'
import { notificationKinds } from '@/features/notifications/domain/notification'
import { notificationSwitches } from '@/features/notifications/domain/notification_settings'
import { liveArrivalEffects } from '@/features/people/domain/live_arrival_effect'
import { profileBackgrounds } from '@/features/people/domain/profile_background'
import { contactChoices } from '@/features/privacy/domain/privacy'
import { caseStatuses } from '@/features/staff/domain/moderation_case'
import { staffRoles } from '@/features/staff/domain/staff_user'
import { isVast } from '@/platform/pictures/vast'
import { AppConfig } from './areas/app_config/app_config'
import { prices } from './areas/backgrounds/backgrounds'
import * as chats from './areas/chats/chats'
import { ranges } from './areas/live/canvas_routes'
import * as order from './areas/live/order_routes'
import * as reactions from './areas/live/reactions'
import { visibilities } from './areas/live/streams'
import { mostPixels } from './areas/media/uploads'
import { statuses } from './areas/moderation/cases'
import { reasons, targetTypes } from './areas/moderation/reports'
import * as sanctions from './areas/moderation/sanctions'
import { types } from './areas/notifications/inbox'
import { switchChecks } from './areas/notifications/settings'
import * as members from './areas/people/members'
import { stillBackgrounds } from './areas/people/own_profile'
import { permissionsOf, roles } from './areas/people/roles'

// Each side declares these for itself, and refuses what it doesn't know. A new enumeration or limit gets its row.

const namesOf = (members: ApiEnum<string>) =>
  Array.isArray(members) ? members.map(apiName) : Object.keys(members)

test.each<[string, ApiEnum<string>, readonly string[]]>([
  ['arrival effects', liveArrivalEffects, members.arrivalEffects],
  ['backgrounds', profileBackgrounds, ['STANDARD', ...stillBackgrounds, ...Object.keys(prices)]],
  ['call kinds', calls.callKinds, chats.callKinds],
  ['call statuses', calls.callStatuses, chats.callStatuses],
  ['case statuses', caseStatuses, statuses],
  ['colours of Tavo+', tavoPlusColors, members.colours],
  ['genders', account.genders, members.genders],
  ['message kinds', messageKinds, chats.kinds],
  ['moving pictures of chats', chatGifs, chats.gifIds],
  ['nationalities', account.nationalities, members.nationalities],
  ['notification kinds', notificationKinds, types],
  ['notification switches', notificationSwitches, Object.keys(switchChecks).map(apiName)],
  ['reactions', liveReactions, [...reactions.reactions, ...reactions.premiumReactions]],
  ['report reasons', reportReasons, reasons],
  ['report targets', reportTargets, targetTypes],
  ['rights of the staff', permissions, permissionsOf.ADMIN],
  ['roles', staffRoles, roles],
  ['sanctions', sanctionTypes, sanctions.sanctionTypes],
  ['who may see a stream', liveVisibilities, visibilities],
  ['who may write and call', contactChoices, members.audiences],
])('app and service know the same %s', (_, ours, theirs) =>
  expect(namesOf(ours).toSorted()).toEqual([...theirs].toSorted()),
)

test.each<[string, unknown, unknown]>([
  ['places of words on a stream', canvasRanges, ranges],
  ['minutes of a mute', muteLengths.filter(each => each !== null), order.muteLengths],
  ['letters of a warning', longestWarning, order.longestWarning],
  ['taps in one message', mostTaps, reactions.mostTaps],
])('app and service agree on the %s', (_, ours, theirs) => expect(ours).toEqual(theirs))

test('the app shows all that the service takes, however large', () => {
  expect(isVast({ width: mostPixels.IMAGE, height: 1 })).toBe(false)
  expect(isVast({ width: mostPixels.VIDEO, height: 1 }, 'film')).toBe(false)
})

test('the service tells every limit that the app asks for, also those that the app could do without', () => {
  const untold: string[] = []
  /** Notes each member that is asked for and missing. */
  const watched = <T extends object>(told: T, path: string): T =>
    new Proxy(told, {
      get(_, key) {
        const value: unknown = Reflect.get(told, key)
        return typeof value === 'object' && value !== null ? watched(value, `${path}.${String(key)}`) : value
      },
      getOwnPropertyDescriptor(_, key) {
        if (!Object.hasOwn(told, key)) untold.push(`${path}.${String(key)}`)
        return Reflect.getOwnPropertyDescriptor(told, key)
      },
    })
  const { told } = new AppConfig()
  for (const { key, read } of serverConfigParts) read(Json.of(watched(Object(told[key]), key)))
  expect(untold).toEqual([])
})
