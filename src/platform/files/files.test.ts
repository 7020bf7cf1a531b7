/*
 * Holds the files stored in IndexedDB, here simulated, against the files in memory: after the same
 * random operations, both must answer alike. The other tests then take away the database, the page
 * or the disk at a chosen moment, and expect the work either to be repeated unseen or to fail with
 * a `FileError` of the right kind. Each test starts with an empty factory, and the connections
 * opened through it are collected so that a test can close or intercept the one in use. Files
 * opened a second time have a scope of their own and act as another window would.
 */
import { forceCloseDatabase, IDBFactory, IDBObjectStore } from 'fake-indexeddb'
import 'fake-indexeddb/auto'
import fc from 'fast-check'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { createScope } from '../container/container'
import { type Files, filesProvider } from './files'
import { memoryFiles } from './memory_files'

const bytes = (text: string) => new TextEncoder().encode(text)
const text = (content?: Uint8Array) => content && new TextDecoder().decode(content)

/**
 * Grows over all tests and is never emptied, so the one in use is the last: `connections.at(-1)`.
 */
const connections: IDBDatabase[] = []

beforeEach(() => {
  const factory = new IDBFactory()
  const open = factory.open.bind(factory)
  // This listener is added before the caller can set its `onsuccess`, so a connection is listed
  // here by the time the database goes on with it.
  factory.open = (name, version) => {
    const request = open(name, version)
    request.addEventListener('success', () => connections.push(request.result))
    return request
  }
  vi.stubGlobal('indexedDB', factory)
})
// Spies sit on shared prototypes such as that of `IDBObjectStore` and would reach into the next
// test. The stubbed factory may stay, as the next test replaces it.
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/** The browser's storage, whose entries are its own properties, too. */
const pageStorage = () => {
  // Its own methods turn up in `Object.keys`, as stored entries do, so `notes.below` has to sort
  // them out by prefix. `hasOwn` keeps inherited names such as "toString" from passing for
  // entries.
  const storage = {
    getItem: (key: string) => (Object.hasOwn(storage, key) ? (storage as never)[key] : null),
    setItem: (key: string, value: string) => void Object.assign(storage, { [key]: value }),
    removeItem: (key: string) => void Reflect.deleteProperty(storage, key),
  }
  return storage
}

const openFiles = () => createScope().read(filesProvider)

