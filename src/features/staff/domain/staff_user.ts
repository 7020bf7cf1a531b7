/*
 * Reads members in two depths: `readStaffUser` adds role, account status and dates to the common
 * summary, and `readDirectoryEntry` adds presence and devices to that. The constant lists yield
 * both the types and the values that the readers accept, so a new name is added in one place.
 */
import { type Json, present } from '@/core/json'
import { type Gender, genders } from '@/features/auth/domain/new_account'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'
import { mayBeNull } from './may_be_null'

export const staffRoles = ['user', 'moderator', 'admin'] as const
export type StaffRole = (typeof staffRoles)[number]

const accountStatuses = ['active', 'banned', 'deleted'] as const

/** A member as staff see them. */
export interface StaffUser extends UserSummary {
  readonly role: StaffRole
  readonly status: (typeof accountStatuses)[number]
  /** When they joined. */
  readonly createdAt: Date
  /** A ban without it has no end. */
  readonly bannedUntil?: Date
}

export const readStaffUser = (json: Json): StaffUser =>
  present({
    ...readUserSummary(json),
    role: json.enum('role', staffRoles),
    status: json.enum('status', accountStatuses),
    createdAt: json.time('createdAt'),
    bannedUntil: json.optional.time('bannedUntil'),
  })

const devicePlatforms = ['android', 'ios'] as const
export type DevicePlatform = (typeof devicePlatforms)[number]

/**
 * Compares the exact spelling: 'ios' passes and 'ANDROID' does not, unlike roles and statuses,
 * which arrive in capitals.
 */
const isPlatform = (name: unknown): name is DevicePlatform =>
  devicePlatforms.some(platform => platform === name)

/** A row of the search among all members. */
export interface StaffDirectoryEntry extends StaffUser {
  readonly gender?: Gender
  readonly online: boolean
  /** Absent when they were never in the app. */
  readonly lastSeenAt?: Date
  /**
   * May be empty, but a single unknown name makes the whole entry fail.
   */
  readonly platforms: readonly DevicePlatform[]
}

export function readDirectoryEntry(json: Json): StaffDirectoryEntry {
  // Throws if either key is missing; null passes and later reads as absent.
  const known = mayBeNull(json, 'gender', 'lastSeenAt')
  return present({
    ...readStaffUser(json),
    gender: known.enum('gender', genders),
    lastSeenAt: known.time('lastSeenAt'),
    online: json.boolean('online'),
    platforms: json.value('platforms', 'list of platforms', value =>
      Array.isArray(value) && value.every(isPlatform) ? value : undefined,
    ),
  })
}
