/*
 * Two icon buttons start a voice or a video call with the given member through one shared
 * function, and both follow the phase of the call controller.
 */
import { Phone, Video } from 'lucide-react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useWatch } from '@/platform/container/react'
import { callControllerProvider } from './call_controller/call_controller'
import { useStartCall } from './use_start_call'

const buttonTexts = texts({
  en: { audio: 'Voice call', video: 'Video call' },
  ru: { audio: 'Аудиозвонок', video: 'Видеозвонок' },
})

/** For the bar of a screen that is about a member. There is one call at a time. */
export function CallButtons({ peer }: { peer: UserSummary }) {
  const t = useTexts(buttonTexts)
  const startCall = useStartCall()
  // A finished call is not idle yet: while its end stays on the screen, both buttons remain
  // disabled, just as `startCall` of the controller returns at once in that phase.
  const disabled = useWatch(callControllerProvider, ({ phase }) => phase !== 'idle')
  return (
    <>
      <IconButton label={t.audio} icon={Phone} disabled={disabled} onClick={() => startCall(peer, 'audio')} />
      <IconButton label={t.video} icon={Video} disabled={disabled} onClick={() => startCall(peer, 'video')} />
    </>
  )
}
