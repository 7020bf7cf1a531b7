import { type RefObject, useCallback, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useUserActions } from '@/core/errors/react'
import { useOperations } from '@/platform/container/react'
import type { ChatGif } from '../domain/chat_gif'
import type { ChatMessage } from '../domain/chat_message'
import { compose } from '../domain/outgoing_message'
import { chatHistoryProvider } from './chat_history'
import { chatOutboxProvider } from './chat_outbox'
import { chatSignalsProvider } from './chat_signals'

export interface Draft {
  readonly text: string
  /** The message that the text is to take the place of. */
  readonly editing: ChatMessage | undefined
  readonly field: RefObject<HTMLTextAreaElement | null>
  write(text: string): void
  /** Null while there is nothing to send. */
  readonly send: (() => Promise<unknown>) | null
  sendGif(gif: ChatGif): Promise<unknown>
  sendPhoto(photo: Blob): Promise<unknown>
  edit(message: ChatMessage): void
  stopEditing(): void
}

interface Correction {
  readonly message: ChatMessage
  readonly text: string
}

/** What the member is writing in a conversation, until it is sent. A correction comes between, and wipes nothing out. */
export function useDraft(conversationId: string): Draft {
  const { runUserAction } = useUserActions()
  const outbox = useOperations(chatOutboxProvider)
  const history = useOperations(chatHistoryProvider(conversationId))
  const signals = useOperations(chatSignalsProvider(conversationId))
  const field = useRef<HTMLTextAreaElement>(null)
  const [words, setWords] = useState('')
  const [correction, setCorrection] = useState<Correction>()
  const [isSaving, setIsSaving] = useState(false)

  const send = async () => {
    // At once: whatever is typed from now on belongs to the next message.
    setWords('')
    const isKept = await runUserAction(() => outbox.add(compose(conversationId, { text: words.trim() })))
    if (!isKept) setWords(since => (since ? `${words}\n${since}` : words))
  }

  const correct = async ({ message, text }: Correction) => {
    setIsSaving(true)
    const isSaved = await runUserAction(() => history.edit(message, text.trim()))
    setIsSaving(false)
    if (!isSaved) return
    setCorrection(now => {
      if (now?.message !== message) return now
      // Who has gone on correcting has not finished.
      return now.text === text ? undefined : { ...now, message: { ...message, text: text.trim() } }
    })
  }

  // The same function each time: no message is drawn again while somebody types.
  const edit = useCallback((message: ChatMessage) => {
    // Phones open the keyboard only within the tap, and this page is out of reach until its sheet has gone.
    flushSync(() => setCorrection({ message, text: message.text ?? '' }))
    field.current?.focus()
  }, [])

  const text = correction?.text ?? words
  return {
    text,
    editing: correction?.message,
    field,
    write(next) {
      if (correction) setCorrection({ ...correction, text: next })
      else setWords(next)
      void signals.typing()
    },
    send: isSaving || text.trim() === '' ? null : () => (correction ? correct(correction) : send()),
    sendGif: gif => outbox.add(compose(conversationId, { gif })),
    sendPhoto: photo => outbox.add(compose(conversationId, { pickedPhoto: photo })),
    edit,
    stopEditing: () => setCorrection(undefined),
  }
}
