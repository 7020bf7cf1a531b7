/*
 * Keeps the member's privacy settings and sends changes to them through the outbox. The settings
 * come from the member's own record, and the wanted changes are laid over them for display. A new
 * change is first checked against what is leaving and what shows, and then takes the place of
 * waiting ones that it repeals.
 */
import { partOfMe } from '@/core/auth/me'
import { type Json, type JsonObject, present } from '@/core/json'
import { apiName } from '@/core/network/api_enum'
import { path } from '@/core/network/api_path'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import { leavingProvider, ownRecordParcels, repeals, wantedProvider } from '@/core/outbox/own_record_parcels'
import { relationNewsProvider } from '@/features/people/data/relations'
import { settingsLocation } from '@/features/settings/settings_locations'
import { type Loaded, provider } from '@/platform/container/container'
import { contactChoices, type MyPrivacy, readMyPrivacy } from '../domain/privacy'

export const myPrivacyProvider = partOfMe('myPrivacy', readMyPrivacy)

/**
 * A parcel carries only the settings that it changes, so none is required here.
 */
const read = ({ optional }: Json): Partial<MyPrivacy> =>
  present({
    isPrivate: optional.boolean('isPrivate'),
    showActivity: optional.boolean('showActivity'),
    callsFrom: optional.enum('callsFrom', contactChoices),
    messagesFrom: optional.enum('messagesFrom', contactChoices),
  })

/**
 * The choice 'nobody' is sent as 'NOBODY', while the switches go as they are.
 */
const write = ({ callsFrom, messagesFrom, ...switches }: Partial<MyPrivacy>): JsonObject =>
  present({
    ...switches,
    callsFrom: callsFrom && apiName(callsFrom),
    messagesFrom: messagesFrom && apiName(messagesFrom),
  })

export const privacyParcels = ownRecordParcels<Partial<MyPrivacy>>({
  name: 'privacy',
  request: ['PUT', path`/privacy`],
  location: settingsLocation(),
  read,
  write,
  // Turning isPrivate off counts as well, hence the test for undefined and not for a true value.
  settled(ref, { isPrivate }) {
    // Who may see what depends on whether the account is private.
    if (isPrivate !== undefined) ref.read(relationNewsProvider).tell()
  },
})

const wantedPrivacyProvider = wantedProvider(privacyParcels)

/** The settings as the member wants them, also those that the service doesn't know yet. */
export const shownPrivacyProvider = provider('shownPrivacy', (ref): Loaded<MyPrivacy> => {
  const { value, ...state } = ref.watch(myPrivacyProvider)
  const wanted = ref.watch(wantedPrivacyProvider)
  // Without the wanted changes, the record alone could show a value that the member has already
  // replaced.
  if (!wanted) return { busy: true }
  return value ? { ...state, value: { ...value, ...wanted } } : state
})

export const leavingPrivacyProvider = leavingProvider(privacyParcels)

/** Settles when the change is in the outbox. While it is just leaving, the setting takes no other value. */
export const changePrivacyProvider = provider('changePrivacy', ref => {
  const outbox = ref.watch(ownOutboxProvider)
  return async <K extends keyof MyPrivacy>(setting: K, value: MyPrivacy[K]) => {
    // Changes kept from earlier must be back before the checks below. If restoring them fails, the
    // new change still goes on.
    await outbox.restored().catch(() => {})
    const isLeaving = setting in ref.read(leavingPrivacyProvider)
    // While the settings are unknown this compares with undefined, so a change made that early is
    // not dropped as a repetition.
    if (isLeaving || ref.read(shownPrivacyProvider).value?.[setting] === value) return
    const change: Partial<MyPrivacy> = { [setting]: value }
    await outbox.replace(privacyParcels, change, repeals(change))
  }
})
