/*
 * Shows an invitation over the pages of the app, with ways to open the stream, see the host or put
 * it off. StageCallBanner connects the shared invitation state to navigation, and
 * StageCallBannerView draws what it is given. Both answers go through the same `dismiss`, which
 * empties that state and so takes the banner away. Expiry and withdrawal empty it too, without any
 * action here.
 */
import { AbovePages } from '@/app/widgets/above_pages/above_pages'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { Button } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { CloseIcon } from '@/core/icons/action_icons'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { VerifiedMark } from '@/features/people/presentation/verified_badge'
import { profileLocation } from '@/features/profile/profile_locations'
import { useOperations, useWatch } from '@/platform/container/react'
import { passing } from '@/platform/touch/gestures'
import type { CallOnStage } from '../../domain/call_on_stage'
import { streamLocation } from '../../live_locations'
import { stageCallProvider } from './stage_call'
import styles from './stage_call_banner.module.css'

const callTexts = texts({
  en: { invites: 'invites you on air', open: 'Open', dismiss: 'Not now' },
  ru: { invites: 'зовёт вас в эфир', open: 'Открыть', dismiss: 'Не сейчас' },
})

/** A host wants the member on stage, wherever in the app they are. */
export function StageCallBanner({ onOpen }: { onOpen: (location: string) => void }) {
  const invitation = useWatch(stageCallProvider)
  const { dismiss } = useOperations(stageCallProvider)
  const open = (streamId: string) => {
    // Dismissing first takes the banner away whatever the navigation does, and starts the pause
    // before another invitation may show.
    dismiss()
    onOpen(streamLocation(streamId))
  }
  return (
    <AbovePages place="banner">
      <StageCallBannerView
        invitation={invitation}
        open={open}
        openHost={id => onOpen(profileLocation(id))}
        dismiss={dismiss}
      />
    </AbovePages>
  )
}

interface StageCallBannerViewProps {
  invitation: CallOnStage | undefined
  open: (streamId: string) => void
  /**
   * Looking at the host is no answer: this does not dismiss, so the invitation stays until it is
   * answered, ends or runs out.
   */
  openHost: (id: string) => void
  dismiss: () => void
}

/**
 * The outer element with the status role stays mounted while there is no invitation, because
 * screen readers announce changes inside a live region they already know. The key is the stream
 * id: an invitation to another stream gets a new element, a renewed one to the same stream keeps
 * its own.
 */
export function StageCallBannerView({ invitation, open, openHost, dismiss }: StageCallBannerViewProps) {
  const t = useTexts(callTexts)
  return (
    <div className={styles.place} role="status">
      {invitation && (
        <div key={invitation.streamId} ref={passing} className={styles.banner}>
          <UserAvatar user={invitation.host} size={40} ring="new" />
          <div className={styles.words}>
            <p className={styles.who}>
              <a
                href={profileLocation(invitation.host.id)}
                onClick={event => {
                  // The address stays a real link, but a plain click must not load the page anew;
                  // openHost moves within the app instead.
                  event.preventDefault()
                  openHost(invitation.host.id)
                }}
              >
                {invitation.host.displayName}
              </a>
              {invitation.host.isVerified && <VerifiedMark size={16} />}
            </p>
            <p>{t.invites}</p>
            {invitation.title && <p className={styles.title}>{invitation.title}</p>}
          </div>
          <Button kind="text" compact data-opens onClick={() => open(invitation.streamId)}>
            {t.open}
          </Button>
          <IconButton icon={CloseIcon} label={t.dismiss} size={20} onClick={dismiss} />
        </div>
      )}
    </div>
  )
}
