/*
 * Defines the outbox parcel that gives a member the verified badge or takes it away: how it is
 * stored, sent and settled. The courier sends the wanted state with the parcel's id as idempotency
 * key, and both outcomes announce a change of standing. Until then `wantedBadgeProvider` shows the
 * last waiting change for that member, or undefined when none waits.
 */
import { countedSettings } from '@/core/l10n/counted_texts'
import { path } from '@/core/network/api_path'
import { courierBy } from '@/core/outbox/courier_by'
import { watchWaiting } from '@/core/outbox/own_outbox'
import type { ParcelKind } from '@/core/outbox/parcel'
import { family, provider } from '@/platform/container/container'
import { standingChangesProvider } from '../../data/staff_changes'
import { staffMemberLocation } from '../../staff_locations'

interface Badge {
  readonly memberId: string
  readonly isVerified: boolean
}

/** A verified badge that is given or taken. */
export const badgeParcels: ParcelKind<Badge, void> = {
  name: 'badge',
  counted: countedSettings,
  // Reads back the fields that `write` stores, so the two must change together.
  read: json => ({ memberId: json.text('memberId'), isVerified: json.boolean('isVerified') }),
  write: badge => ({ ...badge }),
  // Named by member and not by value, so giving and taking the same badge share one line.
  lineOf: ({ memberId }) => `badge ${memberId}`,
  courier: courierBy((api, { id: idempotencyKey, content: { memberId, isVerified } }) =>
    api.send('PUT', path`/admin/users/${memberId}/verified`, { body: { isVerified }, idempotencyKey }),
  ),
  end: provider('badgesArrived', ref => {
    const changes = ref.watch(standingChangesProvider)
    return {
      arrived: () => changes.tell(),
      // A refusal is announced too, and it points to the record of the member concerned.
      refused({ content: { memberId } }) {
        changes.tell()
        return { location: staffMemberLocation(memberId) }
      },
    }
  }),
}

/** The value that the switch shows while a change is on its way. */
export const wantedBadgeProvider = family(
  'wantedBadge',
  (ref, memberId: string) =>
    watchWaiting(ref, badgeParcels)?.findLast(({ content }) => content.memberId === memberId)?.content
      .isVerified,
)
