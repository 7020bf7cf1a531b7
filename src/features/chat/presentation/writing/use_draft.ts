import { type RefObject, useMemo, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useUserActions } from '@/core/errors/react'
import { present } from '@/core/json'
import { chatWordsProvider } from '@/core/outbox/half_written'
import { useWords } from '@/core/outbox/use_words'
import { useOperations, useWatch } from '@/platform/container/react'
import { useUnfinished } from '@/platform/page/use_unfinished'
import type { ChatGif } from '../../domain/chat_gif'
import type { ChatMessage } from '../../domain/chat_message'
import type { MessageContent } from '../../domain/outgoing_message'
import { chatSignalsProvider } from '../conversation/chat_signals'
import { chatOutboxProvider } from './chat_outbox'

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
  const outbox = useWatch(chatOutboxProvider)
  const signals = useOperations(chatSignalsProvider(conversationId))
  const field = useRef<HTMLTextAreaElement>(null)
  const [words, draft] = useWords(chatWordsProvider(conversationId))
  const [correction, setCorrection] = useState<Correction>()

  useUnfinished(correction !== undefined && correction.text !== correction.message.text)

  const sendWords = () =>
    draft.send(({ text, answers }) =>
      outbox.send(present({ conversationId, text: text.trim(), replyToId: answers?.id })),
    )

  /** A picture answers what the words were to answer, and leaves the words in the field. */
  const sendPicture = async (put: (content: MessageContent) => Promise<void>) => {
    const { answers } = words
    draft.answer(undefined)
    const isKept = await runUserAction(() => put(present({ conversationId, replyToId: answers?.id })))
    if (!isKept) draft.takeBack({ text: '', answers })
  }

  const correct = async ({ message, text }: Correction) => {
    setCorrection(undefined)
    const isKept =
      text.trim() === message.text || (await runUserAction(() => outbox.correct(message, text.trim())))
    if (!isKept) setCorrection(since => since ?? { message, text })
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
          draft.answer({ id })
        }),
    }
  }, [draft])

  const text = correction?.text ?? words.text
  return {
    text,
    editing: correction?.message,
    answered: correction ? undefined : words.answers?.id,
    field,
    write(next) {
      if (correction) setCorrection({ ...correction, text: next })
      else draft.write(next)
      void signals.typing()
    },
    send: text.trim() === '' ? null : () => (correction ? correct(correction) : sendWords()),
    sendGif: gif => sendPicture(content => outbox.send({ ...content, gif })),
    sendPhoto: photo => sendPicture(content => outbox.sendPhoto(content, photo)),
    edit,
    stopEditing: () => setCorrection(undefined),
    answer,
    stopAnswering: () => draft.answer(undefined),
  }
}
