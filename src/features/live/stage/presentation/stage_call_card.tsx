/*
 * Asks a viewer, on the screen of the stream itself, whether they want to join the host. The
 * member's standing says whether they are invited, and useInTurn holds that back while invitations
 * are to pause. StageCallCard then adds the conditions of the screen: a lost stream silences the
 * invitation, while writing hides only the buttons and leaves the spoken news. StageInvitationView
 * sends the answer and blocks both buttons until it is settled.
 */
import { useLayoutEffect, useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { Spoken } from '@/app/widgets/spoken/spoken'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useInterruptions } from '@/core/use_interruptions'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { passing } from '@/platform/touch/gestures'
import { liveRoomProvider } from '../../presentation/live_room'
import { liveViewerProvider } from '../../presentation/live_viewer'
import { ownStandingProvider, type Standing } from '../../presentation/own_standing'
import { useJoinStage } from './choose_guest_mode'
import styles from './guest.module.css'
import { liveGuestProvider } from './live_guest'

const invitationTexts = texts({
  en: { invites: 'invites you on air', decline: 'Not now', accept: 'Choose how to join' },
  ru: { invites: 'зовёт вас в эфир', decline: 'Не сейчас', accept: 'Выбрать режим' },
})

/** The host invites the member on stage, while they watch the stream. */
export function StageCallCard({ streamId, isWriting }: { streamId: string; isWriting: boolean }) {
  const t = useTexts(invitationTexts)
  const isInvited = useInTurn(useWatch(ownStandingProvider(streamId)))
  const hostName = useWatch(liveRoomProvider(streamId), ({ value }) => value?.stream.host.displayName)
  const isLost = useWatch(liveViewerProvider(streamId), ({ phase }) => phase === 'lost')
  const { decline } = useOperations(liveGuestProvider(streamId))
  const accept = useJoinStage(streamId, 'accept')
  const isAsked = isInvited && !isLost
  return (
    <>
      <Spoken isNews>{isAsked && `${hostName} ${t.invites}`}</Spoken>
      {isAsked && !isWriting && (
        <StageInvitationView hostName={hostName ?? ''} accept={accept} decline={decline} />
      )}
    </>
  )
}

/** Whether the invitation shows: a host may invite again as soon as they were refused. */
function useInTurn(standing: Standing) {
  const isInvited = standing === 'invited'
  const interruptions = useInterruptions()
  // Keeps its value between invitations, so it may still be true from the last one when a new one
  // comes.
  const [mayCome, allow] = useState(false)
  // A layout effect corrects a stale `mayCome` before the browser paints, so a card that must wait
  // doesn't flash up. `look` hands itself over to be called again when the pause ends. The cleanup
  // runs when the standing is no longer 'invited' or the card goes, and starts the next pause.
  useLayoutEffect(() => {
    if (!isInvited) return undefined
    const look = () => allow(interruptions.mayCome('invitation', look))
    look()
    return () => interruptions.leaveAlone('invitation')
  }, [interruptions, isInvited])
  // When 'invited' turns into 'coming', React runs the cleanup above before this effect, so
  // `welcome` comes after `leaveAlone` and has the last word.
  useLayoutEffect(() => {
    // Whoever says yes while all seats are taken is still invited.
    if (standing === 'coming') interruptions.welcome('invitation')
  }, [interruptions, standing])
  return isInvited && mayCome
}

interface StageInvitationViewProps {
  hostName: string
  accept: () => Promise<unknown>
  decline: () => Promise<unknown>
}

export function StageInvitationView({ hostName, accept, decline }: StageInvitationViewProps) {
  const t = useTexts(invitationTexts)
  const { isCurrent } = useLife()
  const [answering, setAnswering] = useState<'yes' | 'no'>()
  // Remembers which answer is under way, so only a yes can show as busy. The `finally` frees the
  // buttons after a failure too, and the error still goes on to the caller, so the member can
  // answer again.
  const answer = async (how: 'yes' | 'no', send: () => Promise<unknown>) => {
    setAnswering(how)
    try {
      await send()
    } finally {
      setAnswering(undefined)
    }
  }
  return (
    <div ref={passing} className={styles.prompt}>
      <p>
        {hostName} {t.invites}
      </p>
      <div className={styles.answers}>
        <Button kind="text" compact disabled={answering !== undefined} onClick={() => answer('no', decline)}>
          {t.decline}
        </Button>
        <Button
          compact
          disabled={answering !== undefined}
          busy={answering === 'yes' && isCurrent}
          onClick={() => answer('yes', accept)}
        >
          {t.accept}
        </Button>
      </div>
    </div>
  )
}
