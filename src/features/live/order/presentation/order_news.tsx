import { useEffect, useEffectEvent, useRef } from 'react'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useInterruptions } from '@/core/use_interruptions'
import { useWatch } from '@/platform/container/react'
import { liveRoomProvider } from '../../presentation/live_room'
import { liveKeepingProvider } from './live_order'
import { liveWarningsProvider } from './live_warnings'

const newsTexts = texts({
  en: {
    appointed: "You're a chat moderator now: hold a message to delete it",
    dismissed: "You're no longer a chat moderator",
  },
  ru: {
    appointed: 'Теперь вы модератор чата: удерживайте сообщение, чтобы удалить его',
    dismissed: 'Вы больше не модератор чата',
  },
})

/** Tells the member what was decided about them, and keeps loaded what they need to decide about others. */
export function OrderNews({ streamId }: { streamId: string }) {
  const t = useTexts(newsTexts)
  const { showFeedback } = useUserActions()
  useWatch(liveKeepingProvider(streamId))
  useWatch(liveWarningsProvider(streamId))
  // Read from the room instead of an event: it may also have been decided while the line was gone.
  const isKeeper = useWatch(liveRoomProvider(streamId), ({ value }) => value?.canModerateChat)
  const wasKeeper = useRef(isKeeper)
  /** Aborted as soon as something else is decided. */
  const decision = useRef(new AbortController())
  const tell = useEffectEvent(() => {
    const before = wasKeeper.current
    wasKeeper.current = isKeeper
    if (before === undefined || before === isKeeper) return undefined
    const { signal } = decision.current
    return showFeedback(isKeeper ? t.appointed : t.dismissed, undefined, signal).then(() => true)
  })
  // A host may change their mind without pause.
  const interruptions = useInterruptions()
  useEffect(() => {
    const latest = new AbortController()
    decision.current = latest
    if (isKeeper !== undefined) void interruptions.inTurn('moderator', () => tell())
    return () => latest.abort()
  }, [isKeeper, interruptions])
  return null
}
