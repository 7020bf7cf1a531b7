import { useEffect, useEffectEvent } from 'react'
import { Spoken } from '@/app/widgets/spoken/spoken'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { useLife, usePage } from '@/platform/navigation/use_page'
import { liveRoomProvider } from '../../presentation/live_room'
import { useExpand } from '../../presentation/stream_window'
import { liveGuestProvider } from '../../stage/presentation/live_guest'
import { ownStandingProvider } from '../../stage/presentation/own_standing'

const newsTexts = texts({
  en: {
    called: 'The host takes you on air. Come back to the stream',
    open: 'Open',
    onAir: 'You are on stage: others see and hear you',
    muted: 'The host has muted you',
    over: 'The stream is over',
  },
  ru: {
    called: 'Ведущий берёт вас в эфир. Вернитесь к трансляции',
    open: 'Открыть',
    onAir: 'Вы на сцене: вас видят и слышат',
    muted: 'Ведущий выключил вам звук',
    over: 'Трансляция закончилась',
  },
})

/** How a viewer stands, for those who listen to the screen, and for those who look at another page meanwhile. */
export function ViewerNews({ streamId }: { streamId: string }) {
  const t = useTexts(newsTexts)
  const { page } = usePage()
  const { isPainted } = useLife()
  const { showFeedback } = useUserActions()
  const open = useExpand(page, streamId)
  const standing = useWatch(ownStandingProvider(streamId))
  const isOver = useWatch(liveRoomProvider(streamId), ({ value }) => value?.ended === true)
  // Members who were turned out are told so by the screen of the stream.
  const isTurnedOut = useWatch(liveRoomProvider(streamId), ({ value }) => value?.banned === true)
  const onAir = useWatch(liveGuestProvider(streamId))
  const isSent = onAir && !onAir.isConnecting
  // The member is on stage, but neither camera nor microphone opens behind another page: they are called back.
  const isCalled = standing === 'onAir' && !isOver && !onAir && !isPainted
  const call = useEffectEvent(() => void showFeedback(t.called, { label: t.open, run: open }))
  useEffect(() => {
    if (isCalled) call()
  }, [isCalled])
  return (
    <Spoken isNews>{isOver ? !isTurnedOut && t.over : isSent && (onAir.isMuted ? t.muted : t.onAir)}</Spoken>
  )
}
