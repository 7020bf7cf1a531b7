import { Spoken } from '@/app/widgets/spoken/spoken'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { liveRoomProvider } from '../../presentation/live_room'
import { liveGuestProvider } from '../../stage/presentation/live_guest'

const newsTexts = texts({
  en: {
    onAir: 'You are on air',
    muted: 'The host muted your microphone',
    over: 'Stream ended',
  },
  ru: {
    onAir: 'Вы в эфире',
    muted: 'Ведущий выключил ваш микрофон',
    over: 'Эфир завершён',
  },
})

/** How a viewer stands, for those who listen to the screen. */
export function ViewerNews({ streamId }: { streamId: string }) {
  const t = useTexts(newsTexts)
  const isOver = useWatch(liveRoomProvider(streamId), ({ value }) => value?.ended === true)
  // Members who were turned out are told so by the screen of the stream.
  const isTurnedOut = useWatch(liveRoomProvider(streamId), ({ value }) => value?.banned === true)
  const onAir = useWatch(liveGuestProvider(streamId))
  const isSent = onAir && !onAir.isConnecting
  return (
    <Spoken isNews>{isOver ? !isTurnedOut && t.over : isSent && (onAir.isMuted ? t.muted : t.onAir)}</Spoken>
  )
}