test('whatever is done, both kinds of files hold the same', async () => {
  // Only the date stands still. The simulated database needs real timers to answer.
  vi.useFakeTimers({ toFake: ['Date'] })
  // Names that sort around the slash, and directories that begin like others.
  const names = ['b', 'x', '0', 'я']
  // Everything below "a" has keys from ["a/"] to ["a0"]. "a./" sorts before that range and "a0/"
  // after it, so removing "a" must leave both alone. "a/b" can be a file and a directory at once.
  const directory = fc.constantFrom('a', 'a/b', 'a/b/c', 'a.', 'a0', 'ab')
  const path = fc.tuple(directory, fc.constantFrom(...names)).map(parts => parts.join('/'))
  // The five other operations weigh 1 each, so half of the steps are single writes, and there is
  // mostly something to remove or overwrite.
  const operation = fc.oneof(
    { weight: 5, arbitrary: fc.record({ do: fc.constant('write' as const), path, content: fc.string() }) },
    fc.record({
      do: fc.constant('writeAll' as const),
      path: directory,
      contents: fc.dictionary(fc.constantFrom('b', 'x'), fc.string()),
    }),
    fc.record({ do: fc.constant('note' as const), path, words: fc.option(fc.string(), { nil: undefined }) }),
    fc.record({ do: fc.constant('remove' as const), path }),
    fc.record({ do: fc.constant('removeDirectory' as const), path: directory }),
    fc.record({ do: fc.constant('keepNewest' as const), path: directory, count: fc.nat(3) }),
  )
  // Files written together share one `modified`, and the index orders equals by key, thus by name.
  // In memory the order of writing counts, so the map is built with "b" before "x", whatever order
  // the dictionary has.
  const perform = async (files: Files, step: typeof operation extends fc.Arbitrary<infer T> ? T : never) => {
    if (step.do === 'write') await files.write(step.path, bytes(step.content))
    else if (step.do === 'writeAll')
      await files.writeAll(
        step.path,
        // Of those written together, the last by name counts as the newest.
        new Map(
          ['b', 'x'].flatMap(name => (name in step.contents ? [[name, bytes(step.contents[name]!)]] : [])),
        ),
      )
    else if (step.do === 'note') files.note(step.path, step.words)
    else if (step.do === 'keepNewest') await files.keepNewest(step.path, step.count)
    else await files[step.do](step.path)
  }
  // Descends through all directories, also those that exist only through a note. Names are sorted
  // because one kind lists them by key and the other by time of writing.
  const everything = async (files: Files, directory: string): Promise<unknown> => ({
    files: await Promise.all(
      (await files.list(directory))
        .sort()
        .map(async name => [name, text(await files.read(`${directory}/${name}`))]),
    ),
    together: await files.readAll(directory, names),
    notes: names.map(name => files.noted(`${directory}/${name}`)),
    directories: await Promise.all(
      (await files.directories(directory))
        .sort()
        .map(async name => [name, await everything(files, `${directory}/${name}`)]),
    ),
  })

  await fc.assert(
    fc.asyncProperty(fc.array(operation, { maxLength: 30 }), async steps => {
      // `beforeEach` runs once for the whole test, but each of the 50 sequences has to begin with
      // nothing stored.
      vi.stubGlobal('indexedDB', new IDBFactory())
      vi.stubGlobal('localStorage', pageStorage())
      const [stored, remembered] = [openFiles(), memoryFiles()]
      for (const step of steps) {
        // Gives each step a time of its own. Two writes within one millisecond would be ordered by
        // name in the database, but by writing in memory, and `keepNewest` would keep different
        // files.
        vi.setSystemTime(Date.now() + 1)
        await perform(stored, step)
        await perform(remembered, step)
      }
      for (const root of ['a', 'a.', 'a0', 'ab']) {
        expect(await everything(stored, root)).toEqual(await everything(remembered, root))
      }
    }),
    { numRuns: 50 },
  )
})

test.each([
  ['media', () => {}],
  [
    'media where no blobs are stored',
    () => {
      // Taken before the spy is set, or the replacement would call itself.
      const { put } = IDBObjectStore.prototype
      vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, file) {
        // The database tries this three times and then reports "unreadable", which makes `write`
        // store the bytes with their type beside them.
        if (file.content instanceof Blob) throw new DOMException('no blobs', 'UnknownError')
        return put.call(this, file)
      })
    },
  ],
])('%s are given back as they were', async (_, prepare) => {
  prepare()
  const files = openFiles()
  await files.write('media/voice', new Blob(['pip'], { type: 'audio/webm' }))
  expect(await files.open('media/voice')).toMatchObject({ size: 3, type: 'audio/webm' })
  expect(text(await files.read('media/voice'))).toBe('pip')
  expect(await files.open('media/nothing')).toBeUndefined()
})

test('media whose bytes are gone from the disk are unreadable, not half there', async () => {
  const files = openFiles()
  await files.write('media/film', new Blob(['pip']))
  // The slice that `open` takes to probe the first byte is a blob too, so it meets this refusal.
  vi.spyOn(Blob.prototype, 'arrayBuffer').mockRejectedValue(new DOMException('gone', 'NotFoundError'))
  await expect(files.open('media/film')).rejects.toMatchObject({ name: 'FileError', kind: 'unreadable' })
})

