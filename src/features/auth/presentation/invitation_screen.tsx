/*
 * Checks the invitation behind a code and lets the person accept it. InvitationScreen watches the
 * check for its code and decides where each button leads; InvitationView picks between the
 * invitation, a spinner and a message; Invitation draws the inviter. The check starts on its own
 * when its provider is first used, so the screen only has to ask for a repeat.
 */
import { LinkHorizontalOff } from 'lucide-react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { MessageView } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import type { Loaded } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { emailLocation, inviteCodeLocation, registerLocation } from '../auth_locations'
import type { PendingInvitation } from '../domain/pending_invitation'
import { invitationCheckProvider } from './invitation_check'
import styles from './invitation_screen.module.css'
import { InviterAvatar } from './inviter_avatar'
import { loginFlowProvider } from './login_flow'
import { isInvitationRefusal } from './pending_invitation_controller'

const invitationTexts = texts({
  en: {
    invites: 'invites you to Tavo',
    tavoInvites: 'Tavo invites you',
    join: 'Create your account and join your people.',
    accept: 'Accept invitation',
    useAnother: 'Use another invitation',
    retry: 'Retry',
  },
  ru: {
    invites: 'приглашает вас в Tavo',
    tavoInvites: 'Tavo приглашает вас',
    join: 'Создайте аккаунт\u00a0— и вы среди своих.',
    accept: 'Принять приглашение',
    useAnother: 'Другое приглашение',
    retry: 'Повторить',
  },
})

export default function InvitationScreen({ code }: { code: string }) {
  const { nav, page } = usePage()
  // The state and the operations must come from the same code, as every code has a check of its
  // own.
  const check = useWatch(invitationCheckProvider(code))
  const operations = useOperations(invitationCheckProvider(code))
  // A registration token means that the email is already confirmed. Accepting then goes straight
  // to the registration form; without the token it leads to the email step first.
  const isConfirmed = useWatch(loginFlowProvider, flow => flow.registrationToken !== undefined)
  // The entry at -2 is the page directly below this one. If this is the only page, as it may be
  // after opening a link, at(-2) gives undefined and the code page takes its place.
  const chooseAnother = () => {
    // Whoever has typed the code finds it on the page below, to be corrected.
    if (nav.stack().at(-2)?.location === inviteCodeLocation()) nav.close(page)
    else nav.replace(inviteCodeLocation())
  }
  return (
    <InvitationView
      check={check}
      accept={() => (isConfirmed ? nav.go(registerLocation()) : void nav.push(emailLocation()))}
      retry={() => operations.refreshQuietly()}
      chooseAnother={chooseAnother}
    />
  )
}

interface InvitationViewProps {
  check: Loaded<PendingInvitation>
  accept: () => void
  retry: () => void
  chooseAnother: () => void
}

/**
 * A refused invitation offers another one, while any other failure offers a retry of the same
 * code.
 */
export function InvitationView({ check, accept, retry, chooseAnother }: InvitationViewProps) {
  const t = useTexts(invitationTexts)
  const l10n = useLocalizations()
  // The order of the cases matters. An invitation that was read stays on show while it is checked
  // again, and also when that check fails for some other reason. A refusal hides it even though
  // the value is still there. The message comes last, when there is nothing to show and nothing is
  // running.
  const { value: invitation, error, busy } = check
  const isRefused = isInvitationRefusal(error)
  return (
    <>
      <TopBar />
      {invitation && !isRefused ? (
        <Invitation invitation={invitation} accept={accept} />
      ) : busy ? (
        <div className={styles.checking}>
          <Spinner size={36} stroke={3} />
        </div>
      ) : (
        <MessageView
          icon={LinkHorizontalOff}
          text={userFacingMessage(l10n, error)}
          button={
            <Button kind="outlined" onClick={isRefused ? chooseAnother : retry}>
              {isRefused ? t.useAnother : t.retry}
            </Button>
          }
        />
      )}
    </>
  )
}

/**
 * Names the inviter when there is one; otherwise the service itself invites. The username line is
 * left out for an inviter without a username.
 */
function Invitation({
  invitation: { inviter },
  accept,
}: {
  invitation: PendingInvitation
  accept: () => void
}) {
  const t = useTexts(invitationTexts)
  // The heading takes the page's titleId, so that the page can be named by it. The bar above is
  // given no title.
  const { page } = usePage()
  return (
    <div className={styles.invitation}>
      <div className={styles.inviter}>
        <InviterAvatar inviter={inviter} size={120} />
        <h1 id={page.titleId}>
          {inviter ? (
            <>
              <UserNameSpan user={inviter} badgeSize={20} /> {t.invites}
            </>
          ) : (
            t.tavoInvites
          )}
        </h1>
        {inviter?.username !== undefined && <p>@{inviter.username}</p>}
        <p>{t.join}</p>
      </div>
      <Button onClick={accept}>{t.accept}</Button>
    </div>
  )
}
