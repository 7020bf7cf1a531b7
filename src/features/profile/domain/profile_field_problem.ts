/*
 * Checks the name and username of a form about a member and puts a form's problems into words. The
 * checks return undefined when nothing is wrong, and profileFieldProblemText turns a problem into
 * text, with numbers from the profile limits where the text names them.
 */
import { countedRefusals } from '@/core/l10n/counted_refusals'
import { countedTexts } from '@/core/l10n/counted_texts'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import type { ProfileLimits } from './profile_limits'

/** What keeps a form about a member from being sent. */
export type ProfileFieldProblem =
  | 'nameBlank'
  | 'usernameMissing'
  | 'usernameInvalid'
  | 'birthDateMissing'
  | 'birthDateImpossible'
  | 'tooYoung'
  | 'genderMissing'

/**
 * A name of nothing but spaces is blank too.
 */
export const displayNameProblem = (text: string): ProfileFieldProblem | undefined =>
  text.trim() === '' ? 'nameBlank' : undefined

export function usernameProblem(
  { usernamePattern }: ProfileLimits,
  text: string,
  isRequired: boolean,
): ProfileFieldProblem | undefined {
  // Spaces around the name don't count here: ' anna ' is tested as 'anna', while the caller still
  // holds the text with its spaces.
  const username = text.trim()
  if (username === '') return isRequired ? 'usernameMissing' : undefined
  // A match anywhere in the name is enough, unless the pattern itself is anchored.
  return usernamePattern.test(username) ? undefined : 'usernameInvalid'
}

export function profileFieldProblemText(
  l10n: AppLocalizations,
  problem: ProfileFieldProblem,
  { usernameMin, usernameMax, minAge }: ProfileLimits,
): string {
  // This text and the next name a limit, so they need numbers and have no entry in problemTexts.
  if (problem === 'usernameInvalid') return l10n.of(countedTexts).usernameRule(usernameMin, usernameMax)
  if (problem === 'tooYoung') return l10n.of(countedRefusals).minimumAge(minAge)
  return l10n.of(problemTexts)[problem]
}

const problemTexts = texts({
  en: {
    nameBlank: 'Enter a name',
    usernameMissing: 'Choose a username',
    birthDateMissing: 'Enter your date of birth',
    birthDateImpossible: 'There is no such date',
    genderMissing: 'Choose your gender',
  },
  ru: {
    nameBlank: 'Введите имя',
    usernameMissing: 'Придумайте имя пользователя',
    birthDateMissing: 'Укажите дату рождения',
    birthDateImpossible: 'Такой даты нет',
    genderMissing: 'Выберите пол',
  },
})
