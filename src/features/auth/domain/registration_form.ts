/*
 * Holds the answers of a registration as plain typed texts and optional choices, and reads such a
 * form back from JSON. Checking is left to other code, so a half-written date or a short name is a
 * valid form here.
 */
import { type Json, present } from '@/core/json'
import { type Gender, genders, type Nationality, nationalities } from './new_account'

/** What somebody has filled in so far, as they typed it. */
export interface RegistrationForm {
  readonly displayName: string
  readonly username: string
  readonly birthDate: string
  readonly gender?: Gender
  readonly city?: { readonly id: number; readonly name: string }
  readonly nationality?: Nationality
}

/**
 * The texts start as '' and the choices are absent.
 */
export const emptyForm: RegistrationForm = { displayName: '', username: '', birthDate: '' }

/**
 * Looking a stored choice up in its list narrows the string to the list's type. For a value
 * outside the list, find gives undefined.
 */
export const readRegistrationForm = (json: Json): RegistrationForm =>
  present({
    displayName: json.text('displayName'),
    username: json.text('username'),
    birthDate: json.text('birthDate'),
    gender: json.optional.value('gender', 'gender', value => genders.find(each => each === value)),
    city: json.optional.object('city', city => ({ id: city.integer('id'), name: city.text('name') })),
    nationality: json.optional.value('nationality', 'nationality', value =>
      nationalities.find(each => each === value),
    ),
  })
