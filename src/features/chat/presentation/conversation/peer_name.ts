/*
 * Gives the name shown for a peer; a missing peer and an empty name both lead to the localized
 * text.
 */
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'

const nameTexts = texts({ en: 'Deleted account', ru: 'Удалённый аккаунт' })

export const peerDisplayName = (l10n: AppLocalizations, peer: UserSummary | undefined) =>
  peer?.displayName || l10n.of(nameTexts)
