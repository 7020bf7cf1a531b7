/*
 * Checks that a note made while the journal is still storing or dropping the same parcel outlives
 * that work, and is what the next start reads.
 */
import { expect, test } from 'vitest'
import { memoryFiles } from '@/platform/files/memory_files'
import { LocalStore } from '../storage/local_store'
import { ParcelJournal, type StoredParcel } from './parcel_journal'

const parcel: StoredParcel = {
  id: 'a',
  kind: 'message',
  line: 'chat',
  sentAt: new Date(),
  content: {},
  files: {},
}

test.each<[string, (journal: ParcelJournal) => Promise<void>]>([
  ['stores', journal => journal.keep({ ...parcel, doubtfulSince: new Date() })],
  ['forgets', journal => journal.drop('a')],
])('what is taken back while the phone still %s it stays so, though the page ends then', async (_, work) => {
  const store = new LocalStore(memoryFiles(), 'me')
  const journal = new ParcelJournal(store)
  await journal.keep(parcel)
  const working = work(journal)
  // Must come before the await: `keep` and `drop` look at the notes once the store has answered,
  // and would otherwise be finished already.
  journal.note('a', { ...parcel, isWithdrawn: true })
  await working
  // A new journal shares only the store, as after a restart.
  expect(await new ParcelJournal(store).read()).toMatchObject([{ id: 'a', isWithdrawn: true }])
})
