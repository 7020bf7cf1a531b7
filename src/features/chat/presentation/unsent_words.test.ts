/*
 * Checks that unsent words are stored with each change, reach listeners, and are joined with words
 * that come back.
 */
import { expect, test } from 'vitest'
import { localStoreProvider } from '@/core/storage/account_stores'
import { FileStore } from '@/core/storage/local_store'
import { createScope, override } from '@/platform/container/container'
import { memoryFiles } from '@/platform/files/memory_files'
import { unsentWordsProvider } from './unsent_words'

test('what is half written outlasts the app, is the same in each field, and gives way to what comes back', () => {
  const store = new FileStore(memoryFiles(), 'me')
  // Each call makes a new scope over the same store, which stands for a restart of the app.
  const start = () => createScope({ overrides: [override(localStoreProvider, () => store)] })
  const chat = unsentWordsProvider('chat')
  start().read(chat.controller).write('Hello')
  const app = start()
  const seen: string[] = []
  app.listen(chat, words => seen.push(words))
  const words = app.read(chat.controller)
  expect(app.read(chat)).toBe('Hello')
  words.write('')
  words.write('Are you')
  words.takeBack('Hello')
  // The greeting that was there at the start is not reported, only changes are. The words taken
  // back come first, on a line of their own.
  expect(seen).toEqual(['', 'Are you', 'Hello\nAre you'])
  expect(start().read(chat)).toBe('Hello\nAre you')
  words.write('')
  // Empty words remove the entry instead of storing an empty one.
  expect(store.noted('chat.unsent/chat')).toBeUndefined()
})
