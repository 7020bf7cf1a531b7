import { type Dispatch, type SetStateAction, useCallback, useEffect, useState } from 'react'
import { reporter } from '@/core/errors/reporter'
import { Json } from '@/core/json'
import { localStoreProvider } from '@/core/storage/account_stores'
import { useScope } from '@/platform/container/react'

/** What is half written stays on the phone: another page, a new start or an update takes nothing of it. */
export function useUnsentWords(conversationId: string): [string, Dispatch<SetStateAction<string>>] {
  const scope = useScope()
  // That of the account whose words they are: it takes nothing any more once that account has gone.
  const [store] = useState(() => scope.read(localStoreProvider))
  const entry = `durable:chat.unsent/${conversationId}`
  const [words, setWords] = useState<string>()

  useEffect(() => {
    let isHere = true
    const show = async () => {
      const kept = await store.read(entry)
      // Whoever writes already has begun anew.
      if (kept && isHere) setWords(since => since ?? Json.of(kept).text('words'))
    }
    show().catch(error => reporter.recordMessage(`half a message not read: ${error}`))
    return () => {
      isHere = false
    }
  }, [store, entry])

  useEffect(() => {
    if (words === undefined) return
    void (words ? store.write(entry, { words }) : store.remove(entry))
  }, [store, entry, words])

  const change = useCallback<Dispatch<SetStateAction<string>>>(
    next => setWords((since = '') => (typeof next === 'function' ? next(since) : next)),
    [],
  )
  return [words ?? '', change]
}
