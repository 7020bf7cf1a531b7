/*
 * Shows a viewer the way to the stage and, once they are on it, the controls for what they send.
 * `ownStandingProvider` decides between the two: `AskToJoinButton` draws for 'asked' and 'none',
 * `OnAirButtons` for 'coming' and 'onAir', so they do not stand side by side. Taps go to the
 * operations of `liveGuestProvider`, except that asking first passes through `useJoinStage`, where
 * the member chooses camera or voice. Once the viewer is lost, neither draws anything.
 */
import { Hourglass, Mic, MicOff, PhoneOff, SwitchCamera, Video, VideoOff } from 'lucide-react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { endQuestions, useWithdrawal } from '../../presentation/end_questions'
import { liveRoomProvider } from '../../presentation/live_room'
import { liveViewerProvider } from '../../presentation/live_viewer'
import { ownStandingProvider } from '../../presentation/own_standing'
import { useJoinStage } from './choose_guest_mode'
import styles from './guest.module.css'
import type { OnAir } from './guest_media'
import { type LiveGuest, liveGuestProvider } from './live_guest'

const buttonTexts = texts({
  en: {
    ask: 'Ask to join',
    withdraw: 'Asked · cancel',
    connecting: 'Connecting…',
    muted: 'The host muted your microphone',
    micOn: 'Turn on the mic',
    micOff: 'Turn off the mic',
    cameraOn: 'Turn on camera',
    cameraOff: 'Turn off camera',
    flip: 'Flip camera',
    leave: 'Leave the air',
  },
  ru: {
    ask: 'Попроситься в эфир',
    withdraw: 'Заявка отправлена · отменить',
    connecting: 'Подключается…',
    muted: 'Ведущий выключил ваш микрофон',
    micOn: 'Включить микрофон',
    micOff: 'Выключить микрофон',
    cameraOn: 'Включить камеру',
    cameraOff: 'Выключить камеру',
    flip: 'Сменить камеру',
    leave: 'Покинуть эфир',
  },
})

/** The way to the stage. */
export function AskToJoinButton({ streamId }: { streamId: string }) {
  const t = useTexts(buttonTexts)
  const room = useWatch(liveRoomProvider(streamId)).value
  const memberId = useWatch(sessionUserIdProvider)
  const isLost = useWatch(liveViewerProvider(streamId), ({ phase }) => phase === 'lost')
  const standing = useWatch(ownStandingProvider(streamId))
  const { withdrawAsk } = useOperations(liveGuestProvider(streamId))
  const join = useJoinStage(streamId, 'ask')
  if (!room || isLost) return null
  // Comes before the look at `mayAskToJoin`, so a request can be taken back even when the room
  // accepts no new ones.
  if (standing === 'asked') return <IconButton icon={Hourglass} label={t.withdraw} onClick={withdrawAsk} />
  // The member may be on stage by another device.
  const isThere = room.stream.guests.some(({ id }) => id === memberId)
  // With standing 'none' and `mayAskToJoin` true, a member whose id is among the guests still gets
  // no button, as `isThere` is true.
  const mayAsk = standing === 'none' && room.mayAskToJoin && !isThere
  return mayAsk && <IconButton icon={Video} label={t.ask} onClick={join} />
}

/** What a guest needs on stage, and the way back. */
export function OnAirButtons({ streamId, isWriting }: { streamId: string; isWriting: boolean }) {
  const t = useTexts(buttonTexts)
  const { guest: question } = useTexts(endQuestions)
  const { showConfirmDialog } = useDialogs()
  // 'coming' counts already, so the button to leave is there while the connection is still being
  // made.
  const isOnAir = useWatch(ownStandingProvider(streamId), each => each === 'onAir' || each === 'coming')
  const isLost = useWatch(liveViewerProvider(streamId), ({ phase }) => phase === 'lost')
  // Undefined as long as nothing is sent. Then, and while `isConnecting`, a busy icon stands in
  // for the device buttons. Writing hides both, but not the button to leave.
  const sent = useWatch(liveGuestProvider(streamId))
  const guest = useOperations(liveGuestProvider(streamId))
  const withdrawal = useWithdrawal(isOnAir)
  if (!isOnAir || isLost) return null
  const leave = async () => {
    // Asks whenever it is tapped, unlike `useQuestion` of the small window, which goes ahead
    // without a question when nobody would see it.
    if (await showConfirmDialog({ ...question, withdrawn: withdrawal() })) guest.leave()
  }
  return (
    <>
      {!isWriting &&
        (sent && !sent.isConnecting ? (
          <GuestDevices {...sent} guest={guest} />
        ) : (
          <IconButton icon={Mic} label={t.connecting} busy />
        ))}
      <span className={styles.leave}>
        <IconButton icon={PhoneOff} label={t.leave} onClick={leave} />
      </span>
    </>
  )
}

/**
 * Just the three device operations are taken from the guest; leaving stays with `OnAirButtons`.
 */
interface GuestDevicesProps extends Omit<OnAir, 'isConnecting'> {
  guest: Pick<LiveGuest, 'toggleMicrophone' | 'toggleCamera' | 'flipCamera'>
}

/**
 * The microphone's label looks at the member's own switch first. On but muted by the host, it says
 * so; off, it offers to turn on, muted or not; the icon is `MicOff` in both cases. While the
 * camera is turning, both camera buttons are disabled, so a second tap cannot start another change
 * in between.
 */
export function GuestDevices({ microphoneOn, isMuted, cameraOn, isCameraTurning, guest }: GuestDevicesProps) {
  const t = useTexts(buttonTexts)
  return (
    <>
      <IconButton
        icon={microphoneOn && !isMuted ? Mic : MicOff}
        label={!microphoneOn ? t.micOn : isMuted ? t.muted : t.micOff}
        onClick={guest.toggleMicrophone}
      />
      <IconButton
        icon={cameraOn ? Video : VideoOff}
        label={cameraOn ? t.cameraOff : t.cameraOn}
        disabled={isCameraTurning}
        onClick={guest.toggleCamera}
      />
      {cameraOn && (
        <IconButton
          icon={SwitchCamera}
          label={t.flip}
          disabled={isCameraTurning}
          onClick={guest.flipCamera}
        />
      )}
    </>
  )
}
