import { Mic, Video } from 'lucide-react'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useScope } from '@/platform/container/react'
import { voiceProvider } from '@/platform/sound/voice'
import { liveGuestProvider } from './live_guest'

const modeTexts = texts({
  en: {
    title: 'How to join',
    camera: 'Camera and microphone',
    seen: 'Everyone watching can see and hear you.',
    audio: 'Voice only',
    heard: 'Viewers can hear you. Your camera stays off.',
  },
  ru: {
    title: 'Как выйти в эфир',
    camera: 'С камерой и микрофоном',
    seen: 'Зрители увидят вас и услышат ваш голос.',
    audio: 'Только голос',
    heard: 'Зрители услышат ваш голос. Камера останется выключенной.',
  },
})

/** Asks how the member wants to come on stage, and joins. `why`: they ask the host, or accept an invitation. */
export function useJoinStage(streamId: string, why: 'ask' | 'accept') {
  const t = useTexts(modeTexts)
  const { showActionSheet } = useDialogs()
  const { join } = useOperations(liveGuestProvider(streamId))
  const scope = useScope()
  return async () => {
    // Made here already: an iPhone lets the voice read the chat aloud only from the next touch on.
    scope.read(voiceProvider)
    const mode = await showActionSheet(t.title, [
      { icon: Video, label: t.camera, subtitle: t.seen, value: 'camera' as const },
      { icon: Mic, label: t.audio, subtitle: t.heard, value: 'audio' as const },
    ])
    if (mode) await join(mode, why)
  }
}
