import { Phone, Video } from 'lucide-react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useOperations } from '@/platform/container/react'
import { callControllerProvider } from './call_controller/call_controller'

const buttonTexts = texts({
  en: { audio: 'Voice call', video: 'Video call' },
  ru: { audio: 'Аудиозвонок', video: 'Видеозвонок' },
})

/** For the bar of a screen that is about a member. */
export function CallButtons({ peer }: { peer: UserSummary }) {
  const t = useTexts(buttonTexts)
  const { startCall } = useOperations(callControllerProvider)
  return (
    <>
      <IconButton label={t.audio} icon={Phone} onClick={() => startCall(peer, 'audio')} />
      <IconButton label={t.video} icon={Video} onClick={() => startCall(peer, 'video')} />
    </>
  )
}
