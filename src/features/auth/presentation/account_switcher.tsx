/*
 * Carries out what was chosen on the account sheet. useAccountSwitcher opens the sheet, asks
 * whether the present work may end and passes the choice to the function from useAccountChoice.
 * That one switches the session first and only then resets the sign-in flow and opens the chosen
 * step.
 */
import { useMayEnd } from '@/app/widgets/dialogs/endings'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { late } from '@/app/widgets/late/late'
import { meProvider } from '@/core/auth/me'
import { sessionProvider, sessionUserIdProvider } from '@/core/auth/session'
import { useUserActions } from '@/core/errors/react'
import { reporter } from '@/core/errors/reporter'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { pendingOpeningProvider } from '@/core/navigation/pending_opening'
import { homeLocation } from '@/features/home/home_locations'
import { useScope } from '@/platform/container/react'
import { SecureStorageUnavailable } from '@/platform/files/secure_storage'
import { accountLabelFromMe } from '../domain/account_label'
import type { AccountChoice } from './account_sheet'
import { loginFlowProvider } from './login_flow'

const switcherTexts = texts({
  en: { failed: 'Couldn’t switch accounts. Try again.' },
  ru: { failed: 'Не удалось переключить аккаунт. Попробуйте ещё раз.' },
})

/**
 * Loads the sheet's module on demand. The import is wrapped because late is given a default
 * export, while the module has a named one.
 */
const AccountSheet = late(async () => ({ default: (await import('./account_sheet')).AccountSheet }))

/** Goes on as an account of this phone, or signed out at a step of the sign-in. */
export function useAccountChoice() {
  const t = useTexts(switcherTexts)
  const scope = useScope()
  const { showFeedback } = useUserActions()

  return async (choice: AccountChoice) => {
    const session = scope.read(sessionProvider.controller)
    const opening = scope.read(pendingOpeningProvider)
    const { userId } = choice
    // The chosen account begins at home, unless a link already waits to be opened.
    if (userId !== undefined && !opening.isWaiting) opening.open(homeLocation(), { userId })
    // Read before the switch, while the providers still describe the account that is being left.
    const label = accountLabelFromMe(scope.read(meProvider).value, scope.read(sessionUserIdProvider))
    try {
      // A falsy answer ends it here: the sign-in flow keeps its state and no location is opened.
      if (!(await session.switchAccount(userId, label))) return
    } catch (error) {
      // Only an unavailable secure storage is reported and told to the person here. Any other
      // error goes on to the caller.
      if (!(error instanceof SecureStorageUnavailable)) throw error
      reporter.reportError(error, 'saved account could not be selected')
      void showFeedback(t.failed)
      return
    }
    // Comes after the switch, so a failed one does not lose a sign-in that is under way.
    scope.read(loginFlowProvider.controller).reset()
    if (choice.location) opening.open(choice.location)
  }
}

/** Lets the member choose among the accounts of this phone, and goes on as the chosen one. */
export function useAccountSwitcher() {
  const scope = useScope()
  const { showAppSheet } = useDialogs()
  const { runUserAction } = useUserActions()
  const goOnWith = useAccountChoice()
  const mayEnd = useMayEnd()
  return () =>
    runUserAction(async () => {
      // Taken before the sheet opens and checked after both waits. If the session has changed in
      // the meantime, the choice is dropped. A sheet closed without a choice does not even ask
      // mayEnd.
      const lease = scope.read(sessionProvider.controller).lease()
      const choice = await showAppSheet<AccountChoice>(choose => <AccountSheet choose={choose} />)
      if (choice && (await mayEnd()) && lease.isCurrent) await goOnWith(choice)
    })
}