describe('a lost database opens again', () => {
  // A forced close fires `close`, and the connection is forgotten at once. A plain `close()` tells
  // nobody: the next transaction throws an `InvalidStateError`, and only then is the database
  // opened again.
  test.each([
    ['closed by the browser', () => forceCloseDatabase(connections.at(-1) as never), 'kept'],
    ['closed without a word', () => connections.at(-1)!.close(), 'kept'],
    [
      'closed before it could answer',
      () => {
        const connection = connections.at(-1)!
        const begin = connection.transaction.bind(connection)
        // This listener comes before the one of the database and swallows the completion, so only
        // the `close` event can end the wait.
        vi.spyOn(connection, 'transaction').mockImplementationOnce((...wanted) => {
          const unanswered = begin(...wanted)
          unanswered.addEventListener('complete', event => event.stopImmediatePropagation())
          forceCloseDatabase(connection as never)
          return unanswered
        })
      },
      'kept',
    ],
    [
      'deleted with the data of the site',
      () =>
        new Promise(deleted => {
          // Succeeds only because the open connection closes itself on `versionchange`; otherwise
          // the deletion would stay blocked.
          indexedDB.deleteDatabase('tavo').onsuccess = deleted
        }),
      undefined,
    ],
  ])('%s', async (_, lose, kept) => {
    const files = openFiles()
    await files.write('a/old', bytes('kept'))
    await lose()
    await files.write('a/new', bytes('new'), { durable: true })
    expect(text(await files.read('a/old'))).toBe(kept)
    expect(text(await files.read('a/new'))).toBe('new')
  })
})

test('a page that was left holds up no other, and goes on when it comes back', async () => {
  const page = new EventTarget()
  // Has to come before the files are opened, since the database starts listening for `pagehide`
  // when it is constructed.
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
  const files = openFiles()
  await files.write('a/b', bytes('old'))
  const connection = connections.at(-1)!
  const begin = connection.transaction.bind(connection)
  vi.spyOn(connection, 'transaction').mockImplementationOnce((...wanted) => {
    // The microtask runs once the transaction is registered as running, but before it can
    // complete, so leaving the page aborts it.
    queueMicrotask(() => page.dispatchEvent(Object.assign(new Event('pagehide'), { persisted: true })))
    return begin(...wanted)
  })
  // Added after the listener of the database, so the transaction is already aborted when this
  // resolves.
  const left = new Promise(done => page.addEventListener('pagehide', done))
  const writing = files.write('a/b', bytes('new'))
  await left
  // Would wait for ever if the page that was left still held its transaction; the old text shows
  // that nothing of it took effect.
  expect(text(await openFiles().read('a/b'))).toBe('old')
  page.dispatchEvent(new Event('pageshow'))
  await writing
  expect(text(await files.read('a/b'))).toBe('new')
})

test('what a newer build has added to the database is no hindrance', async () => {
  await openFiles().write('a/b', bytes('kept'))
  await new Promise(opened => {
    // Afterwards, opening with version 1 fails with a `VersionError`, and the database is opened
    // without a version instead.
    const request = indexedDB.open('tavo', 2)
    request.onupgradeneeded = () => void request.result.createObjectStore('news')
    request.onsuccess = () => opened(request.result.close())
  })
  expect(text(await openFiles().read('a/b'))).toBe('kept')
})

const refuse = (name: string) => () => {
  throw new DOMException('no', name)
}

// The kind depends on how far it came: "refused" without a connection, whatever was thrown, and
// otherwise "full" or "unreadable".
test.each([
  [
    'a full phone',
    'full',
    () => vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(refuse('QuotaExceededError')),
  ],
  [
    'a damaged disk',
    'unreadable',
    () => vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(refuse('UnknownError')),
  ],
  [
    'a browser that keeps nothing',
    'refused',
    () => vi.spyOn(indexedDB, 'open').mockImplementation(refuse('SecurityError')),
  ],
  ['a browser without a database', 'refused', () => vi.stubGlobal('indexedDB', undefined)],
])('%s fails as "%s", and works again afterwards', async (_, kind, breakIt) => {
  const factory = indexedDB
  const files = openFiles()
  breakIt()
  await expect(files.write('a/b', bytes('x'))).rejects.toMatchObject({ name: 'FileError', kind })
  vi.restoreAllMocks()
  vi.stubGlobal('indexedDB', factory)
  // The same files must recover: a failed opening that was remembered would fail this write too.
  await files.write('a/b', bytes('x'))
  expect(text(await files.read('a/b'))).toBe('x')
})
