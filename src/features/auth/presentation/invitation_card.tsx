/*
 * Shows who sent the invitation in hand and offers two ways on: to the email step with it, or to
 * the code page for a different one. The card only navigates; it neither checks nor drops the
 * invitation.
 */
import { Button } from '@/app/widgets/button/button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import { emailLocation, inviteCodeLocation } from '../auth_locations'
import type { PendingInvitation } from '../domain/pending_invitation'
import styles from './invitation.module.css'
import { InviterAvatar } from './inviter_avatar'

const cardTexts = texts({
  en: {
    from: 'Invitation from',
    goOn: 'Continue with the invitation',
    useAnother: 'Use another invitation',
  },
  ru: {
    from: 'Приглашение от',
    goOn: 'Продолжить по приглашению',
    useAnother: 'Другое приглашение',
  },
})

interface InvitationCardProps {
  /**
   * Only the inviter is read. The code is not shown, nor is it passed along with the location.
   */
  invitation: PendingInvitation
  push: (location: string) => void
}

/** Offers the invitation in hand to somebody who is not a member yet. */
export function InvitationCard({ invitation: { inviter }, push }: InvitationCardProps) {
  // Without an inviter, the avatar gets undefined and the service's own name stands in the
  // sentence. That name is the same in both languages, so it is not among the texts.
  const t = useTexts(cardTexts)
  return (
    <div className={styles.card}>
      <div className={styles.from}>
        <InviterAvatar inviter={inviter} size={36} />
        <p>
          {t.from} {inviter ? <UserNameSpan user={inviter} /> : 'Tavo'}
        </p>
      </div>
      <Button onClick={() => push(emailLocation())}>{t.goOn}</Button>
      <Button kind="outlined" onClick={() => push(inviteCodeLocation())}>
        {t.useAnother}
      </Button>
    </div>
  )
}
