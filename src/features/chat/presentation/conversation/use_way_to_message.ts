import { useCallback, useEffect, useRef, useState } from 'react'
import type { ChatMessage } from '../../domain/chat_message'
import type { ChatHistory } from './chat_history'

/** A message that the member wants to see where it stands. Another object each time that they do. */
export interface SoughtMessage {
  readonly id: string
}

/** Leads to any message of the conversation, however far above it lies. Who writes meanwhile wants to see that instead. */
export function useWayToMessage(history: Pick<ChatHistory, 'loadBackTo'>, justSent: string | undefined) {
  const [sought, setSought] = useState<SoughtMessage>()
  /** Ends with the page, and when something else is wanted. */
  const search = useRef<AbortController>(undefined)
  useEffect(() => () => search.current?.abort(), [])
  useEffect(() => {
    if (justSent !== undefined) search.current?.abort()
  }, [justSent])
  const show = useCallback(
    async ({ id }: ChatMessage) => {
      search.current?.abort()
      search.current = new AbortController()
      const { signal } = search.current
      await history.loadBackTo(id, signal)
      if (!signal.aborted) setSought({ id })
    },
    [history],
  )
  return { sought, show }
}
