/*
 * Checks `LocalStore` against files in memory: the names on disk, the bounds, the order of work,
 * and the different treatment of cache and durable keys. Several stores are often opened over the
 * same `files`, which stands for restarts of the app or for a disk that begins to fail. Tests of
 * pruning write first and then run the fake clock, since a store clears up by a delayed timer. The
 * last test puts `KeptAnswers` on top of a store.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { FileError } from '@/platform/files/database'
import type { Files } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { wait } from '@/platform/time/timers'
import { collectReports } from '../auth/testing'
import { KeptAnswers } from './kept_answers'
import { LocalStore } from './local_store'

let reports: string[]
beforeEach(() => {
  reports = collectReports()
})

const text = async (files: Files, path: string) => {
  const bytes = await files.read(path)
  return bytes && new TextDecoder().decode(bytes)
}
const write = (files: Files, path: string, content: string) =>
  files.write(path, new TextEncoder().encode(content))

/** A disk on which one operation fails. */
const broken = (files: Files, operation: keyof Files): Files => ({
  ...files,
  // Replaces one operation and leaves the others working on the same files, so a healthy store can
  // prepare what a failing one then meets.
  [operation]: async () => {
    throw new FileError('full', 'no room')
  },
})

test('every version of the app finds what another one stored', async () => {
  const files = memoryFiles()
  const store = new LocalStore(files, 'd')
  await store.write('me', { a: 1 })
  await store.write('durable:pip', { name: 'Аня' }, { durable: true })
  await store.keepFile('chat-photo-1.jpg', new Blob(['photo']))
  // These names are a contract with data already on phones: `me` is `bWU=` in base64, stored
  // without its padding. A new way of naming would lose the old entries.
  expect(await text(files, 'd/bWU.json')).toBe('{"a":1}')
  expect(await text(files, 'd/durable/ZHVyYWJsZTpwaXA.json')).toBe('{"name":"Аня"}')
  expect(await text(files, 'd/files/chat-photo-1.jpg')).toBe('photo')

  // Its UTF-8 bytes give `0L/QvtC40YHQuj8+` in base64, so both letters that need replacing occur:
  // the file is `0L_QvtC40YHQuj8-.json`, and `keys` has to turn that back.
  await store.write('поиск?>', {})
  expect((await store.keys('')).sort()).toEqual(['me', 'поиск?>'])
  expect(await store.keys('m')).toEqual(['me'])
  expect(await store.keys('durable:p')).toEqual(['durable:pip'])
  expect(await store.keptFiles('chat-')).toEqual(['chat-photo-1.jpg'])
})

test.each(['', '.hidden', 'a/b', '../me.json'])('a kept file cannot be named "%s"', async name => {
  const store = new LocalStore(memoryFiles(), 'd')
  await expect(store.keepFile(name, new Blob())).rejects.toThrow('Invalid stored filename')
  await expect(store.deleteKeptFile(name)).rejects.toThrow('Invalid stored filename')
})

test.each(['{', '[1]', 'null', '"text"', ''])(
  'a damaged entry, %j, is dropped from the cache and kept in a journal',
  async damage => {
    const files = memoryFiles()
    const store = new LocalStore(files, 'd')
    await write(files, 'd/bWU.json', damage)
    await write(files, 'd/durable/ZHVyYWJsZTpwaXA.json', damage)
    // A damaged cache entry reads as absent and its file is removed. The durable one fails at its
    // caller and stays on disk, since it may hold what exists nowhere else.
    expect(await store.read('me')).toBeUndefined()
    expect(await files.list('d')).toEqual([])
    await expect(store.read('durable:pip')).rejects.toMatchObject({ name: 'FormatError' })
    expect(await files.list('d/durable')).toHaveLength(1)
  },
)

test('a disk that fails costs the cache its entry, and tells whoever needs the entry to last', async () => {
  const files = memoryFiles()
  await new LocalStore(files, 'd').write('me', { a: 1 })

  const full = new LocalStore(broken(files, 'write'), 'd')
  await full.write('me', { a: 2 })
  expect(reports).toEqual(['not kept on the phone: me: FileError: full: no room'])
  await expect(full.write('durable:pip', {}, { durable: true })).rejects.toMatchObject({ kind: 'full' })
  expect(await full.read('me')).toEqual({ a: 1 })

  const unreadable = new LocalStore(broken(files, 'read'), 'd')
  expect(await unreadable.read('me')).toBeUndefined()
  await expect(unreadable.read('durable:pip')).rejects.toMatchObject({ name: 'FileError' })
  // A failed read is no proof of damage, so the entry stays on the disk for a later try.
  expect(await files.list('d')).toHaveLength(1)

  const stuck = new LocalStore(broken(files, 'remove'), 'd')
  await stuck.remove('me')
  await expect(stuck.remove('durable:pip')).rejects.toMatchObject({ name: 'FileError' })
})

/** The phone clears up some time after it has written. */
function fakeTime() {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
}

