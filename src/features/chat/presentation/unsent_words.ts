import { localStoreProvider } from '@/core/storage/account_stores'
import type { LocalStore } from '@/core/storage/local_store'
import { Controller, controllerFamily } from '@/platform/container/container'

/**
 * What is half written in a conversation, wherever its field is open. It stays on the phone: another page, a new start
 * or an update takes nothing of it. Kept with each change, so that words are never both here and among the sent ones.
 */
class UnsentWords extends Controller<string> {
  constructor(
    private readonly store: LocalStore,
    private readonly entry: string,
  ) {
    super(String(store.noted(entry)?.words ?? ''))
  }

  write(words: string) {
    this.store.note(this.entry, words ? { words } : undefined)
    this.state = words
  }

  /** These were not sent after all. They come before what was written since. */
  takeBack(words: string) {
    this.write(this.state ? `${words}\n${this.state}` : words)
  }
}

export const unsentWordsProvider = controllerFamily(
  'unsentWords',
  (ref, conversationId: string) =>
    new UnsentWords(ref.watch(localStoreProvider), `chat.unsent/${conversationId}`),
  // A message may come back when its page has long been left.
  { keepAlive: true },
)
