/*
 * Describes a new account with the values allowed for its choices, and writes it as JSON for the
 * service.
 */
import { type JsonObject, present } from '@/core/json'
import { apiName } from '@/core/network/api_enum'
import type { Day } from './birth_date'

export const genders = ['male', 'female'] as const
export type Gender = (typeof genders)[number]

export const nationalities = ['roma', 'other'] as const
export type Nationality = (typeof nationalities)[number]

export interface NewAccount {
  readonly displayName: string
  readonly username: string
  readonly birthDate: Day
  readonly gender: Gender
  readonly cityId?: number
  readonly nationality?: Nationality
}

/**
 * Gender and nationality are taken out of the rest to be written under their API names.
 * `AuthRepository.register` hashes this JSON for its idempotency key, so the order of the fields
 * matters too.
 */
export const writeNewAccount = ({ gender, nationality, ...account }: NewAccount): JsonObject =>
  present({
    ...account,
    gender: apiName(gender),
    nationality: nationality && apiName(nationality),
  })
