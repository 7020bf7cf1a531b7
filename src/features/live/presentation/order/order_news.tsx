/*
 * Renders nothing and turns two kinds of news into messages. Warnings come as events and open a
 * dialog; a change of the right to moderate is found by comparing the room's present value with
 * the last known one, and gives brief feedback. The comparison needs no event, so a change that
 * happened unheard is still told once the room is read again.
 */
import { TriangleExclamationPoint } from 'lucide-react'
import { useEffect, useEffectEvent, useRef } from 'react'
import { dialogsAbovePagesProvider } from '@/app/widgets/dialogs/use_dialogs'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useScope, useWatch } from '@/platform/container/react'
import { liveEventsProvider } from '../../data/live_events'
import type { LiveEvent } from '../../domain/live_event'
import { liveRoomProvider } from '../live_room'
import { liveKeepingProvider } from './live_order'

const newsTexts = texts({
  en: {
    appointed: "You're a chat moderator now: hold a message to delete it",
    dismissed: "You're no longer a chat moderator",
    warning: 'A warning from a moderator',
    host: 'Follow the streaming rules. A moderator may stop the stream for violations.',
    viewer: 'Keep to the rules of the chat, or you may be muted or removed from the stream.',
    understood: 'Got it',
  },
  ru: {
    appointed: 'Теперь вы модератор чата: удерживайте сообщение, чтобы удалить его',
    dismissed: 'Вы больше не модератор чата',
    warning: 'Предупреждение от модератора',
    host: 'Соблюдайте правила трансляций. Модератор может остановить эфир при нарушениях.',
    viewer: 'Соблюдайте правила чата, иначе вам запретят писать или удалят с трансляции.',
    understood: 'Понятно',
  },
})

interface OrderNewsProps {
  streamId: string
  as: 'host' | 'viewer'
}

/** Tells the member what was decided about them. Whoever decides about others has at hand what they need for it. */
export function OrderNews({ streamId, as }: OrderNewsProps) {
  const t = useTexts(newsTexts)
  const scope = useScope()
  const { showFeedback } = useUserActions()
  const events = useWatch(liveEventsProvider)
  useWatch(liveKeepingProvider(streamId))
  // An effect event sees the latest props and texts, so the listener need not be renewed when they
  // change.
  const hear = useEffectEvent((event: LiveEvent) => {
    if (event.streamId !== streamId || event.kind !== 'warned') return
    const dialogs = scope.read(dialogsAbovePagesProvider)()
    // A note replaces the standard text whole. Without one, `as` picks the text for a host or for
    // a viewer.
    void dialogs?.showMessageDialog(t.warning, event.note ?? t[as], t.understood, TriangleExclamationPoint)
  })
  useEffect(() => events.listen(event => hear(event)), [events])
  // It may also have been decided while the line was gone.
  const isKeeper = useWatch(liveRoomProvider(streamId), ({ value }) => value?.canModerateChat)
  // Holds the last known answer, not the last render's. Undefined means that the room is not known
  // yet.
  const wasKeeper = useRef(isKeeper)
  const tell = useEffectEvent(() => {
    // The first known answer is only stored, so nobody is told on entering. After true, undefined,
    // false, the gap is skipped and the dismissal is told once.
    if (wasKeeper.current !== undefined && wasKeeper.current !== isKeeper)
      void showFeedback(isKeeper ? t.appointed : t.dismissed)
    wasKeeper.current = isKeeper
  })
  useEffect(() => {
    if (isKeeper !== undefined) tell()
  }, [isKeeper])
  return null
}
