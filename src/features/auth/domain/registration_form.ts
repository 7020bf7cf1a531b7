import { type Json, present } from '@/core/json'
import {
  displayNameProblem,
  type ProfileFieldProblem,
  usernameProblem,
} from '@/features/profile/domain/profile_field_problem'
import type { ProfileRules } from '@/features/profile/domain/profile_rules'
import { ageOn, dayOf, readDate } from './birth_date'
import { type Gender, genders, type Nationality, type NewAccount, nationalities } from './new_account'

/** What somebody has filled in so far, as they typed it. */
export interface RegistrationForm {
  readonly displayName: string
  readonly username: string
  readonly birthDate: string
  readonly gender?: Gender
  readonly city?: { readonly id: number; readonly name: string }
  readonly nationality?: Nationality
}

export const emptyForm: RegistrationForm = { displayName: '', username: '', birthDate: '' }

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

export type RequiredField = 'displayName' | 'username' | 'birthDate' | 'gender'
export type FormProblems = { readonly [Field in RequiredField]?: ProfileFieldProblem }

/** The account that the form asks for, or what is wrong with the form. */
export function checkForm(
  form: RegistrationForm,
  rules: ProfileRules,
): { readonly account: NewAccount } | { readonly problems: FormProblems } {
  const { gender, city, nationality } = form
  const birthDate = readDate(form.birthDate)
  const problems: FormProblems = present({
    displayName: displayNameProblem(form.displayName),
    username: usernameProblem(rules, form.username, true),
    birthDate: birthDateProblem(form.birthDate, rules),
    gender: gender ? undefined : ('genderMissing' as const),
  })
  if (Object.keys(problems).length > 0 || !birthDate || !gender) return { problems }
  const account = {
    displayName: form.displayName.trim(),
    username: form.username.trim(),
    birthDate,
    gender,
    cityId: city?.id,
    nationality,
  }
  return { account: present(account) }
}

function birthDateProblem(typed: string, { minAge }: ProfileRules): ProfileFieldProblem | undefined {
  const birthDate = readDate(typed)
  if (!birthDate) return /\d{4}$/.test(typed) ? 'birthDateImpossible' : 'birthDateMissing'
  return ageOn(dayOf(new Date()), birthDate) < minAge ? 'tooYoung' : undefined
}
