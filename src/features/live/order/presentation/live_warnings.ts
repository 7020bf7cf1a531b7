/*
 * Turns each `warned` event of one stream into a message dialog, for as long as the provider
 * lives. An event is first matched by stream and kind; then the language, the member's role and
 * the dialogs are looked up, and the words are shown. Nothing is kept between events, so two
 * warnings ask for two dialogs.
 */
import { TriangleExclamationPoint } from 'lucide-react'
import { dialogsAbovePagesProvider } from '@/app/widgets/dialogs/use_dialogs'
import { sessionUserIdProvider } from '@/core/auth/session'
import { localizationsProvider } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import { family } from '@/platform/container/container'
import { liveEventsProvider } from '../../data/live_events'
import { liveStreamProvider } from '../../presentation/live_room'

const warningTexts = texts({
  en: {
    title: 'A warning from a moderator',
    host: 'Follow the streaming rules. A moderator may stop the stream for violations.',
    viewer: 'Keep to the rules of the chat, or you may be muted or removed from the stream.',
    understood: 'Got it',
  },
  ru: {
    title: 'Предупреждение от модератора',
    host: 'Соблюдайте правила трансляций. Модератор может остановить эфир при нарушениях.',
    viewer: 'Соблюдайте правила чата, иначе вам запретят писать или удалят с трансляции.',
    understood: 'Понятно',
  },
})

/** Says once what a member was warned of, however many pages and windows show the stream. */
export const liveWarningsProvider = family('liveWarnings', (ref, streamId: string | undefined) => {
  if (streamId === undefined) return
  const hear = ref.watch(liveEventsProvider).listen(event => {
    if (event.streamId !== streamId || event.kind !== 'warned') return
    const t = ref.read(localizationsProvider).of(warningTexts)
    // Read as the event arrives instead of watched, so a change of stream or language does not set
    // up the listener anew.
    const isHost = ref.read(liveStreamProvider(streamId))?.host.id === ref.read(sessionUserIdProvider)
    const words = event.note ?? (isHost ? t.host : t.viewer)
    const dialogs = ref.read(dialogsAbovePagesProvider)()
    void dialogs?.showMessageDialog(t.title, words, t.understood, TriangleExclamationPoint)
  })
  // `hear` is what `listen` gave back: calling it ends the listening, or the callback would
  // outlive the provider.
  ref.onDispose(hear)
})
