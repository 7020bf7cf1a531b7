/*
 * Checks that a parcel or half-written words noted with a higher `version` than this build reads
 * are neither used nor lost. Each test makes a store in memory, puts data there as another build
 * would, opens a `ParcelJournal` or a `HalfWritten` on it, and compares what the store holds
 * afterwards. Words that no build can read are the contrast: they are reported, and the field
 * starts empty.
 */
import { expect, test } from 'vitest'
import { memoryFiles } from '@/platform/files/memory_files'
import { collectReports } from '../auth/testing'
import type { JsonObject } from '../json'
import { LocalStore } from '../storage/local_store'
import { HalfWritten } from './half_written'
import { fileOf, ParcelJournal } from './parcel_journal'

const phone = () => new LocalStore(memoryFiles(), 'sent/mira')
const sentAt = '2027-01-02T08:00:00.000Z'
const parcel = { id: '7', kind: 'message', line: 'chat 1', sentAt, files: ['photo'], content: { text: 'No' } }
const later = { ...parcel, version: 2, mustNotBeSent: true }

test.each<[string, (store: LocalStore) => unknown]>([
  ['stored', store => store.write('durable:parcel.7', later, { durable: true })],
  ['noted, as on a full phone', store => store.note('parcels', { 7: later })],
  [
    'noted after it was stored in a form that this build knows',
    async store => {
      // The note is the newer of the two, so it has to replace the stored entry of version 1, not
      // the other way round.
      await store.write('durable:parcel.7', { ...parcel, version: 1 }, { durable: true })
      store.note('parcels', { 7: later })
    },
  ],
])('a parcel of a later form waits whole for the build that knows it: %s', async (_, leave) => {
  const store = phone()
  await store.keepFile(fileOf('7', 'photo'), new Blob(['photo']))
  await leave(store)
  const journal = new ParcelJournal(store)
  expect(await journal.read()).toEqual([])
  expect(await store.read('durable:parcel.7')).toEqual(later)
  expect(await store.keptFiles('')).toEqual(['7.photo'])
  expect(journal.hasNotes, 'so that it can be sealed').toBe(false)
})

test('words of a later form wait beside those of an older build, and come back before them', () => {
  const store = phone()
  const noted = () => store.noted('chat')
  const words: JsonObject = { version: 2, words: 'Of the later build', isSecret: true }
  store.note('chat', words)
  const older = new HalfWritten(store, 'chat')
  expect(older.state.text).toBe('')
  older.write('Sent')
  // An empty field leaves nothing of this build to note, so the later build's object stands there
  // alone again, with its `isSecret`.
  older.write('')
  expect(noted()).toEqual(words)

  older.write('Written since')
  // To the later build, its own form is as good as this one is here.
  store.note('chat', { ...noted(), later: { ...words, version: 1 } })
  // Read as version 1, the words under `later` are joined before those of this build. Nothing is
  // held back any more, so emptying the field clears the whole note.
  const again = new HalfWritten(store, 'chat')
  expect(again.state.text).toBe('Of the later build\nWritten since')
  again.write('')
  expect(noted()).toBeUndefined()
})

test('words that nobody can read leave their field empty, and it can be used', () => {
  const reports = collectReports()
  const store = phone()
  store.note('chat', { words: { lines: ['Hello'] } })
  const words = new HalfWritten(store, 'chat')
  expect([words.state.text, reports.length]).toEqual(['', 1])
  words.write('Hi')
  expect(new HalfWritten(store, 'chat').state.text).toBe('Hi')
})
