/*
 * Checks a registration form and yields either the account to register or the problems by field,
 * never both. The date is read from the typed text, and the age is reckoned from today's date on
 * the device. City and nationality are optional and are not checked.
 */
import { present } from '@/core/json'
import {
  displayNameProblem,
  type ProfileFieldProblem,
  usernameProblem,
} from '@/features/profile/domain/profile_field_problem'
import type { ProfileLimits } from '@/features/profile/domain/profile_limits'
import { ageOn, dayOf, readDate } from './birth_date'
import type { NewAccount } from './new_account'
import type { RegistrationForm } from './registration_form'

export type RequiredField = 'displayName' | 'username' | 'birthDate' | 'gender'
export type FormProblems = { readonly [Field in RequiredField]?: ProfileFieldProblem }

/** The account that the form asks for, or what is wrong with the form. */
export function checkForm(
  form: RegistrationForm,
  limits: ProfileLimits,
): { readonly account: NewAccount } | { readonly problems: FormProblems } {
  const { gender, city, nationality } = form
  const birthDate = readDate(form.birthDate)
  const problems: FormProblems = present({
    displayName: displayNameProblem(form.displayName),
    username: usernameProblem(limits, form.username, true),
    birthDate: birthDateProblem(form.birthDate, limits),
    gender: gender ? undefined : ('genderMissing' as const),
  })
  // Counting the keys relies on `present` leaving out the fields without a problem. A missing date
  // or gender already has one; the two further tests let the compiler know that both are there
  // below.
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

function birthDateProblem(typed: string, { minAge }: ProfileLimits): ProfileFieldProblem | undefined {
  const birthDate = readDate(typed)
  // Four digits at the end mean that the year is complete: "31.02.2000" is impossible, whereas
  // "31.02.20" is still missing something.
  if (!birthDate) return /\d{4}$/.test(typed) ? 'birthDateImpossible' : 'birthDateMissing'
  // The birthday itself is enough: with a `minAge` of 18, who was born on 2006-03-10 passes from
  // 2024-03-10 on.
  return ageOn(dayOf(new Date()), birthDate) < minAge ? 'tooYoung' : undefined
}
