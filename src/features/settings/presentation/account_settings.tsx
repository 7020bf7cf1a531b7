/*
 * Offers signing out and deleting the account, and lets neither run before a confirmation. Both go
 * through ask, which builds the question, shows it, checks with mayEnd and acts only if the
 * session is still the one in which the row was tapped. The two differ in their question and in
 * how a failure is told. AccountSettingsView only draws the rows, so it can be shown without any
 * of this.
 */
import { LogOut, Trash2 } from 'lucide-react'
import { useState } from 'react'
import type { Question } from '@/app/widgets/dialogs/confirm_dialog'
import { useMayEnd } from '@/app/widgets/dialogs/endings'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { ListRow } from '@/app/widgets/rows/list_row'
import { SectionTitle } from '@/app/widgets/rows/section_title'
import { sessionLeaseProvider } from '@/core/auth/session'
import { useUserActions } from '@/core/errors/react'
import { reporter } from '@/core/errors/reporter'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { unfinishedProvider } from '@/core/outbox/own_outbox'
import { authActionsProvider } from '@/features/auth/data/auth_actions'
import { useScope } from '@/platform/container/react'
import { SecureStorageUnavailable } from '@/platform/files/secure_storage'
import { accountActionsProvider } from '../data/account_actions'

const accountTexts = texts({
  en: {
    account: 'Account',
    signOut: 'Sign out',
    signInAgain: "To sign in again, we'll send a code to your email.",
    wantsToSignOut: 'Sign out of your account?',
    // Takes the names of the unsent things as one ready string. It is kept apart from the text
    // below because the loss differs: these things would never reach anybody, while the others
    // would stay visible.
    notSent: (things: string) => `Not sent yet: ${things}. This will be lost if you sign out now.`,
    notTakenBack: (things: string) =>
      `Not deleted yet: ${things}. Others may still see this if you sign out now.`,
    delete: 'Delete account',
    lost: 'Your posts, stories, follows and notifications will be deleted and cannot be restored. Your messages will remain with the recipients.',
    wantsToDelete: 'Delete your account for good?',
    deleteForGood: 'Delete for good',
    notSignedOut: "Couldn't sign out. Try again.",
  },
  ru: {
    account: 'Аккаунт',
    signOut: 'Выйти',
    signInAgain: 'Чтобы войти снова, пришлём код на вашу почту.',
    wantsToSignOut: 'Выйти из аккаунта?',
    // The parameter has no annotation here; the English entry states that it is a string.
    notSent: things => `Ещё не отправлено: ${things}. Если выйти сейчас, это пропадёт.`,
    notTakenBack: things => `Ещё не удалено: ${things}. Если выйти сейчас, другие могут и дальше это видеть.`,
    delete: 'Удалить аккаунт',
    lost: 'Публикации, истории, подписки и уведомления удалятся, и вернуть их будет нельзя. Ваши сообщения останутся у собеседников.',
    wantsToDelete: 'Удалить аккаунт навсегда?',
    deleteForGood: 'Удалить навсегда',
    notSignedOut: 'Не удалось выйти. Попробуйте ещё раз.',
  },
})

/** The ways out of the account, each behind a question. */
export function AccountSettings() {
  const t = useTexts(accountTexts)
  const scope = useScope()
  const { showConfirmDialog } = useDialogs()
  const mayEnd = useMayEnd()
  const { runUserAction, showFeedback } = useUserActions()
  const [busy, setBusy] = useState(false)

  // The steps stop at the first refusal: a declined dialog means mayEnd is not asked, and act runs
  // only after both have agreed.
  const ask = async (question: () => Question | Promise<Question>, act: () => Promise<unknown>) => {
    // Taken before the first wait. Dialogs can stay open for long, and by then the session may
    // have ended or changed; comparing at the end keeps an old answer from acting on another
    // session.
    const lease = scope.read(sessionLeaseProvider)
    // From the tap on: the question may take a moment, and nobody is to be asked twice.
    setBusy(true)
    try {
      if ((await showConfirmDialog(await question())) && (await mayEnd()) && lease.isCurrent) await act()
    } finally {
      // In finally, so the rows are freed after a refusal and after an error as well.
      setBusy(false)
    }
  }

  const wantsToSignOut = async (): Promise<Question> => {
    // Read on each tap, so the question names what is unfinished at that moment.
    const { notSent, notTakenBack } = await scope.read(unfinishedProvider)()
    // Keeps only the warnings that apply. With unsent things alone the message is one sentence,
    // with both kinds it is two joined by a space, and with neither it tells how to sign in again.
    const lost = [notSent && t.notSent(notSent), notTakenBack && t.notTakenBack(notTakenBack)].filter(Boolean)
    return {
      title: t.wantsToSignOut,
      message: lost.length > 0 ? lost.join(' ') : t.signInAgain,
      confirm: t.signOut,
    }
  }
  const signOut = async () => {
    try {
      await scope.read(authActionsProvider).signOut()
    } catch (error) {
      // Only unavailable secure storage is explained to the member here. Other errors leave
      // through ask, whose finally still frees the rows.
      if (!(error instanceof SecureStorageUnavailable)) throw error
      reporter.reportError(error, 'not signed out')
      void showFeedback(t.notSignedOut)
    }
  }

  return (
    <AccountSettingsView
      busy={busy}
      signOut={() => ask(wantsToSignOut, signOut)}
      deleteAccount={() =>
        ask(
          () => ({ title: t.wantsToDelete, message: t.lost, confirm: t.deleteForGood }),
          () => runUserAction(() => scope.read(accountActionsProvider).delete()),
        )
      }
    />
  )
}

interface AccountSettingsViewProps {
  /**
   * One flag for both rows: whichever was tapped, both show as busy until ask has finished.
   */
  busy: boolean
  signOut: () => void
  deleteAccount: () => void
}

export function AccountSettingsView({ busy, signOut, deleteAccount }: AccountSettingsViewProps) {
  const t = useTexts(accountTexts)
  return (
    <section>
      <SectionTitle text={t.account} />
      <ListRow
        icon={<LogOut color="var(--red)" aria-hidden="true" />}
        title={t.signOut}
        explanation={t.signInAgain}
        busy={busy}
        onClick={signOut}
      />
      <ListRow
        icon={<Trash2 color="var(--red)" aria-hidden="true" />}
        title={t.delete}
        explanation={t.lost}
        busy={busy}
        onClick={deleteAccount}
      />
    </section>
  )
}
