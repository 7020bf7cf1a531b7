/*
 * Tests BuildKeeper with its real copying and choosing, over a server, a network, caches and a
 * database that live in memory. A test publishes builds, lets a Worker copy, choose and start
 * them, and compares the text that a start shows. Caches and database outlast a Worker but not a
 * test, so each new Worker knows just what earlier ones have stored. Setting `answersLeft` cuts
 * the line after a given number of answers; at 0, whatever is still shown must come from the
 * phone.
 */
import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sha256 } from '../files/sha256'
import { BuildKeeper } from './build_keeper'
import { memoryCaches } from './memory_caches'
import type { BuildOrder, CopyState, Release } from './release'

const origin = 'https://tavo.test'
const bytes = (text: string) => new TextEncoder().encode(text)

/** What lies on the server, by address. A number is a refusal. */
let server: Map<string, string | number>
/**
 * Paths that the server was asked for, refusals included. Requests on a dead line are missing
 * here, since they throw before they are noted.
 */
let asked: string[]
/** How many more answers come before the line is dead. */
let answersLeft: number

// The keeper's state is spread over caches and IndexedDB, so both are made anew; otherwise the
// build chosen in one test would be served in the next.
beforeEach(() => {
  server = new Map()
  asked = []
  answersLeft = Number.POSITIVE_INFINITY
  vi.stubGlobal('indexedDB', new IDBFactory())
  vi.stubGlobal('navigator', { onLine: true })
  vi.stubGlobal('caches', memoryCaches(origin))
  vi.stubGlobal('fetch', async (request: string | Request) => {
    const url = typeof request === 'string' ? new URL(request, origin).href : request.url
    // Compares first, then counts down: with 2 left, two requests are answered and the third
    // throws a TypeError, as `fetch` does without a network. Infinity stays Infinity.
    if (answersLeft-- <= 0) throw new TypeError('Failed to fetch')
    asked.push(url.slice(origin.length))
    // An unknown path is answered with 404, which is an answer all the same and uses up one of
    // those left.
    const found = server.get(url.slice(origin.length)) ?? 404
    return typeof found === 'number' ? new Response('', { status: found }) : new Response(found)
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/**
 * The two scripts name each other, so bringing what a script names would go round in circles if
 * files already kept were not skipped.
 */
const rare = {
  '/assets/film.mp4': 'film',
  '/assets/editor.js': 'import("./encoder.js")',
  '/assets/encoder.js': 'import("./editor.js")',
}

/** Lays a build on the server. All have the script "common" and one of their own. */
async function publish(versionCode: number): Promise<Release> {
  // Build 1 lies at the root, build 2 under "/releases/2". The copy resolves its files against the
  // address of the list, so both layouts work.
  const folder = versionCode === 1 ? '' : `/releases/${versionCode}`
  const files = {
    '/index.html': `page ${versionCode}`,
    '/assets/common.js': 'common',
    [`/assets/${versionCode}.js`]: `script ${versionCode}`,
  }
  const listed = []
  for (const [path, content] of Object.entries(files)) {
    server.set(folder + path, content)
    // Also at the root, where pages ask without a folder. A later build replaces "/index.html"
    // there, while the script of the earlier one stays.
    server.set(path, content)
    listed.push({ path, size: content.length, sha256: await sha256(bytes(content)) })
  }
  const rareFiles = []
  for (const [path, content] of Object.entries(rare)) {
    server.set(path, content)
    rareFiles.push({ path, size: content.length, sha256: await sha256(bytes(content)) })
  }
  // The digest is taken of exactly this text, and it names the build. Any other spelling of the
  // same list would be another release.
  const list = JSON.stringify({ files: listed, rareFiles })
  server.set(`${folder}/files.json`, list)
  const release = {
    versionCode,
    versionName: `0.0.${versionCode}`,
    url: `${origin}${folder}/files.json`,
    size: 32,
    sha256: await sha256(bytes(list)),
  }
  server.set('/release.json', JSON.stringify(release))
  return release
}

/** The service worker, as it is after each of its many starts. */
class Worker {
  told = 0
  readonly #work: Promise<unknown>[] = []
  /**
   * Begins with no copies in memory and reads the chosen build from the database, as a restarted
   * worker would.
   */
  readonly keeper = new BuildKeeper(origin, async () => void this.told++)

  /**
   * Collects the work as the `waitUntil` of a service worker event would, so that `rest` can wait
   * for it.
   */
  order = <T>(order: BuildOrder) => this.keeper.obey(order, work => this.#work.push(work)) as Promise<T>

  /** Settles when all work has ended for which the worker stays alive. */
  rest = () => Promise.all(this.#work)

  /** Follows the copy as a page does, until something has come of it. */
  async copy(release: Release): Promise<CopyState> {
    // The first order sets the work going and still says "running". Only the second, after the
    // rest, tells what came of it. A failure is told once: the order after that would go on with
    // the copy.
    await this.order({ name: 'copy', args: [release] })
    await this.rest()
    return this.order({ name: 'copy', args: [release] })
  }

  choose = (release: Release) => this.order({ name: 'choose', args: [release] })
  started = (versionCode: number) => this.order<string | undefined>({ name: 'started', args: [versionCode] })

  async show(path: string, { mode = 'no-cors', ...headers }: Record<string, string> = {}) {
    // The constructor of Request refuses the mode "navigate", so the property is laid over the
    // finished request.
    const request = Object.defineProperty(new Request(origin + path, { headers }), 'mode', { value: mode })
    const answer = await this.keeper.answer(request, work => this.#work.push(work))
    // A start is noted beside the answer. Without this wait, the next Worker could read the record
    // before that start is in it.
    await this.rest()
    return answer!.text()
  }

  /** What a start shows, with its script. */
  async start() {
    const page = await this.show('/chats', { mode: 'navigate' })
    // "page 2" from its sixth character on is "2", so this asks for "/assets/2.js": the script
    // that belongs to the page that was served.
    const own = await this.show(`/assets/${page.slice(5)}.js`)
    return [page, own, await this.show('/assets/common.js')].join(', ')
  }
}

const old = 'page 1, script 1, common'
const next = 'page 2, script 2, common'

/**
 * Leaves build 1 copied and chosen, and build 2 on the server. `asked` is emptied, so that it
 * shows just what the update fetches.
 */
async function phone() {
  await publish(1)
  await new Worker().keeper.copyFirst()
  const release = await publish(2)
  asked = []
  return release
}

test('a first visit copies the build, and nothing but an update changes it', async () => {
  await phone()
  await new Worker().keeper.copyFirst()
  answersLeft = 0
  expect(await new Worker().start()).toBe(old)
})

test('wherever an update ends, there is one whole build, and it goes on with what is missing', async () => {
  const release = await phone()
  for (let answers = 0; ; answers++) {
    // The rounds get 0, 1 and 2 answers: nothing, then the list, then the page and the script.
    // Each goes on from what the round before has kept.
    answersLeft = answers
    const worker = new Worker()
    const state = await worker.copy(release)
    answersLeft = 0
    expect(await new Worker().start()).toBe(old)
    if (state.status === 'complete') break
    // "retry" and not "network", because the stubbed navigator says that it is online.
    expect(state).toMatchObject({ status: 'running', pause: 'retry' })
    await expect(worker.choose(release)).rejects.toThrow()
  }
  // Each file was fetched once over all rounds. "common.js" is missing because build 1 has it with
  // the same digest. Sorted, since files come side by side.
  expect(asked.toSorted()).toEqual([
    '/releases/2/assets/2.js',
    '/releases/2/files.json',
    '/releases/2/index.html',
  ])

  const worker = new Worker()
  // At once, for what was done behind the back of the member is not installed without a press.
  expect(await worker.order({ name: 'copy', args: [release] })).toMatchObject({ status: 'complete' })
  await worker.choose(release)
  expect(worker.told).toBe(1)
  expect(await new Worker().start()).toBe(next)
  // A page of the old build that is still open.
  expect(await (await caches.match('/assets/1.js'))?.text()).toBe('script 1')
  // The version does not match the chosen build, so this word proves nothing and the old files
  // stay. The word of build 2 below removes them.
  await new Worker().started(1)
  expect(await caches.match('/assets/1.js')).toBeDefined()
  await new Worker().started(2)
  expect(await new Worker().start()).toBe(next)
  expect(await caches.match('/assets/1.js')).toBeUndefined()
})

test('a build that never says that it runs gives way to the old one, which hears of it once', async () => {
  const release = await phone()
  const worker = new Worker()
  await worker.copy(release)
  await worker.choose(release)
  answersLeft = 0
  // Just the clock is faked. With timers faked as well, the database in memory would wait for them
  // forever.
  vi.useFakeTimers({ toFake: ['Date'] })
  const startAfter = (seconds: number) => {
    vi.setSystemTime(Date.now() + seconds * 1000)
    return new Worker().start()
  }
  // Whoever is impatient does not count.
  for (const seconds of [0, 1, 1, 1, 60]) expect(await startAfter(seconds)).toBe(next)
  // This start finds the build failed and goes back before it answers, so the member sees the old
  // page at once.
  expect(await startAfter(60)).toBe(old)
  // The name of the build that was given up is cleared as it is told. Its digest stays in the
  // record, which `hasFailed` goes by.
  expect(await new Worker().started(1)).toBe('0.0.2')
  expect(await new Worker().started(1)).toBeUndefined()
  expect(await new Worker().start()).toBe(old)
  expect(await new Worker().order({ name: 'hasFailed', args: [release] })).toBe(true)
})

test('however quickly it is started again, a build that does not start gives way', async () => {
  const release = await phone()
  const worker = new Worker()
  await worker.copy(release)
  await worker.choose(release)
  vi.useFakeTimers({ toFake: ['Date'] })
  let starts = 0
  // Ten starts show the new build, and the eleventh ends the loop with the old one. The bound of
  // 100 lets the test fail instead of running on.
  while ((await new Worker().start()) === next && starts++ < 100) vi.setSystemTime(Date.now() + 1000)
  expect(starts).toBe(10)
})

test('the only build on the phone gives way to the mended one of the server, once it does not start', async () => {
  await publish(1)
  await new Worker().keeper.copyFirst()
  await new Worker().started(1)
  vi.useFakeTimers({ toFake: ['Date'] })
  const startLater = () => {
    vi.setSystemTime(Date.now() + 60_000)
    return new Worker().start()
  }
  for (let i = 0; i < 5; i++) expect(await startLater()).toBe(old)
  await publish(2)
  // There is no build to go back to, so the page comes from the server. Its script is on no list
  // of build 1 and is fetched, too; "common.js" still comes from the phone.
  expect(await startLater()).toBe(next)
  // Without a network, that build is still the best that the phone has.
  answersLeft = 0
  expect(await startLater()).toBe(old)
  answersLeft = Number.POSITIVE_INFINITY
  expect(await startLater()).toBe(next)
  const worker = new Worker()
  await worker.started(2)
  // The word of build 2, which is not the chosen one, sets off copying it in place of build 1.
  // That must end before the line is cut.
  await worker.rest()

  answersLeft = 0
  expect(await startLater()).toBe(next)
  expect(await new Worker().started(2)).toBe('0.0.1')
  for (let i = 0; i < 5; i++) {
    expect(await startLater()).toBe(next)
    // Each start is followed by its word, which writes the record anew, so even these starts a
    // minute apart never add up to a failure.
    expect(await new Worker().started(2)).toBeUndefined()
  }
  expect(await caches.match('/assets/1.js')).toBeUndefined()
})

test('a phone that is full when a build is to be chosen says so, and keeps the old one', async () => {
  const release = await phone()
  const worker = new Worker()
  await worker.copy(release)
  // Only the database is full. The caches still work, so the copy passes its check and the record
  // alone cannot be written.
  const write = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  expect(await worker.choose(release)).toBe('full')
  expect(await new Worker().start()).toBe(old)
  write.mockRestore()
  expect(await worker.choose(release)).toBeUndefined()
  expect(await new Worker().start()).toBe(next)
})

// "page Z" is as long as "page 2", so only the digest gives it away. A replaced list is answered
// with 200, but its digest is wrong, and that counts as withdrawn: 410. Neither 410 nor damage is
// retried by itself, hence "failed" and no pause.
test.each<[string, () => void, CopyState]>([
  [
    'with a wrong byte',
    () => server.set('/releases/2/index.html', 'page Z'),
    // The files of a build come side by side: how many were there by then is chance.
    { status: 'failed', received: expect.any(Number), reason: 'damaged' },
  ],
  [
    'that was withdrawn',
    () => server.set('/releases/2/files.json', 410),
    { status: 'failed', received: 0, reason: 410 },
  ],
  [
    'whose list was replaced',
    () => server.set('/releases/2/files.json', '{}'),
    { status: 'failed', received: 0, reason: 410 },
  ],
])('a release %s is never served, and can be had once it is mended', async (_, spoil, state) => {
  const release = await phone()
  // Copied before the spoiling, which changes the map in place. The stubbed `fetch` looks at the
  // variable each time, so assigning the copy later mends the server.
  const whole = new Map(server)
  spoil()
  const worker = new Worker()
  expect(await worker.copy(release)).toEqual(state)
  await expect(worker.choose(release)).rejects.toThrow()
  expect(await worker.start()).toBe(old)
  server = whole
  expect(await worker.copy(release)).toMatchObject({ status: 'complete' })
  await worker.choose(release)
  expect(await worker.start()).toBe(next)
})

test('what suffered on the phone after it was copied is found before it is served', async () => {
  const release = await phone()
  const worker = new Worker()
  await worker.copy(release)
  const cache = await caches.open(`build ${release.sha256}`)
  await cache.put('/assets/2.js', new Response('script ?'))
  await expect(worker.choose(release)).rejects.toThrow('damaged')
  // The refused choice has removed the bad file and forgotten the finished copy. So this order
  // looks into the cache again and fetches the one file that is missing.
  await worker.copy(release)
  await worker.choose(release)
  expect(await worker.start()).toBe(next)
})

test('a file that the phone has lost comes back as it was, or not at all', async () => {
  const release = await publish(1)
  await new Worker().keeper.copyFirst()
  const cache = await caches.open(`build ${release.sha256}`)
  await cache.delete('/assets/1.js')
  server.set('/assets/1.js', 'script ?')
  // Both tries get the wrong text, the second one past the browser's cache. The request then fails
  // rather than show it.
  await expect(new Worker().start()).rejects.toThrow('damaged')
  server.set('/assets/1.js', 'script 1')
  expect(await new Worker().start()).toBe(old)
  // The file was put back into the cache of its build, so the next start needs no network.
  answersLeft = 0
  expect(await new Worker().start()).toBe(old)
})

test('a file that few people need is served as it was built, or not at all, and stays on the phone', async () => {
  await phone()
  const film = '/assets/film.mp4'
  server.set(film, 'fi?m')
  await expect(new Worker().show(film)).rejects.toThrow('damaged')
  server.set(film, 'film')
  expect(await new Worker().show(film)).toBe('film')
  answersLeft = 0
  // Both ends of a range count: bytes 1 to 2 of "film" are "il". The whole file is kept, and the
  // part is cut from it.
  expect(await new Worker().show(film, { range: 'bytes=1-2' })).toBe('il')
  expect(await new Worker().show(film, { range: 'bytes=2-' })).toBe('lm')
})

test('a script that few people need brings those that it will ask for: there may be no network then', async () => {
  await phone()
  await new Worker().show('/assets/editor.js')
  // The named scripts are brought without anybody waiting, not even `rest`, so the test has to
  // look until the file is there.
  await vi.waitFor(async () => expect(await caches.match('/assets/encoder.js')).toBeDefined())
  answersLeft = 0
  expect(await new Worker().show('/assets/encoder.js')).toBe(rare['/assets/encoder.js'])
})
