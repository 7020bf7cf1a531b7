/*
 * Draws the buttons under a call, chosen by the phase of its session alone, and passes each tap to
 * the matching operation. It keeps no state: a tap changes nothing here until a new session comes
 * in. Keys decide which elements survive from one phase to the next, and so which button a finger
 * may still hit.
 */
import { Mic, MicOff, Phone, PhoneOff, SwitchCamera, Video, VideoOff } from 'lucide-react'
import { RoundButton } from '@/app/widgets/button/round_button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { unasked } from '@/platform/touch/gestures'
import type { CallSession } from '../domain/call_session'
import styles from './call_view.module.css'

const controlTexts = texts({
  en: {
    mic: 'Mic',
    camera: 'Camera',
    flip: 'Flip',
    end: 'End',
    cancel: 'Cancel',
    decline: 'Decline',
    accept: 'Accept',
  },
  ru: {
    mic: 'Микрофон',
    camera: 'Камера',
    flip: 'Сменить',
    end: 'Завершить',
    cancel: 'Отменить',
    decline: 'Отклонить',
    accept: 'Принять',
  },
})

/** What the member can do with a call. Whatever does not fit its state does nothing. */
export interface CallOperations {
  /**
   * The results are unknown because the buttons ignore them: an operation may be asynchronous, but
   * must deal with its own failures.
   */
  accept(): unknown
  decline(): unknown
  hangUp(): unknown
  toggleMicrophone(): unknown
  toggleCamera(): unknown
  flipCamera(): unknown
}

export function CallControls({ session, call }: { session: CallSession; call: CallOperations }) {
  // These buttons may come later than their page, or replace others: a tap that was meant for those must not count.
  const callId = session.phase === 'incoming' ? session.call.id : undefined
  // The key makes a new element for each incoming call, so the ref runs again for it, even when
  // one incoming call directly follows another.
  return (
    <div key={callId} ref={callId ? unasked : undefined} className={styles.controls} data-high-controls>
      <Buttons session={session} call={call} />
    </div>
  )
}

/** Each button has a key of its own: otherwise one would become another under the finger. */
function Buttons({ session, call }: { session: CallSession; call: CallOperations }) {
  const t = useTexts(controlTexts)
  const hangUp = () => call.hangUp()
  switch (session.phase) {
    case 'idle':
    case 'dialing':
    case 'answering':
      // One key for three phases: the button stays the same element while a call goes from idle to
      // dialing, so a tap begun in one still counts in the other.
      return <RoundButton key="cancel" kind="end" icon={PhoneOff} label={t.cancel} onClick={hangUp} />
    case 'incoming':
      return (
        <>
          <RoundButton
            key="decline"
            kind="end"
            icon={PhoneOff}
            label={t.decline}
            onClick={() => call.decline()}
          />
          <RoundButton
            key="accept"
            kind="accept"
            icon={session.call.kind === 'video' ? Video : Phone}
            label={t.accept}
            onClick={() => call.accept()}
          />
        </>
      )
    // Camera and flip follow the kind of the call, not whether the camera is on: a member who has
    // switched it off in a video call needs the button to switch it on again.
    case 'active': {
      const { micOn, cameraOn } = session
      return (
        <>
          <RoundButton
            key="mic"
            icon={micOn ? Mic : MicOff}
            label={t.mic}
            on={micOn}
            onClick={() => call.toggleMicrophone()}
          />
          {session.call.kind === 'video' && (
            <>
              <RoundButton
                icon={cameraOn ? Video : VideoOff}
                label={t.camera}
                on={cameraOn}
                onClick={() => call.toggleCamera()}
              />
              <RoundButton icon={SwitchCamera} label={t.flip} onClick={() => call.flipCamera()} />
            </>
          )}
          <RoundButton key="end" kind="end" icon={PhoneOff} label={t.end} onClick={hangUp} />
        </>
      )
    }
    // The outcome is shown without buttons; the empty bar itself stays.
    case 'finished':
      return null
  }
}
