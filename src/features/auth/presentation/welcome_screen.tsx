/*
 * Draws the first page for somebody who is signed out, with the ways in: an invitation, signing
 * in, or an account saved on the phone. WelcomeScreen first asks useWayBack whether the visitor is
 * on the way back to the account they left, and shows nothing as long as that holds. Otherwise
 * Welcome gathers session, invitation and navigation from the providers and passes them to
 * WelcomeView, which draws from its props alone.
 */
import { Keyboard, ScanQrCode, UsersRound } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { BrandLogo } from '@/app/widgets/brand/brand'
import { Button } from '@/app/widgets/button/button'
import { late } from '@/app/widgets/late/late'
import { sessionProvider } from '@/core/auth/session'
import { useUserActions } from '@/core/errors/react'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Loaded } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife, usePage } from '@/platform/navigation/use_page'
import { emailLocation, inviteCodeLocation, scanInviteLocation } from '../auth_locations'
import type { PendingInvitation } from '../domain/pending_invitation'
import { useAccountChoice, useAccountSwitcher } from './account_switcher'
import { loginFlowProvider } from './login_flow'
import { pendingInvitationProvider } from './pending_invitation_controller'
import styles from './welcome_screen.module.css'

// Loaded apart: few start with an invitation in hand, and everybody waits for what is in this file.
const InvitationCard = late(
  async () => ({ default: (await import('./invitation_card')).InvitationCard }),
  wait => <div className={styles.arriving}>{wait}</div>,
)

const welcomeTexts = texts({
  en: {
    closer: 'Closer to your own',
    connect: 'Connect and share your moments',
    byInvitation: 'You join Tavo with an invitation',
    unreadable: "The invitation you opened earlier couldn't be read. Open it again.",
    scan: 'Scan invitation QR',
    enterCode: 'Enter invitation code',
    signIn: 'I have an account — sign in',
    accounts: 'Accounts',
  },
  ru: {
    closer: 'Ближе своих',
    connect: 'Общайтесь и делитесь моментами',
    byInvitation: 'Сюда приходят по приглашению',
    unreadable: 'Не получилось открыть приглашение, сохранённое раньше. Откройте его снова.',
    scan: 'Сканировать QR-приглашение',
    enterCode: 'Ввести код приглашения',
    signIn: 'У меня есть аккаунт\u00a0— войти',
    accounts: 'Аккаунты',
  },
})

/**
 * The hook stays mounted while nothing is shown, so its step is kept until the way back has ended.
 */
export function WelcomeScreen() {
  return useWayBack() ? null : <Welcome />
}

function Welcome() {
  const l10n = useLocalizations()
  const { nav } = usePage()
  const openAccounts = useAccountSwitcher()
  const flow = useOperations(loginFlowProvider)
  const reason = useWatch(sessionProvider, session =>
    session.phase === 'signedOut' ? session.reason : undefined,
  )
  // Reduced to a boolean, as the number of saved accounts makes no difference here.
  const hasAccounts = useWatch(
    sessionProvider,
    session => session.phase === 'signedOut' && session.savedAccountIds.size > 0,
  )
  return (
    <WelcomeView
      reason={reason && userFacingMessage(l10n, reason)}
      invitation={useWatch(pendingInvitationProvider)}
      push={location => void nav.push(location)}
      signIn={() => {
        // The flow is told before the page changes, so the email page already finds it set for
        // somebody who has an account.
        flow.hasAccount()
        void nav.push(emailLocation())
      }}
      openAccounts={hasAccounts ? openAccounts : undefined}
    />
  )
}

/**
 * Whoever was about to add an account, and comes back from there, goes on as before. True while there is such a way:
 * then this page has nothing to show.
 */
function useWayBack() {
  const { isCurrent } = useLife()
  const { runUserAction } = useUserActions()
  const goOnWith = useAccountChoice()
  const flow = useOperations(loginFlowProvider)
  // The account that was left in order to add another. Without one there is no way back, and the
  // welcome page appears at once.
  const leftId = useWatch(sessionProvider, session =>
    session.phase === 'signedOut' ? session.leftId : undefined,
  )
  // Starts as 'start', becomes 'adding' once another page covers this one, and 'back' when the
  // visitor has returned and the change of account has been dealt with.
  const [step, go] = useState<'start' | 'adding' | 'back'>('start')
  // Set while rendering, which React answers by rendering again right away. The check for 'start'
  // keeps this from repeating.
  if (step === 'start' && !isCurrent) go('adding')
  // As an effect event it sees the latest leftId and flow, without the effect running again
  // whenever they change.
  const goBack = useEffectEvent(async () => {
    // The change of account would take a form along that somebody has begun to fill in.
    if (leftId !== undefined && !flow.hasBegunForm) await runUserAction(() => goOnWith({ userId: leftId }))
    // Reached also when a begun form has prevented the change of account: the welcome page then
    // appears instead of staying empty.
    go('back')
  })
  // Returning is what sets this off: the step is still 'adding', but the page is current again.
  useEffect(() => {
    if (step === 'adding' && isCurrent) void goBack()
  }, [step, isCurrent])
  // With a leftId this is true during 'start' and 'adding' and false from 'back' on.
  return leftId !== undefined && step !== 'back'
}

interface WelcomeViewProps {
  /** Why the service has ended the last session. */
  reason?: string | undefined
  /**
   * A value shows the invitation card; without one the ways to join are shown, also while busy or
   * after an error.
   */
  invitation: Loaded<PendingInvitation | undefined>
  push: (location: string) => void
  signIn: () => void
  /** Absent when no account is kept on this phone. */
  openAccounts: (() => void) | undefined
}

export function WelcomeView({ reason, invitation, push, signIn, openAccounts }: WelcomeViewProps) {
  const t = useTexts(welcomeTexts)
  const { value, busy, error } = invitation
  // The attribute ends in undefined rather than false, because React leaves out an undefined data
  // attribute but would write false as text.
  const joining = (
    // An invitation is looked for in a moment. The place is kept, so that nothing jumps.
    <div className={styles.joining} data-looking={busy || value !== undefined || undefined}>
      <p>{error === undefined ? t.byInvitation : t.unreadable}</p>
      <Button icon={<ScanQrCode />} onClick={() => push(scanInviteLocation())}>
        {t.scan}
      </Button>
      <Button kind="outlined" icon={<Keyboard />} onClick={() => push(inviteCodeLocation())}>
        {t.enterCode}
      </Button>
    </div>
  )
  return (
    <div className={styles.welcome}>
      <div className={styles.brand}>
        <div className={styles.light}>
          <BrandLogo size={160} caption={t.closer} />
        </div>
        <p>{t.connect}</p>
      </div>
      <div className={styles.ways}>
        {reason && (
          <p className={styles.reason} role="alert">
            {reason}
          </p>
        )}
        {value ? <InvitationCard invitation={value} push={push} /> : joining}
        <Button kind="text" onClick={signIn}>
          {t.signIn}
        </Button>
        {openAccounts && (
          <Button kind="outlined" icon={<UsersRound />} onClick={openAccounts}>
            {t.accounts}
          </Button>
        )}
      </div>
    </div>
  )
}
