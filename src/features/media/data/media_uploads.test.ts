/*
 * Runs photo uploads through a started service, and in the last table through a scripted network,
 * to check that a file reaches the service once however the upload is disturbed. A test makes a
 * phone with `newPhone`, starts the app on it, and hands that start a fetch or file store that
 * cuts, hangs or acts at a chosen request. What a phone has kept outlives each start, so a second
 * start plays the restart. Afterwards the service's own request log and the stored bytes are
 * compared with the photo. The service is shared by the tests, so those that count requests clear
 * its log first.
 */
import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { loginOf } from '@/core/auth/login'
import { sessionUserIdProvider } from '@/core/auth/session'
import { collectReports, loginFor, MemorySecrets, storageOn } from '@/core/auth/testing'
import { appConfigProvider } from '@/core/config/app_config'
import type { ApiException } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { sentStoreProvider } from '@/core/outbox/outboxes'
import { apiClientProvider } from '@/core/providers'
import { afterAllTime, startPhone } from '@/core/testing'
import { createScope, override, type Scope } from '@/platform/container/container'
import { type Files, filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { type Fetch, fetchProvider, fetchTransport } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { uploadTransportProvider } from '@/platform/http/upload_transport'
import type { Size } from '@/platform/photos/photo_edit'
import { measure } from '../../../../service/areas/media/media_files'
import { type Service, startService } from '../../../../service/service'
import type { PreparedMedia } from '../domain/prepared_media'
import { readVisualMedia } from '../domain/visual_media'
import { mediaUploadsProvider } from './media_uploads'

let service: Service
let bytes: Buffer<ArrayBuffer>
let size: Size
let reports: string[]
const keptAs = 'chat-photo-1'
/**
 * Read from a scope without overrides, so control calls and downloads get past the broken fetches
 * that the tests give to the app.
 */
const fetch = createScope().read(fetchProvider)

beforeAll(async () => {
  service = await startService()
  bytes = await readFile(new URL('../../../../service/content/portraits/01.webp', import.meta.url))
  size = (await measure(bytes, 'image/webp'))!
  // Rounded up, so that the photo makes four parts and not a small fifth: 10 bytes would go as 3,
  // 3, 3 and 1.
  await control('PUT', 'media', { partSizeBytes: Math.ceil(bytes.length / 4) })
})
afterAll(() => service.close())
beforeEach(() => {
  reports = collectReports()
})
afterEach(() => {
  // The last table runs on fake timers, which would leave real requests and waits hanging.
  vi.useRealTimers()
})

async function control(method: string, what: string, body?: object) {
  const answer = await fetch(`${service.address}/control/${what}`, {
    method,
    ...(body && { headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) }),
  })
  return answer.json()
}

/** The same photo as the compressor gives it, or the store after a restart: another object each time. */
function photo(changes: Partial<PreparedMedia> = {}): PreparedMedia {
  // `MediaUploads` remembers arrived files by their Blob. A new Blob hides that memory, so only
  // the journal can tell that the file is known.
  const file = { content: new Blob([bytes], { type: 'image/webp' }), ...size }
  const sha256 = createHash('sha256').update(bytes).digest('hex')
  return { kind: 'image', file, sha256, thumbnail: file, blurhash: 'U6FEW9?F0002%L', ...changes }
}

/** The phone of somebody new, with a photo in the store. Each call starts the app again on what it has kept. */
async function newPhone() {
  // The secrets and `files` are made once per phone and shared by all its starts: they are what
  // survives a restart.
  const secrets = new MemorySecrets()
  const member = await control('POST', 'members', {})
  await storageOn(secrets).storeLogin(loginOf(member), { isCurrent: true })
  const files = memoryFiles()
  const userId: string = member.userId
  const start = async (throughFetch: Fetch = fetch, throughFiles: Files = files) => {
    const { scope, ...phone } = startPhone(
      secrets,
      override(appConfigProvider, () => ({ apiBase: service.address })),
      override(filesProvider, () => throughFiles),
      override(fetchProvider, () => throughFetch),
      override(uploadTransportProvider, () => fetchTransport(throughFetch, 5_000)),
    )
    // The login is restored from the secrets asynchronously.
    await vi.waitUntil(() => scope.read(sessionUserIdProvider), { interval: 2 })
    const uploads = mediaUploadsProvider(userId)
    // Disposing of the provider aborts its requests to the storage, so the uploads are held by a
    // listener while the test uses them.
    scope.subscribe(uploads, () => {})
    return { ...phone, scope, uploads: scope.read(uploads) }
  }
  const { scope } = await start()
  await scope.read(sentStoreProvider(userId)).keepFile(keptAs, photo().file.content)
  scope.dispose()
  return { start, files, userId }
}

