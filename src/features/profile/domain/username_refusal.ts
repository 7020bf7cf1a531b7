/*
 * Words the reasons why a username is refused or can't be changed yet. isUsernameRefusal picks out
 * the errors that belong to the username field, and usernameRefusalText then explains them there.
 */
import { parseTime } from '@/core/json'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import { ApiException } from '@/core/network/api_exception'

/**
 * An error without a code is compared as '', which is not in the list.
 */
export const isUsernameRefusal = (error: unknown): error is ApiException =>
  error instanceof ApiException &&
  ['username_taken', 'username_reserved', 'username_change_cooldown'].includes(error.code ?? '')

/** Why the service refuses a username, for the field that holds it. */
export function usernameRefusalText(l10n: AppLocalizations, refusal: ApiException): string {
  const t = l10n.of(refusalTexts)
  if (refusal.code === 'username_reserved') return t.reserved
  // Only a cooldown can give a day. Without one, as when the name is taken, the refusal's own text
  // is used.
  const day = refusal.code === 'username_change_cooldown' && parseTime(refusal.details.availableAt)
  return day ? usernameLockText(l10n, day) : refusal.text(l10n)
}

export const usernameLockText = (l10n: AppLocalizations, until: Date): string =>
  l10n.of(refusalTexts).changeOn(l10n.formatLongDate(until))

const refusalTexts = texts({
  en: {
    reserved: 'This username is reserved for the service. Choose another one',
    changeOn: (date: string) => `You can change it on ${date}`,
  },
  ru: {
    reserved: 'Это имя зарезервировано за сервисом\u00a0— выберите другое',
    changeOn: date => `Сменить можно будет ${date}`,
  },
})
