/*
 * Works out which error text stands under which field of the registration form. Problems found in
 * the form itself come first, filtered by whether it is time to show them; then a refusal from the
 * service is laid over the field it concerns.
 */
import { userFacingMessage } from '@/core/errors/user_facing_error'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { profileFieldProblemText } from '@/features/profile/domain/profile_field_problem'
import type { ProfileLimits } from '@/features/profile/domain/profile_limits'
import { isUsernameRefusal, usernameRefusalText } from '@/features/profile/domain/username_refusal'
import { checkForm, type RequiredField } from '../domain/check_form'
import type { RegistrationForm } from '../domain/registration_form'
import type { LoginRefusal } from './login_flow'
import { refusedField } from './registration'

/** The errors that stand under the fields. */
export function fieldErrors(
  l10n: AppLocalizations,
  limits: ProfileLimits,
  form: RegistrationForm,
  { isChecked, refusal }: { readonly isChecked: boolean; readonly refusal?: LoginRefusal | undefined },
): { readonly [Field in RequiredField]?: string } {
  // The result has problems only when the check failed; otherwise an empty object leaves nothing
  // to show.
  const checked = checkForm(form, limits)
  const problems = Object.entries('problems' in checked ? checked.problems : {})
  // A wrong letter shows at once, a word that is still short does not.
  const isShown = (field: string) =>
    isChecked || (field === 'username' && form.username.length >= limits.usernameMin)
  // Until isChecked is set, only the username can show a problem, and only at its least length:
  // with a usernameMin of 3, two characters show nothing and three do.
  const errors = Object.fromEntries(
    problems
      .filter(([field]) => isShown(field))
      .map(([field, problem]) => [field, profileFieldProblemText(l10n, problem, limits)]),
  )
  const refused = refusedField(refusal, form)
  if (!refused || !refusal) return errors
  // The refusal is spread last, so it replaces a local problem of the same field.
  const { error } = refusal
  return {
    ...errors,
    [refused]: isUsernameRefusal(error) ? usernameRefusalText(l10n, error) : userFacingMessage(l10n, error),
  }
}