interface Logged {
  method: string
  path: string
  status: number
  headers: Record<string, string>
}

async function requests(method: string, start: string): Promise<Logged[]> {
  const all: Logged[] = await control('GET', 'requests')
  return all.filter(each => each.method === method && each.path.startsWith(start))
}

/** What the storage has taken: "medium/part". */
async function taken() {
  const all = await requests('PUT', '/media/')
  // Only parts that were answered with 200 count: "/media/m1/parts/2" becomes "m1/2".
  return all
    .filter(({ status }) => status === 200)
    .map(({ path }) => path.replace(/^\/media\/(.*)\/parts/, '$1'))
}

/**
 * The thumbnail goes first and then the four parts. Comparing with this list therefore checks the
 * order too, and that nothing arrived twice.
 */
const wholePhoto = (id: string) => ['thumbnail', '1', '2', '3', '4'].map(part => `${id}/${part}`)

async function stored(scope: Scope, mediaId: string) {
  const { url } = await scope
    .read(apiClientProvider)
    .getObject(path`/media/${mediaId}/access`, readVisualMedia)
  return Buffer.from(await (await fetch(url, {})).arrayBuffer())
}

test.each(['before', 'after'])(
  'a network that is cut %s the third part arrived costs that part alone',
  async moment => {
    const { start } = await newPhone()
    await control('DELETE', 'requests')
    let parts = 0
    const { scope, uploads } = await start(async (url, init) => {
      // The thumbnail's path has no digit after "parts/", so it is not counted. The count goes on
      // rising, so only one request is cut and the next try gets through.
      const isCut = /parts\/\d/.test(url) && ++parts === 3
      if (isCut && moment === 'before') throw new TypeError('cut')
      const answer = await fetch(url, init)
      // The storage has the part by now, but the app sees the same error as if it had not. Sending
      // it again would show up twice in `taken`.
      if (isCut) throw new TypeError('cut')
      return answer
    })
    // Both taps share this object: the second waits for the first one's turn and gets its id
    // without a request.
    const one = photo()
    const progress: number[] = []
    // Two taps.
    const [id, same] = await Promise.all([
      uploads.upload(one, { onProgress: fraction => progress.push(fraction) }),
      uploads.upload(one),
    ])
    expect(same).toBe(id)
    expect(await taken()).toEqual(wholePhoto(id))
    expect(await stored(scope, id)).toEqual(bytes)
    expect(progress.at(-1)).toBe(1)
  },
)

/** The phone is switched off in the middle of the n-th thing that the app does. */
class LastMoment {
  readonly come: Promise<string>
  /**
   * Does nothing until the constructor puts the promise's `resolve` here, which happens at once,
   * as a promise runs its function immediately.
   */
  #come = (_: string) => {}
  #steps = 0

  constructor(private readonly step: number) {
    this.come = new Promise(resolve => {
      this.#come = resolve
    })
  }

  /**
   * Each action has two moments, before it and after it. Step 1 stops the app before its first
   * action, step 2 once that is done but before the app learns of it.
   */
  async live<T>(act: () => Promise<T>): Promise<T> {
    await this.#pass()
    const result = await act()
    await this.#pass()
    return result
  }

  async #pass() {
    // With step 3, two passes go through and the third hangs. So does every later one, since the
    // count never falls.
    if (++this.#steps < this.step) return
    this.#come('switched off')
    // Never settles: an app that is switched off gets neither an answer nor an error that it could
    // handle.
    await new Promise(() => {})
  }
}

