/*
 * Defines how a sanction travels through the outbox: how it is stored, sent and followed up.
 * Arrival and refusal both announce a change of standing; a refusal also keeps the content for the
 * member's sheet. As long as the waiting parcels are not known, a member counts as being
 * sanctioned.
 */
import { plural } from '@/core/l10n/texts'
import { path } from '@/core/network/api_path'
import { courierBy } from '@/core/outbox/courier_by'
import { watchWaiting } from '@/core/outbox/own_outbox'
import type { ParcelKind } from '@/core/outbox/parcel'
import { localStoreProvider } from '@/core/storage/account_stores'
import { family, provider } from '@/platform/container/container'
import { standingChangesProvider } from '../../data/staff_changes'
import { readSanctionDraft, type SanctionDraft, writeSanctionDraft } from '../../domain/case_decision'
import { newSanctionLocation } from '../../staff_locations'

interface Sanctioned {
  readonly memberId: string
  readonly sanction: SanctionDraft
}

/** Where a sanction that was refused is noted, for its sheet. */
export const refusedSanction = (memberId: string) => `sanction/${memberId}`

/**
 * The parcel's id goes along as the idempotency key, so a repeated sending carries the same key as
 * the first.
 */
export const sanctionParcels: ParcelKind<Sanctioned, void> = {
  name: 'sanction',
  counted: {
    en: n => plural(n, { one: `${n} sanction`, other: `${n} sanctions` }),
    ru: n => plural(n, { one: `${n} санкция`, few: `${n} санкции`, many: `${n} санкций` }),
  },
  // Must mirror `write` below: a field changed in one has to change in the other, or stored
  // parcels cannot be read back.
  read: json => ({ memberId: json.text('memberId'), sanction: json.object('sanction', readSanctionDraft) }),
  write: ({ memberId, sanction }) => ({ memberId, sanction: writeSanctionDraft(sanction) }),
  // Sanctions for one member share a line, and different members have different ones.
  lineOf: ({ memberId }) => `sanctions ${memberId}`,
  courier: courierBy((api, { id: idempotencyKey, content: { memberId, sanction } }) =>
    api.send('POST', path`/moderation/users/${memberId}/sanctions`, {
      body: writeSanctionDraft(sanction),
      idempotencyKey,
    }),
  ),
  end: provider('sanctionsArrived', ref => {
    const changes = ref.watch(standingChangesProvider)
    const store = ref.watch(localStoreProvider)
    return {
      arrived: () => changes.tell(),
      refused({ content }) {
        changes.tell()
        // Noted in the same form that `write` gives a stored parcel, under the key that belongs to
        // this member.
        store.note(refusedSanction(content.memberId), sanctionParcels.write(content))
        return { location: newSanctionLocation(content.memberId) }
      },
    }
  }),
  arrivedText: { en: 'Sanction issued', ru: 'Санкция выдана' },
}

/** The member's own sanction against this one is on its way, or may be. */
export const isBeingSanctionedProvider = family(
  'isBeingSanctioned',
  (ref, memberId: string) =>
    watchWaiting(ref, sanctionParcels)?.some(({ content }) => content.memberId === memberId) ?? true,
)
