import { type RefObject, useMemo, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useUserActions } from '@/core/errors/react'
import { present } from '@/core/json'
import { useOperations, useWatch } from '@/platform/container/react'
import type { ChatGif } from '../domain/chat_gif'
import type { ChatMessage } from '../domain/chat_message'
import { compose, type MessageContent } from '../domain/outgoing_message'
import { chatHistoryProvider } from './chat_history'
import { chatOutboxProvider } from './chat_outbox'
import { chatSignalsProvider } from './chat_signals'
import { unsentWordsProvider } from './unsent_words'

export interface Draft {
  readonly text: string
  /** The message that the text is to take the place of. */
  readonly editing: ChatMessage | undefined
  /** The id of the message that is to be answered. */
  readonly answered: string | undefined
  readonly field: RefObject<HTMLTextAreaElement | null>
  write(text: string): void
  /** Null while there is nothing to send. */
  readonly send: (() => Promise<unknown>) | null
  sendGif(gif: ChatGif): Promise<unknown>
  sendPhoto(photo: Blob): Promise<unknown>
  edit(message: ChatMessage): void
  stopEditing(): void
  answer(message: ChatMessage): void
  stopAnswering(): void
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
  const words = useWatch(unsentWordsProvider(conversationId))
  const unsent = useOperations(unsentWordsProvider(conversationId))
  const [correction, setCorrection] = useState<Correction>()
  const [answered, setAnswered] = useState<string>()
  const [isSaving, setIsSaving] = useState(false)

  /** True when the phone has it. */
  const put = async (content: MessageContent) => {
    setAnswered(undefined)
    const message = compose(conversationId, present({ ...content, replyToId: answered }))
    const isKept = await runUserAction(() => outbox.add(message))
    if (!isKept) setAnswered(since => since ?? answered)
    return isKept
  }

  const send = async () => {
    // At once: whatever is typed from now on belongs to the next message.
    unsent.write('')
    if (!(await put({ text: words.trim() }))) unsent.takeBack(words)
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

  // The same functions each time: no message is drawn again while somebody types.
  const { edit, answer } = useMemo(() => {
    // Phones open the keyboard only within the tap, and this page is out of reach until its sheet has gone.
    const begin = (change: () => void) => {
      flushSync(change)
      field.current?.focus()
    }
    return {
      edit: (message: ChatMessage) => begin(() => setCorrection({ message, text: message.text ?? '' })),
      answer: ({ id }: ChatMessage) =>
        begin(() => {
          setCorrection(undefined)
          setAnswered(id)
        }),
    }
  }, [])

  const text = correction?.text ?? words
  return {
    text,
    editing: correction?.message,
    answered: correction ? undefined : answered,
    field,
    write(next) {
      if (correction) setCorrection({ ...correction, text: next })
      else unsent.write(next)
      void signals.typing()
    },
    send: isSaving || text.trim() === '' ? null : () => (correction ? correct(correction) : send()),
    sendGif: gif => put({ gif }),
    sendPhoto: photo => put({ pickedPhoto: photo }),
    edit,
    stopEditing: () => setCorrection(undefined),
    answer,
    stopAnswering: () => setAnswered(undefined),
  }
}