test('whenever the app is closed, its next start finishes the upload, and sends nothing twice', async () => {
  // Has no upper bound: the round in which the upload ends before its moment comes is the last.
  for (let step = 1; ; step++) {
    const { start, files } = await newPhone()
    await control('DELETE', 'requests')
    const end = new LastMoment(step)
    const first = await start((url, init) => end.live(() => fetch(url, init)), {
      ...files,
      // Writing to the phone counts as a step like a request does, so the app is also stopped
      // around its journal entries.
      write: (...file) => end.live(() => files.write(...file)),
    })
    const outcome = await Promise.race([end.come, first.uploads.upload(photo(), { keptAs })])
    first.scope.dispose()

    const next = await start()
    const id = await next.uploads.upload(photo(), { keptAs })
    // Sets, because a thumbnail may be sent again after a restart. The next check is stricter for
    // the numbered parts: exactly four in both lives together.
    expect(new Set(await taken()), `step ${step}`).toEqual(new Set(wholePhoto(id)))
    expect((await taken()).filter(part => !part.endsWith('thumbnail'))).toHaveLength(4)
    const declarations = await requests('POST', '/v1/media/uploads')
    // A declaration may be repeated when its answer was lost, but under the same key, by which the
    // service can tell that it is the same upload.
    expect(new Set(declarations.map(({ headers }) => headers['idempotency-key']))).toHaveLength(1)
    expect(await stored(next.scope, id)).toEqual(bytes)
    next.scope.dispose()
    if (outcome === 'switched off') continue

    expect(id, 'whoever wanted it was closed before noting it').toBe(outcome)
    // Shows that the steps were really counted. Ending at step 15 means 14 passes, which is seven
    // actions with two moments each; an app that went past `end` would finish at step 1.
    expect(step).toBeGreaterThan(14)
    return
  }
}, 300_000)

test.each<[string, Partial<PreparedMedia>, string]>([
  ['given up', {}, 'no answer'],
  ['refused', { sha256: '0'.repeat(64) }, 'media_rejected'],
])('an upload that is %s leaves nothing behind, and may begin anew', async (_, mistake, outcome) => {
  const { start, files, userId } = await newPhone()
  const journal = () => files.list(`sent/${userId}/durable`)
  const change = new AbortController()
  const { uploads } = await start((url, init) => {
    // By now the upload is declared and under way, so there is a journal entry that giving up has
    // to remove.
    if (url.includes('/parts/2') && outcome === 'no answer') change.abort()
    return fetch(url, init)
  })
  const options = { keptAs, signal: change.signal }
  await expect(uploads.upload(photo(mistake), options)).rejects.toThrow(outcome)
  expect(await journal()).toEqual([])
  // Without the signal, which stays aborted once it has been used.
  await uploads.upload(photo(), { keptAs })
  // After a success the entry stays, so that a later start finds the id again.
  expect(await journal()).toHaveLength(1)
})

test('an entry that cannot be read keeps nobody from uploading, and goes when its file goes', async () => {
  const { start, files, userId } = await newPhone()
  const { scope, uploads } = await start()
  await uploads.upload(photo(), { keptAs })
  const [entry] = await files.list(`sent/${userId}/durable`)
  await files.write(`sent/${userId}/durable/${entry}`, new TextEncoder().encode('{'))
  await uploads.upload(photo())
  await uploads.upload(photo(), { keptAs })
  // One report for the two uploads: the entry counts as none, and the new one is written over it.
  expect(reports).toEqual(['media upload journal entry unreadable: FormatError: not JSON'])

  await files.write(`sent/${userId}/durable/${entry}`, new TextEncoder().encode('{'))
  await scope.read(sentStoreProvider(userId)).deleteKeptFile(keptAs)
  // Starting creates the uploads, which tidy the journal in the background; hence the wait below.
  await start()
  await vi.waitUntil(async () => (await files.list(`sent/${userId}/durable`)).length === 0)
})

