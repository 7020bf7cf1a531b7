/*
 * Works out what the signed-in member may do as staff, from the names in their own record. Names
 * that the table does not know are dropped, so a newer service does no harm here.
 */
import { provider } from '@/platform/container/container'
import { Json } from '../json'
import { findByApiName } from '../network/api_enum'
import { meProvider } from './me'

export const permissions = {
  'gifts.grant': 'giftsGrant',
  'reports.review': 'reportsReview',
  'content.hide': 'contentHide',
  'streams.stop': 'streamsStop',
  'sanctions.temporary': 'sanctionsTemporary',
  'sanctions.permanent': 'sanctionsPermanent',
  'moderators.manage': 'moderatorsManage',
  'users.verify': 'usersVerify',
  'audit.read': 'auditRead',
  'platform.settings': 'platformSettings',
} as const

/** What a member of the staff may do. */
export type Permission = (typeof permissions)[keyof typeof permissions]

/** Nothing until the member's record is known. */
export const myPermissionsProvider = provider<ReadonlySet<Permission>>('myPermissions', ref => {
  // The selector makes a new array each time, so the lists are compared as text: the same names in
  // the same order count as no change.
  const names = ref.watch(
    meProvider,
    ({ value }) => (value ? Json.of(value).texts('permissions') : []),
    (a, b) => String(a) === String(b),
  )
  return new Set(names.flatMap(name => findByApiName(permissions, name) ?? []))
})
