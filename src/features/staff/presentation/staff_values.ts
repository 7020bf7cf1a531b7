/*
 * Holds what the staff screens read from the service, one provider for each kind of value.
 * `staffValue` ties a read to the events after which the value may be out of date, so the choice
 * of events at each provider decides what is read again. Changes made on this phone come from the
 * staff change providers, and those of others through the case news. `isRecordThereProvider` loads
 * nothing of its own, but combines several of these values into one answer.
 */
import { myPermissionsProvider } from '@/core/auth/permissions'
import type { Happening } from '@/core/events'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { caseNewsProvider } from '@/features/moderation/data/moderation_events'
import {
  controllerFamily,
  controllerProvider,
  family,
  type Loaded,
  type Provider,
  type Ref,
} from '@/platform/container/container'
import { allowanceChangesProvider, caseChangesProvider, standingChangesProvider } from '../data/staff_changes'
import { type StaffRepository, staffRepositoryProvider } from '../data/staff_repository'
import { inviteesProvider } from './staff_lists'

/**
 * An event left out here leaves the value stale after such a change, while one too many costs a
 * request each time.
 */
function staffValue<T>(
  ref: Ref,
  read: (staff: StaffRepository) => Promise<T>,
  ...events: Provider<Happening>[]
) {
  // Watched rather than read once, so that another repository also makes a new value.
  const staff = ref.watch(staffRepositoryProvider)
  return accountValue(ref, new LoadedValue(() => read(staff)), ...events)
}

/** A case with all details. What others decide shows at once: two may look at the same case. */
export const caseProvider = controllerFamily('case', (ref, caseId: string) => {
  const value = staffValue(
    ref,
    staff => staff.case(caseId),
    caseChangesProvider,
    standingChangesProvider,
    caseNewsProvider,
  )
  // The outcome is laid over the details already here, without waiting for the next read. Changes
  // to other cases come through the same provider, hence the check of the id.
  const heard = ref.watch(caseChangesProvider).listen(({ id, outcome }) => {
    if (id === caseId) value.update(details => ({ ...details, ...outcome }))
  })
  // Without this, the listener would outlive the provider and go on updating a value that nobody
  // uses.
  ref.onDispose(heard)
  return value
})

/** The members about whom only an admin decides. */
export const escalationsProvider = controllerProvider('escalations', ref =>
  staffValue(
    ref,
    staff => staff.escalations(),
    caseChangesProvider,
    standingChangesProvider,
    caseNewsProvider,
  ),
)

/**
 * Doesn't follow `caseChangesProvider`: taking a case reads the case and the escalations again,
 * but not this.
 */
export const standingProvider = controllerFamily('standing', (ref, memberId: string) =>
  staffValue(ref, staff => staff.standing(memberId), standingChangesProvider, caseNewsProvider),
)

export const inviteChainProvider = controllerFamily('inviteChain', (ref, memberId: string) =>
  staffValue(ref, staff => staff.inviteChain(memberId), standingChangesProvider),
)

export const invitationPolicyProvider = controllerProvider('invitationPolicy', ref =>
  staffValue(ref, staff => staff.invitationPolicy(), allowanceChangesProvider),
)

export const userInvitationLimitProvider = controllerFamily('userInvitationLimit', (ref, memberId: string) =>
  staffValue(ref, staff => staff.invitationLimit(memberId), allowanceChangesProvider),
)

/** Whether all is there with which a member's record begins. It is asked for at once, so that nothing moves later. */
export const isRecordThereProvider = family('isRecordThere', (ref, memberId: string) => {
  // The invitees are asked for together with the rest, but not waited for. Watching the
  // controller, not the value, keeps their progress out of the answer.
  ref.watch(inviteesProvider(memberId).controller)
  const parts: Provider<Loaded<unknown>>[] = [standingProvider(memberId)]
  // The allowance is asked for only by those with the right to it, and becomes a part once that
  // right is known.
  if (ref.watch(myPermissionsProvider).has('platformSettings'))
    parts.push(userInvitationLimitProvider(memberId))
  // All parts are watched before any is judged. `every` stops at the first part that isn't there,
  // so watching inside it would ask for them one after another. A part that failed counts as
  // there, or one error would hold back the whole record.
  return parts
    .map(part => ref.watch(part))
    .every(({ value, error }) => value !== undefined || error !== undefined)
})
