/*
 * Gathers warnings in one list that outlives the pages, and shows them together in a single
 * dialog. The listener of a stream picks the words and passes them to `hear`, which stores them
 * and queues the opening. The dialog draws the list itself, so words that come while it is open
 * join it. Each paragraph reports its words as seen, and seen words leave the list only when the
 * dialog is no longer open.
 */
import { TriangleExclamationPoint } from 'lucide-react'
import { useLayoutEffect, useRef } from 'react'
import { dialogsAbovePagesProvider } from '@/app/widgets/dialogs/use_dialogs'
import { sessionGenerationProvider, sessionUserIdProvider } from '@/core/auth/session'
import { Interruptions } from '@/core/interruptions'
import { localizationsProvider } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import { Controller, controllerProvider, family } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { unasked } from '@/platform/touch/gestures'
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

/** The words of all warnings that the member has not read yet, the newest first. One dialog shows them. */
class UnreadWarnings extends Controller<readonly string[]> {
  readonly #interruptions = new Interruptions()
  /**
   * Seen words wait here, still part of the state, until `#forgetRead` takes them out of both.
   */
  readonly #read = new Set<string>()
  #isOpen = false

  constructor(private readonly show: () => Promise<unknown> | undefined) {
    super([])
  }

  hear(words: string) {
    // As it closes, the dialog still shows what was read.
    if (!this.#isOpen) this.#forgetRead()
    // Equal words are kept once, which also keeps them unique as React keys in `Warnings`.
    if (!this.state.includes(words)) this.state = [words, ...this.state]
    // Queued for every warning, even if the open dialog already shows it: a turn that finds no
    // unread words opens nothing.
    void this.#interruptions.inTurn('warning', this.#open)
  }

  readonly seen = (words: string) => void this.#read.add(words)

  override dispose() {
    this.#interruptions.dispose()
  }

  /**
   * Resolves to whether anything was read, or returns undefined if there was nothing to show or no
   * dialogs to show it in.
   */
  readonly #open = () => {
    this.#forgetRead()
    const closed = this.state.length > 0 ? this.show() : undefined
    this.#isOpen = closed !== undefined
    return closed?.then(() => {
      this.#isOpen = false
      return this.#read.size > 0
    })
  }

  #forgetRead() {
    // Must come before the clearing, as the filter needs the set.
    this.state = this.state.filter(words => !this.#read.has(words))
    this.#read.clear()
  }
}

const unreadWarningsProvider = controllerProvider(
  'unreadWarnings',
  ref => {
    // The value is not used, but its change builds a new, empty list, so unread words do not pass
    // from one session to the next.
    ref.watch(sessionGenerationProvider)
    return new UnreadWarnings(() => {
      const t = ref.read(localizationsProvider).of(warningTexts)
      const dialogs = ref.read(dialogsAbovePagesProvider)()
      return dialogs?.showMessageDialog(t.title, <Warnings />, t.understood, TriangleExclamationPoint)
    })
  },
  { keepAlive: true },
)

function Warnings() {
  return useWatch(unreadWarningsProvider).map(words => <Warning key={words} words={words} />)
}

function Warning({ words }: { words: string }) {
  const { seen } = useOperations(unreadWarningsProvider)
  const paragraph = useRef<HTMLParagraphElement>(null)
  // Whoever closes the dialog in the moment in which more words come has not read those.
  useLayoutEffect(() => unasked(paragraph.current, () => seen(words)), [seen, words])
  return <p ref={paragraph}>{words}</p>
}

/** Says once what a member was warned of, however many pages and windows show the stream. */
export const liveWarningsProvider = family('liveWarnings', (ref, streamId: string | undefined) => {
  if (streamId === undefined) return
  const hear = ref.watch(liveEventsProvider).listen(event => {
    if (event.streamId !== streamId || event.kind !== 'warned') return
    const t = ref.read(localizationsProvider).of(warningTexts)
    const isHost = ref.read(liveStreamProvider(streamId))?.host.id === ref.read(sessionUserIdProvider)
    // A note from the event goes before the standard words for a host or a viewer.
    ref.read(unreadWarningsProvider.controller).hear(event.note ?? (isHost ? t.host : t.viewer))
  })
  ref.onDispose(hear)
})
