import { type Dispatch, type SetStateAction, useCallback, useRef, useState } from 'react'
import { localStoreProvider } from '@/core/storage/account_stores'
import { useScope } from '@/platform/container/react'

/**
 * What is half written stays on the phone: another page, a new start or an update takes nothing of it. Kept with each
 * change, so that words are never both here and among the sent ones.
 */
export function useUnsentWords(conversationId: string): [string, Dispatch<SetStateAction<string>>] {
  const scope = useScope()
  // That of the account whose words they are: it takes nothing any more once that account has gone.
  const [store] = useState(() => scope.read(localStoreProvider))
  const entry = `chat.unsent/${conversationId}`
  const [words, setWords] = useState(() => String(store.noted(entry)?.words ?? ''))
  const newest = useRef(words)

  const change = useCallback<Dispatch<SetStateAction<string>>>(
    next => {
      newest.current = typeof next === 'function' ? next(newest.current) : next
      store.note(entry, newest.current ? { words: newest.current } : undefined)
      setWords(newest.current)
    },
    [store, entry],
  )
  return [words, change]
}
