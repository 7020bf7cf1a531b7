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
  readonly isBusy: boolean
  write(text: string): void
  /** Null while there is nothing to send. */
  readonly send: (() => Promise<unknown>) | null
  sendGif(gif: ChatGif): Promise<unknown>
  sendPhoto(photo: Blob): Promise<unknown>
  edit(message: ChatMessage): void
  stopEditing(): void
}

/** What the member is writing in a conversation, until it is sent. */
export function useDraft(conversationId: string): Draft {
  const { runUserAction } = useUserActions()
  const outbox = useOperations(chatOutboxProvider)
  const history = useOperations(chatHistoryProvider(conversationId))
  const signals = useOperations(chatSignalsProvider(conversationId))
  const field = useRef<HTMLTextAreaElement>(null)
  const [text, setText] = useState('')
  const [editing, setEditing] = useState<ChatMessage>()
  const [isBusy, setIsBusy] = useState(false)

  const send = async () => {
    setIsBusy(true)
    const words = text.trim()
    const hasWorked = await runUserAction(() =>
      editing ? history.edit(editing, words) : outbox.add(compose(conversationId, { text: words })),
    )
    setIsBusy(false)
    if (!hasWorked) return
    if (editing && field.current && field.current.value !== text) {
      // Who has gone on correcting has not finished.
      setEditing(now => (now === editing ? { ...editing, text: words } : now))
      return
    }
    // What was typed meanwhile stays.
    setText(now => (now.startsWith(text) ? now.slice(text.length) : now))
    setEditing(now => (now === editing ? undefined : now))
  }

  // The same function each time: no message is drawn again while somebody types.
  const edit = useCallback((message: ChatMessage) => {
    // Phones open the keyboard only within the tap, and this page is out of reach until its sheet has gone.
    flushSync(() => {
      setEditing(message)
      setText(message.text ?? '')
    })
    field.current?.focus()
  }, [])

  return {
    text,
    editing,
    field,
    isBusy,
    write(next) {
      setText(next)
      void signals.typing()
    },
    send: isBusy || text.trim() === '' ? null : send,
    sendGif: gif => outbox.add(compose(conversationId, { gif })),
    sendPhoto: photo => outbox.add(compose(conversationId, { pickedPhoto: photo })),
    edit,
    stopEditing() {
      setEditing(undefined)
      setText('')
    },
  }
}