test('what the service has forgotten is declared anew', async () => {
  const { start } = await newPhone()
  const { scope, uploads } = await start()
  const forgotten = await uploads.upload(photo(), { keptAs })
  await control('POST', 'faults', { path: `/media/${forgotten}/upload`, status: 404 })
  // Another object than the first, or its id would come from memory and the service would never be
  // asked.
  const one = photo()
  const id = await uploads.upload(one, { keptAs })
  expect(id).not.toBe(forgotten)
  expect(await stored(scope, id)).toEqual(bytes)
  // `one` has just arrived, so its id is remembered and in the journal. `isLost` drops both, and a
  // new id follows.
  expect(await uploads.upload(one, { keptAs, isLost: true })).not.toBe(id)
})

test('an upload goes on while its member uses another account, and when its file is kept only meanwhile', async () => {
  const { start, userId } = await newPhone()
  await control('DELETE', 'requests')
  const one = photo()
  let kept: Promise<string> | undefined
  const { session, uploads } = await start(async (url, init) => {
    if (url.includes('/parts/3') && !kept) {
      // Not awaited here: it waits for the turn of the very upload whose request this is, and both
      // would stand still.
      kept = uploads.upload(one, { keptAs })
      await session.switchAccount(undefined)
    }
    return fetch(url, init)
  })
  const id = await uploads.upload(one)
  expect(await kept).toBe(id)
  expect(await taken()).toEqual(wholePhoto(id))
  await session.switchAccount(userId)
  const again = await start()
  // The first call gave no name, so this id can only be found if the second call noted it under
  // `keptAs`.
  expect(await again.uploads.upload(photo(), { keptAs })).toBe(id)
  expect(await taken()).toEqual(wholePhoto(id))
})

const processing = { status: 503, body: { code: 'media_processing' } }

// The columns are the storage's replies, those to "complete", the id or status code in the end,
// the requests to the storage, and the seconds it all takes.
test.each<[string, Reply[], Reply[], unknown, number, number]>([
  ['an address that has expired', [403, 200], [200], 'm1', 2, 1],
  ['a refusal', [400], [200], 400, 1, 0],
  ['a storage that stays broken', [500], [200], 500, 6, 57],
  ['a lost line', ['lost', 'silence', 200], [200], 'm1', 3, 9],
  ['a line that is dead', ['silence'], [200], undefined, 6, 87],
  ['a long look at the file', [200], [...Array(20).fill(processing), 200], 'm1', 1, 20],
  ['an endless look at the file', [200], [processing], 503, 1, 20],
])('%s', async (_, storage, service, outcome, attempts, seconds) => {
  vi.useFakeTimers()
  // Random waits become fixed ones, so the seconds can be compared exactly.
  vi.spyOn(Math, 'random').mockReturnValue(0.5)
  // The last reply is never used up: [403, 200] gives 403 once and then 200 for ever.
  const next = (replies: Reply[]) => (replies.length > 1 ? replies.shift()! : replies[0]!)
  const upload = { url: 'https://storage.test/m1', headers: { 'content-type': 'image/webp' } }
  const network = new ScriptedNetwork(({ url }) =>
    url === upload.url
      ? next(storage)
      : url.endsWith('/complete')
        ? next(service)
        : { body: { mediaId: 'm1', upload } },
  )
  const secrets = new MemorySecrets()
  await storageOn(secrets).storeLogin(loginFor('anna'), { isCurrent: true })
  const { scope } = startPhone(
    secrets,
    override(fetchProvider, () => network.fetch),
    override(uploadTransportProvider, () => fetchTransport(network.fetch, 5_000)),
  )
  await vi.advanceTimersByTimeAsync(0)
  const start = Date.now()
  const uploads = mediaUploadsProvider('anna')
  scope.subscribe(uploads, () => {})
  const result = scope
    .read(uploads)
    .upload(photo())
    .catch(error => (error as ApiException).statusCode)
    .then(result => [result, Math.round((Date.now() - start) / 1000)])
  // The dead line takes 87 seconds: the 57 that the broken storage takes with as many attempts,
  // and 5 more for each of the six silences.
  expect(await afterAllTime(result)).toEqual([outcome, seconds])
  expect(network.requests.filter(({ url }) => url === upload.url)).toHaveLength(attempts)
})