test('the newest 300 entries stay, also when each run of the app writes only a few', async () => {
  const files = memoryFiles()
  fakeTime()
  // Each call opens a new store, as a start of the app does. Its count of writes begins afresh,
  // and so its first write already plans a pruning.
  const shortRun = async (from: number, to: number) => {
    const store = new LocalStore(files, 'd')
    for (let n = from; n < to; n++) await store.write(`n${n}`, {})
    await vi.runAllTimersAsync()
    return store
  }
  for (let n = 0; n < 320; n++) await write(files, `d/${btoa(`n${n}`).replaceAll('=', '')}.json`, '{}')
  await write(files, 'd/durable/eA.json', '{}')
  await write(files, 'd/files/photo', '')

  const store = await shortRun(1000, 1001)
  // 320 old entries and the new one make 321; the 21 oldest, `n0` to `n20`, go. That leaves `n21`
  // to `n319`, which are 299, and `n1000`.
  expect((await store.keys('')).sort()).toEqual([...range(21, 320), 'n1000'].sort())
  await shortRun(2000, 2051)
  expect(await store.keys('')).toHaveLength(300)
  expect(await files.list('d/durable')).toHaveLength(1)
  expect(await files.list('d/files')).toHaveLength(1)
})
/**
 * `to` itself is left out. The test above may use this constant, since its body runs after the
 * module has been loaded.
 */
const range = (from: number, to: number) => Array.from({ length: to - from }, (_, at) => `n${from + at}`)

test('a crowd of records pushes nothing else out, and has its own bound', async () => {
  fakeTime()
  const files = memoryFiles()
  const store = new LocalStore(files, 'd')
  await store.write('me', { a: 1 })
  const page = (from: number) =>
    new Map(Array.from({ length: 20 }, (_, at) => [`n${from + at}`, { n: from + at }] as const))
  // A page counts as 20 writes: the first page plans a pruning, and then each third one, when 50
  // has fallen to 30, 10 and -10. The fake clock stands still meanwhile, so all 2000 records are
  // there until the timers run.
  for (let from = 0; from < 2000; from += 20) await store.keepRecords('post', page(from), 400)
  await vi.runAllTimersAsync()
  // This is the oldest entry of all, yet it stays: records are counted in their own directory,
  // `d/records/post`, and not with the other keys.
  expect(await store.read('me')).toEqual({ a: 1 })
  expect(await files.list('d/records/post')).toHaveLength(400)
  const kept = async () => Object.fromEntries(await store.keptRecords('post', ['n1999', 'n0', 'n1998']))
  expect(await kept()).toEqual({ n1999: { n: 1999 }, n1998: { n: 1998 } })
  await store.forgetRecord('post', 'n1999')
  expect(await kept()).toEqual({ n1998: { n: 1998 } })
})

test('operations on one key take effect in the order of the calls, whatever the disk does', async () => {
  const files = memoryFiles()
  let writes = 0
  const uneven: Files = {
    ...files,
    async write(path, content) {
      const n = ++writes
      // The first write waits 10 ms and the second 0, so without turns by key the later one would
      // overtake the earlier.
      await wait(20 - 10 * n)
      if (n === 2) throw new FileError('full', 'no room')
      return files.write(path, content)
    },
  }
  const store = new LocalStore(uneven, 'd')
  const done = await Promise.allSettled([
    store.write('durable:x', { n: 1 }, { durable: true }),
    store.read('durable:x'),
    store.write('durable:x', { n: 2 }, { durable: true }),
    store.read('durable:x'),
    store.write('durable:x', { n: 3 }, { durable: true }),
    store.remove('durable:x'),
    store.read('durable:x'),
  ])
  // In the order of the calls: the failed second write leaves `{ n: 1 }` for the read after it and
  // doesn't block the queue. The last read finds nothing, because the removal before it waited for
  // the third write.
  expect(done.map(end => (end.status === 'fulfilled' ? end.value : 'failed'))).toEqual([
    undefined,
    { n: 1 },
    'failed',
    { n: 1 },
    undefined,
    undefined,
    undefined,
  ])
})

test.each([
  ['the same build', { build: '1+1', answer: { a: 1 } }, 1],
  ['another build', { build: '1+2', answer: { a: 1 } }, undefined],
  ['no build', { answer: { a: 1 } }, undefined],
  ['a list', { build: '1+1', answer: [{ a: 1 }] }, undefined],
  ['nothing', undefined, undefined],
])('an answer kept by %s', async (_, record, read) => {
  const store = new LocalStore(memoryFiles(), 'd')
  if (record) await store.write('me', record)
  const answers = new KeptAnswers(store, '1+1')
  // The reader is called if the build matches and the answer is an object. In the other cases it
  // is passed over, so an older form can't make it throw.
  expect(await answers.read('me', json => json.integer('a'))).toBe(read)
  await answers.keep('me', { a: 2 })
  expect(await answers.read('me', json => json.integer('a'))).toBe(2)
})
