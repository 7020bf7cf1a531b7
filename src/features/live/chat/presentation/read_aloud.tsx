/*
 * Two parts of hearing a chat, both bound to `mayHearChatProvider`: a component that draws nothing
 * but keeps the reader of the stream watched while it is mounted, and a switch for the setting.
 * They share no props or state but meet in the providers of the same `streamId`.
 */
import { Speech } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { AppSwitchListTile } from '@/app/widgets/rows/switch_row'
import { ErrorRetry } from '@/app/widgets/states/states'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { chatSpeechProvider, mayHearChatProvider } from '../../order/presentation/chat_speech'
import { chatReaderProvider } from './chat_reader'

const speechTexts = texts({
  en: {
    all: 'Read the whole chat aloud',
    noVoice:
      'This phone has no voice to read aloud with. Install a voice pack in the text-to-speech settings',
  },
  ru: {
    all: 'Озвучивать весь чат',
    noVoice: 'На телефоне нет голоса для озвучки. Установите голосовой пакет в настройках синтеза речи',
  },
})

/** Reads the chat to whoever stands on stage, as long as it is there. */
export function ReadAloud({ streamId }: { streamId: string }) {
  return useWatch(mayHearChatProvider(streamId)) && <Reader streamId={streamId} />
}

function Reader({ streamId }: { streamId: string }) {
  const t = useTexts(speechTexts)
  const { showFeedback } = useUserActions()
  const reading = useWatch(chatReaderProvider(streamId))
  // An effect event sees the latest texts and `showFeedback` without being a dependency, so a
  // change of language doesn't show the message again. Only a change of `reading` to 'noVoice'
  // does.
  const tell = useEffectEvent(() => void showFeedback(t.noVoice))
  useEffect(() => {
    if (reading === 'noVoice') tell()
  }, [reading])
  return null
}

/** In the menu of a stream, for whoever stands on stage. */
export function ReadAloudSwitch({ streamId }: { streamId: string }) {
  const t = useTexts(speechTexts)
  const mayHear = useWatch(mayHearChatProvider(streamId))
  const { value, busy, error } = useWatch(chatSpeechProvider(streamId))
  const setting = useOperations(chatSpeechProvider(streamId))
  if (!mayHear) return null
  // No value and nothing under way means that loading failed. While it loads, the switch below is
  // shown as off and busy; a value that is there is shown even if `error` is set.
  if (!value && !busy) return <ErrorRetry error={error} onRetry={setting.refresh} />
  return (
    <AppSwitchListTile
      icon={<Speech aria-hidden="true" />}
      title={t.all}
      value={value?.all ?? false}
      busy={!value}
      onChanged={setting.setAll}
    />
  )
}
