export const roles = ['USER', 'MODERATOR', 'ADMIN'] as const
export type Role = (typeof roles)[number]

const ofModerators = ['reports.review', 'content.hide', 'streams.stop', 'sanctions.temporary'] as const
const ofAdmins = [
  ...ofModerators,
  'gifts.grant',
  'sanctions.permanent',
  'moderators.manage',
  'users.verify',
  'audit.read',
  'platform.settings',
] as const

export type Permission = (typeof ofAdmins)[number]

/** What each role may do, if nothing else is said of a member. */
export const permissionsOf: Readonly<Record<Role, readonly Permission[]>> = {
  USER: [],
  MODERATOR: ofModerators,
  ADMIN: ofAdmins,
}
