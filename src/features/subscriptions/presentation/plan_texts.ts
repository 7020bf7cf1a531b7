/*
 * Writes a plan for the member's locale, as a price alone or as a term followed by its price.
 */
import { countedTexts } from '@/core/l10n/counted_texts'
import type { AppLocalizations } from '@/core/l10n/localizations'
import type { SubscriptionPlan } from '../domain/subscription_commerce'

/** As in "₽299.00" or "299,00 ₽". */
export function formatPlanPrice(
  { localeName }: AppLocalizations,
  { priceMinor, currency }: SubscriptionPlan,
) {
  const format = new Intl.NumberFormat(localeName, {
    style: 'currency',
    currency,
    currencyDisplay: 'narrowSymbol',
    minimumFractionDigits: 2,
  })
  // The price is kept in hundredths: 29900 becomes 299 and is shown with two decimals.
  return format.format(priceMinor / 100)
}

export const planLabel = (l10n: AppLocalizations, plan: SubscriptionPlan) =>
  `${l10n.of(countedTexts).months(plan.months)} · ${formatPlanPrice(l10n, plan)}`
