/*
 * Drives an `Outbox` over a store in memory and a scripted service, with fake timers, to check
 * what leaves, in which order, and what is left after failures, corrections, full storage and
 * restarts. `phone` builds the whole arrangement: its courier and its recall take their answers
 * from one shared list and log what they do in `attempts`, while `there` holds what others would
 * see. A restart is a second `phone` on the same store, so it knows just what the first one has
 * stored or noted. Time moves by `pass` alone, and each step of the service takes 100
 * milliseconds.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { provider } from '@/platform/container/container'
import { FileError } from '@/platform/files/database'
import { memoryFiles } from '@/platform/files/memory_files'
import { wait } from '@/platform/time/timers'
import { collectReports } from '../auth/testing'
import { FormatError } from '../json'
import { countedSettings } from '../l10n/counted_texts'
import { ApiException } from '../network/api_exception'
import { LocalStore } from '../storage/local_store'
import { Outbox } from './outbox'
import type { Courier, ParcelKind } from './parcel'
import { ParcelJournal } from './parcel_journal'

let reports: string[]
beforeEach(() => {
  vi.useFakeTimers()
  reports = collectReports()
})
afterEach(() => void vi.useRealTimers())

/**
 * The async variant also lets promises settle between timers. Without that, the chains of storing,
 * sending and storing again would stand still.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/** Only words, or a photo that is developed and uploaded before. */
interface Letter {
  readonly text: string
  readonly mediaId?: string
}

/**
 * Its courier and recall do nothing, because `phone` hands the outbox its own through `courierOf`
 * and `recallOf`.
 */
const letters: ParcelKind<Letter, string> = {
  name: 'letter',
  counted: countedSettings,
  // A letter without text fails here, which the "torn" entry further down relies on. The rest of
  // the raw object is spread in so that `mediaId` survives a restart.
  read: json => ({ text: json.text('text'), ...json.raw }),
  write: letter => ({ ...letter }),
  courier: () => provider('unused', () => async () => undefined),
  recall: () => provider('unused', () => async () => undefined),
  end: provider('unused', () => ({ refused: () => undefined })),
}

/** "Silent": it has arrived, and nobody hears of it. */
type Answer = number | 'taken' | 'lost' | 'silent' | 'busy' | 'strange' | 'our fault'

/** A phone whose service answers each attempt in turn: with a status, or with "ok" from then on. */
function phone(
  answers: readonly Answer[] = [],
  store = new LocalStore(memoryFiles(), 'me'),
  kind = letters,
  /** How often the code of the kind can't be loaded. */
  misses = 0,
  /** What others see at the service. */
  there = new Set<string>(),
) {
  const attempts: string[] = []
  // A copy, since some tests pass the same list of answers to two phones in turn, and `shift`
  // would use it up for the second.
  const waiting = [...answers]
  // Works in stages, and hands the result of each to `keep` before it goes on with the parcel that
  // `keep` returns. After a restart it therefore begins at the first stage whose result was not
  // kept. If `keep` returns nothing, it stops there.
  const deliver: Courier<Letter, string> = async (parcel, keep) => {
    const { content, files } = parcel
    if (files.picked) {
      attempts.push(`develop ${await files.picked.text()}`)
      await wait(100)
      // The new files replace the picked one, so the next round skips this stage and finds
      // `ready`.
      const next = await keep({ files: { ready: files.picked, small: new Blob(['small']) } })
      return next && deliver(next, keep)
    }
    if (files.ready && !content.mediaId) {
      attempts.push(`upload ${await files.ready.text()}`)
      await wait(100)
      const next = await keep({ content: { ...content, mediaId: 'uploaded' } })
      return next && deliver(next, keep)
    }
    // Logged before the wait, so an attempt shows at once, while its answer is taken from the list
    // 100 milliseconds later. Among attempts under way together, the answers go out in the order
    // in which the waits end.
    attempts.push(content.text)
    await wait(100)
    const answer = waiting.shift()
    // An exhausted list gives `undefined`, which counts as success. "Silent" arrives as well, but
    // fails below just like "lost": the outbox can't tell the two apart.
    if ([undefined, 'taken', 'silent'].includes(answer as string)) there.add(content.text)
    if (answer === 'lost' || answer === 'silent') throw new ApiException({})
    if (answer === 'our fault') throw new TypeError()
    if (answer === 'strange') throw new FormatError('id: expected text')
    if (answer === 'busy') throw new ApiException({ statusCode: 409, code: 'request_in_progress' })
    if (typeof answer === 'number') throw new ApiException({ statusCode: answer })
    return 'taken'
  }
  const outbox = new Outbox({
    journal: new ParcelJournal(store),
    async kindOf(name) {
      // Stands for code that is loaded on demand and can't be had: the first `misses` calls fail
      // as if there were no network.
      if (misses-- > 0) throw new ApiException({})
      return name === 'letter' ? (kind as ParcelKind) : undefined
    },
    courierOf: () => deliver as Courier<unknown, unknown>,
    serviceTime: () => undefined,
    recallOf: () => async parcel => {
      const { text } = parcel.content as Letter
      attempts.push(`-${text}`)
      await wait(100)
      // Takes from the same list as the courier, so in ['silent', 503] the 503 meets the removal
      // if that is the next to ask. Just a status or "our fault" makes a removal fail; it succeeds
      // with whatever else is there.
      const answer = waiting.shift()
      if (answer === 'our fault') throw new TypeError()
      if (typeof answer === 'number') throw new ApiException({ statusCode: answer })
      there.delete(text)
      return undefined
    },
  })
  const write = (text: string, line = 'chat') => outbox.add(letters, { text }, { line })
  // The text names the line too, so photos with different texts don't wait for one another by
  // their line.
  const sendPhoto = (text: string) =>
    outbox.add(letters, { text }, { line: text, files: { picked: new Blob([text]) } })
  const left = () =>
    outbox.state.map(({ content, failure }) => `${(content as Letter).text}${failure ? ' failed' : ''}`)
  return { outbox, store, attempts, write, sendPhoto, left, there }
}

// Both letters share the line "chat", so "b" has to wait until "a" has arrived or has failed for
// good. After a 503, "a" rests for about 30 seconds: it fails at 100 milliseconds, is tried again
// at about 30,100, and "b" has arrived by about 30,300, inside the 30,400 given. Two such answers
// take about 60,400. A 403 ends the matter for "a" at once, and an answer that can't be read
// counts as arrival, so sending "a" again would double it.
test.each<[string, answers: Answer[], after: number, attempts: string, left: string[]]>([
  ['one after the other', [], 250, 'a b', []],
  ['a refused one holds nobody up', [403], 250, 'a b', ['a failed']],
  ['a busy service is asked again', [503], 30_400, 'a a b', []],
  ['… not before', [503], 29_000, 'a', ['a', 'b']],
  ['so is one that asks for patience', [429, 408], 60_600, 'a a a b', []],
  ['a lost answer', ['lost'], 30_400, 'a a b', []],
  ['one that is still being worked on has not failed', ['busy'], 30_400, 'a a b', []],
  ['an answer that only a newer build can read holds nobody up', ['strange'], 250, 'a b', []],
  ['a session that has ended says nothing against it', [401], 30_400, 'a a b', []],
])('%s', async (_, answers, after, attempts, left) => {
  const { write, attempts: made, left: rest } = phone(answers)
  void write('a')
  void write('b')
  await pass(after)
  expect(made.join(' ')).toBe(attempts)
  expect(rest()).toEqual(left)
})

test('what rests is tried again at once when the member sends more there', async () => {
  const { write, attempts } = phone([503, 503])
  void write('a')
  void write('elsewhere', 'elsewhere')
  await pass(500)
  // Wakes its own line alone: "a" goes again before "b", while "elsewhere" keeps resting after its
  // 503.
  void write('b')
  await pass(500)
  expect(attempts.join(' ')).toBe('a elsewhere a b')
})

test('what was sent shows at once, and leaves a full phone all the same', async () => {
  const { write, sendPhoto, left, attempts, store, outbox } = phone(['lost', 'lost'])
  await write('a')
  // From here on entries can't be stored, though notes still can. That is how "b" comes through
  // the restart below, and why no file of the photo stays behind: its entry could not be stored
  // with it.
  const full = vi.spyOn(store, 'write').mockRejectedValue(new FileError('full', ''))
  await write('b', 'elsewhere')
  expect(left()).toEqual(['a', 'b'])
  await sendPhoto('1')
  expect(left()).toEqual(['a', 'b', '1'])
  expect(await store.keptFiles('')).toEqual([])
  await pass(500)
  expect(attempts).toEqual(['a', 'b', 'develop 1', 'upload 1', '1'])
  expect(left()).toEqual(['a', 'b'])
  outbox.dispose()
  full.mockRestore()
  const next = phone([], store)
  await pass(500)
  expect(next.attempts).toEqual(['a', 'b'])
  expect(await store.keys('durable:parcel.')).toEqual([])
})

test('what a full phone has sent can be changed all the same', async () => {
  const { outbox, store, sendPhoto, left } = phone(['lost'])
  vi.spyOn(store, 'write').mockRejectedValue(new FileError('full', ''))
  await sendPhoto('1')
  await pass(500)
  // Reopening puts the letter among the failed ones, so that it doesn't leave before the member
  // sends it with `retry`.
  await outbox.reopen(outbox.state[0]!.id, { content: { text: '2' } })
  expect(left()).toEqual(['2 failed'])
})

test('what was sent in the moment before the page was left goes out after all, behind what waited', async () => {
  const store = new LocalStore(memoryFiles(), 'me')
  await phone([503], store).write('a')
  // A write that doesn't settle is like a page that goes away in the middle of it. Of "b" and "c"
  // there remains what was noted at once, before any waiting.
  const never = vi.spyOn(store, 'write').mockReturnValue(new Promise(() => {}))
  const { write } = phone([503], store)
  for (const text of ['b', 'c']) void write(text)
  await pass(10)
  never.mockRestore()
  const { write: goOn, attempts, outbox } = phone([], store)
  // Sent before this phone has had time to read what waited in the store, and still it has to go
  // last.
  void goOn('d')
  await pass(1_000)
  expect(attempts).toEqual(['a', 'b', 'c', 'd'])
  expect(outbox.state).toEqual([])
  expect(store.noted('parcels')).toBeUndefined()
})

test('on a phone that is full since, what was sent goes out all the same, and not anew later', async () => {
  const store = new LocalStore(memoryFiles(), 'me')
  await phone([503], store).write('a')
  const full = vi.spyOn(store, 'write').mockReturnValue(new Promise(() => {}))
  void phone([503], store).write('b')
  await pass(10)
  // The third phone finds "b" in a note and can't move it into an entry. It must send it from
  // there, and then remember that it is gone, or "b" would leave again with "c".
  full.mockRejectedValue(new FileError('full', ''))
  const { attempts, write, left } = phone([], store)
  await pass(1_000)
  expect(attempts).toEqual(['a', 'b'])
  expect(left()).toEqual([])
  full.mockRestore()
  await write('c')
  await pass(1_000)
  expect(attempts).toEqual(['a', 'b', 'c'])
  expect(store.noted('parcels')).toBeUndefined()
})

test('what the service fails at for hours holds up nothing that may pass it, and then waits for its member', async () => {
  // 300 failures last long enough even at one attempt every 30 seconds: 9,000,000 milliseconds,
  // against the 7,361,000 that this test passes. Neither letter names a line, and "b" gets through
  // although "a" has failed.
  const { outbox, attempts, left } = phone([500, 'taken', ...Array<Answer>(300).fill(500)])
  for (const text of ['a', 'b']) void outbox.add(letters, { text })
  await pass(1_000)
  expect(attempts.join(' ')).toBe('a b')
  await pass(3_600_000)
  expect(left()).toEqual(['a'])
  // After one hour "a" is still waiting; after a little more than two it counts as failed and is
  // left to the member.
  await pass(3_700_000)
  expect(left()).toEqual(['a failed'])
  // With a new attempt by the member, the time that the service may fail begins anew.
  await outbox.retry(outbox.state[0]!.id)
  await pass(60_000)
  expect(left()).toEqual(['a'])
})

// The number is the time between sending and taking back. At 0 nothing has left, so no removal is
// needed. At 150 the letter has arrived and is out of the list, yet its id can still be withdrawn.
// A 403 proves that it did not arrive, so nothing is removed either. Where the removal fails, "b"
// goes on meanwhile, and both are tried again later, even if the failure was an error of the app
// itself.
test.each<[string, answers: Answer[], afterwards: number, attempts: string]>([
  ['before it has left', [], 0, 'b'],
  ['while it arrives', [], 50, 'a -a b'],
  ['while its answer is lost', ['silent'], 50, 'a -a b'],
  ['after its answer was lost', ['silent'], 5_000, 'a -a b'],
  ['by a tap that it has overtaken', [], 150, 'a -a b'],
  ['by a service that is busy then', ['silent', 503, 503], 5_000, 'a -a b -a b'],
  ['by an app that stumbles over that', ['silent', 'our fault', 'our fault'], 5_000, 'a -a b -a b'],
  ['after it was refused', [403], 5_000, 'a b'],
])(
  'what is taken back %s is gone for everybody, also after a restart',
  async (when, answers, after, made) => {
    for (const isLeft of [false, true]) {
      const store = new LocalStore(memoryFiles(), 'me')
      const there = new Set<string>()
      const { outbox, write, attempts, left } = phone(answers, store, letters, 0, there)
      void write('a')
      const { id } = outbox.state[0]!
      if (after > 0) await pass(after)
      await outbox.withdraw(id)
      expect(left()).toEqual([])
      // The removal may still be under way or resting here. The next phone has to finish it from
      // the store, so both phones share `there`.
      if (isLeft) outbox.dispose()
      const next = isLeft ? phone([], store, letters, 0, there) : { attempts, write }
      await next.write('b')
      await pass(100_000)
      expect([...there]).toEqual(['b'])
      expect(await store.keys('durable:parcel.')).toEqual([])
      // Compared without a restart alone, because otherwise the attempts are divided between two
      // phones.
      if (!isLeft) expect(`${when}: ${attempts.join(' ')}`).toBe(`${when}: ${made}`)
    }
  },
)

test('the same words said again are not taken for those that were taken back', async () => {
  const { outbox, write, there } = phone(['lost', 503, 503])
  void write('a')
  await pass(200)
  await outbox.withdraw(outbox.state[0]!.id)
  await pass(200)
  void write('a')
  await pass(100_000)
  // The removal here deletes by text, so it would take the second "a" along if it succeeded after
  // that had arrived. One "a" at the end shows that it came first.
  expect([...there]).toEqual(['a'])
})

test('what waits keeps its order after a restart, though the clock went back and an older one was taken back', async () => {
  const { outbox, write, store } = phone(['taken', 'lost'])
  void write('a')
  const { id } = outbox.state[0]!
  await pass(200)
  void write('b')
  await pass(200)
  // By the phone's clock, "c" is now written almost an hour before "b". Sorting by that time alone
  // would send it first after the restart.
  vi.setSystemTime(Date.now() - 3_600_000)
  await outbox.withdraw(id)
  await write('c')
  outbox.dispose()
  const { attempts } = phone([], store)
  await pass(1_000)
  // The removal of "a" may still be open after the restart; where it falls among the others
  // doesn't matter here.
  expect(attempts.filter(each => each !== '-a')).toEqual(['b', 'c'])
})

test('who may not remove any more what they take back hears of it, and nothing waits behind that', async () => {
  const { outbox, write, there } = phone(['silent', 403])
  void write('a')
  await pass(200)
  await outbox.withdraw(outbox.state[0]!.id)
  void write('b')
  await pass(100_000)
  // The letter stays at the service, so it is listed with its failure until `markTold` says that
  // the member has heard of it.
  expect(outbox.withdrawn).toMatchObject([{ content: { text: 'a' }, failure: {} }])
  await outbox.markTold(outbox.withdrawn[0]!.id)
  expect(outbox.withdrawn).toEqual([])
  expect([...there]).toEqual(['a', 'b'])
})

// The text stays the same, so a removal that came after the new letter would empty `there`. A lost
// answer leaves open whether the first one arrived, hence "-a" also where it did not. In "is hard
// to remove", two removals fail and the third succeeds, and not before that does the new "a"
// leave.
test.each<[string, answers: Answer[], corrections: number, attempts: string]>([
  ['had not left', [], 1, 'a'],
  ['never arrived', ['lost'], 1, 'a -a a'],
  ['arrived after all', ['silent'], 1, 'a -a a'],
  ['is hard to remove', ['silent', 503, 'our fault'], 1, 'a -a -a -a a'],
  ['is corrected twice meanwhile', ['silent', 503, 503], 2, 'a -a -a -a a'],
])(
  'what was corrected leaves once its first version is gone for certain, also after a restart: it %s',
  async (_, answers, corrections, made) => {
    for (const isLeft of [false, true]) {
      const there = new Set<string>()
      const first = phone(answers, undefined, letters, 0, there)
      void first.outbox.add(letters, { text: 'a' })
      if (answers.length > 0) await pass(200)
      for (let i = 0; i < corrections; i++) {
        const id = await first.outbox.reopen(first.outbox.state[0]!.id)
        void first.outbox.retry(id!)
        // Shorter than the 100 milliseconds of a removal, so a second correction comes while the
        // first version is still being removed.
        await pass(10)
      }
      if (isLeft) first.outbox.dispose()
      const { attempts, left } = isLeft ? phone([], first.store, letters, 0, there) : first
      await pass(100_000)
      expect([...there]).toEqual(['a'])
      expect(left()).toEqual([])
      if (!isLeft) expect(attempts.join(' ')).toBe(made)
    }
  },
)

test.each<[string, answers: Answer[], after: number]>([
  ['the service lets nobody remove', ['silent', 403], 1_000],
  ['the service fails to remove for hours', ['silent', ...Array<Answer>(300).fill(503)], 7_300_000],
])('who corrects what %s hears of it, and decides whether the new one leaves', async (_, answers, after) => {
  const { outbox, left, attempts } = phone(answers)
  void outbox.add(letters, { text: 'a' })
  await pass(200)
  // The correction goes on under an id of its own, while the old letter is kept apart to be
  // removed. That is why both can be seen below, "b" in the list and "a" among the withdrawn.
  const id = await outbox.reopen(outbox.state[0]!.id, { content: { text: 'b' } })
  void outbox.retry(id!)
  await pass(after)
  expect(left()).toEqual(['b failed'])
  expect(outbox.withdrawn).toMatchObject([{ content: { text: 'a' }, failure: {} }])
  await outbox.markTold(outbox.withdrawn[0]!.id)
  void outbox.retry(id!)
  // Long enough to use up what is left of the 300 answers in the second row, if the service is
  // asked about every 30 seconds.
  await pass(3_600_000)
  expect(left()).toEqual([])
  expect(attempts.at(-1)).toBe('b')
})

test('four lines move at once, and a network that is back waits for nobody', async () => {
  const { outbox, write, attempts } = phone(['lost', 'lost', 'lost', 'lost', 'lost'])
  for (const line of ['1', '2', '3', '4', '5']) void write(line, line)
  await pass(50)
  expect(attempts).toEqual(['1', '2', '3', '4'])
  await pass(1_000)
  // All five rest after their lost answers. This sends them again without waiting for the 30
  // seconds to end, still four at a time.
  outbox.hurry()
  await pass(1_000)
  expect(outbox.state).toEqual([])
})

test('what was sent goes out after a start without a line, when the code for it can be had', async () => {
  const store = new LocalStore(memoryFiles(), 'me')
  await phone([503], store).write('a')
  const { outbox, attempts } = phone([], store, letters, 1)
  await pass(1_000)
  expect(attempts).toEqual([])
  // The letter was not given up when its code could not be loaded: it waits like one whose service
  // can't be reached.
  outbox.hurry()
  await pass(1_000)
  expect(attempts).toEqual(['a'])
})

test('a refused one is sent again or thrown away, also after a restart', async () => {
  const { write, store, left } = phone([403, 403])
  void write('a')
  void write('b')
  await pass(500)
  expect(left()).toEqual(['a failed', 'b failed'])
  const { outbox, attempts } = phone([], store)
  await pass(500)
  // A refusal is stored with the letter, so a new start doesn't send it again by itself.
  expect(attempts).toEqual([])
  const [a, b] = outbox.state.map(each => each.id)
  await outbox.drop(b!)
  await outbox.retry(a!)
  await pass(500)
  expect(attempts).toEqual(['a'])
  expect(outbox.state).toEqual([])
})

test('each step is done once, and files stay as long as they are needed', async () => {
  const { outbox, store, attempts, sendPhoto } = phone([503])
  const storing = sendPhoto('1')
  // Unlike mere words, a letter with files is listed once its files are stored, not at once.
  expect(outbox.state).toEqual([])
  await storing
  expect(outbox.state).toHaveLength(1)
  expect(await store.keptFiles('')).toEqual([expect.stringMatching(/picked$/)])
  await pass(500)
  expect(attempts).toEqual(['develop 1', 'upload 1', '1'])
  // The picked file has given way to "ready" and "small". Both stay after the upload, until the
  // letter has arrived.
  expect(await store.keptFiles('')).toHaveLength(2)
  outbox.dispose()

  const next = phone([], store)
  await pass(500)
  expect(next.attempts).toEqual(['1'])
  expect(next.outbox.state).toEqual([])
  expect(await store.keptFiles('')).toEqual([])

  for (const text of ['2', '3', '4']) void next.sendPhoto(text)
  await next.write('words', '5')
  await pass(50)
  // Two photos are developed at a time: "4" waits although a fourth line would be free, and the
  // words pass it. Sorted, since the order among lines is not what is tested.
  expect(next.attempts.slice(1).sort()).toEqual(['develop 2', 'develop 3', 'words'])
})

test('a refused one keeps its files until the phone has those that take their place', async () => {
  const { outbox, store, sendPhoto } = phone([403, 'lost'])
  await sendPhoto('1')
  await pass(500)
  await outbox.markTold(outbox.state[0]!.id)
  const full = vi.spyOn(store, 'keepFile').mockRejectedValue(new FileError('full', ''))
  // This attempt goes on with the new file, although the phone can't store it. If the old files
  // were removed already, a restart would find neither.
  await outbox.retry(outbox.state[0]!.id, { files: { other: new Blob(['2']) } })
  await pass(500)
  outbox.dispose()
  full.mockRestore()
  const next = phone([], store)
  await pass(500)
  expect(next.left()).toEqual(['1 failed'])
  const [refused] = next.outbox.state
  expect(await refused!.files.ready?.text()).toBe('1')
  // Sending it again has cleared the mark, so the member hears of the failure once more.
  expect(refused!.isTold).toBe(false)
})

test.each([
  ['that it has lost counts as missing, and holds up nothing', { canReadOthers: true }, ['hello', 'photo']],
  ['can be read later', { canReadOthers: false }, ['develop photo', 'hello', 'photo', 'upload photo']],
])('a photo of which the phone reads nothing %s', async (_, { canReadOthers }, made) => {
  const store = new LocalStore(memoryFiles(), 'me')
  const sent = { id: '1', kind: 'letter', line: 'photo', sentAt: new Date(), content: { text: 'photo' } }
  await new ParcelJournal(store).keep({ ...sent, files: { picked: new Blob(['photo']) } })
  const unreadable = new FileError('unreadable', '')
  const photo = vi.spyOn(store, 'keptFile').mockRejectedValue(unreadable)
  const all = vi.spyOn(store, 'keptFiles')
  // Whether the other files can be listed decides the case. If they can, this one is lost, and the
  // letter leaves without it. If not, storage as a whole can't be read for now, and even "hello"
  // is held back until it can.
  if (!canReadOthers) all.mockRejectedValue(unreadable)
  const { write, attempts } = phone([], store)
  void write('hello', 'elsewhere')
  await pass(1_000)
  expect(attempts).toHaveLength(canReadOthers ? 2 : 0)
  photo.mockRestore()
  all.mockRestore()
  await pass(30_000)
  expect(attempts.toSorted()).toEqual(made)
})

test('what this build does not know waits for one that does, and stops nobody', async () => {
  const store = new LocalStore(memoryFiles(), 'me')
  const entry = (id: string, kind: string, content: object) => ({
    id,
    kind,
    content,
    line: 'chat',
    sentAt: '2026-01-01T00:00:00Z',
    files: [],
  })
  const stored = {
    gift: entry('gift', 'gift', {}),
    torn: entry('torn', 'letter', {}),
    a: entry('a', 'letter', { text: 'a' }),
  }
  // The three share a line and a time, so the unknown kind and the letter without text would block
  // "a" if they held their place.
  for (const [id, each] of Object.entries(stored)) await store.write(`durable:parcel.${id}`, each)
  await store.write('durable:parcel.damaged', { id: 'damaged' })
  const { attempts } = phone([], store)
  await pass(1_000)
  expect(attempts).toEqual(['a'])
  // Just "a" is gone from the store; what could not be read stays there untouched.
  expect(await store.keys('durable:parcel.')).toHaveLength(3)
  expect(reports).toHaveLength(2)
})

test('what must be fresh is not sent when it is late, but waits for the member', async () => {
  const { outbox, attempts, left } = phone(['lost', 'lost', 'lost'])
  const shout = (text: string) => outbox.add({ ...letters, freshFor: 40_000 }, { text })
  void shout('a')
  await pass(20_000)
  void shout('b')
  // Now at 39,000 milliseconds: "a" may still leave until 40,000, and "b", written at 20,000,
  // until 60,000. Two seconds later just "a" is too late, and `retry` gives it a new span.
  await pass(19_000)
  expect(left()).toEqual(['a', 'b'])
  await pass(2_000)
  expect(left()).toEqual(['a failed', 'b'])
  await outbox.retry(outbox.state[0]!.id)
  await pass(30_000)
  expect(left()).toEqual([])
  expect(attempts).toEqual(['a', 'a', 'b', 'a', 'b'])
})

test('… and not for ever, once the member knows', async () => {
  const shouts = { ...letters, freshFor: 40_000 }
  const { outbox, store } = phone([403], undefined, shouts)
  await outbox.add(shouts, { text: 'a' })
  await pass(200)
  await outbox.markTold(outbox.state[0]!.id)
  // Starts a new phone on the same store each time, since the question is what a later start still
  // finds.
  const leftAfter = async (milliseconds: number) => {
    await pass(milliseconds)
    const { left } = phone([], store, shouts)
    await pass(200)
    return left()
  }
  expect(await leftAfter(3_600_000)).toEqual(['a failed'])
  expect(await leftAfter(24 * 3_600_000)).toEqual([])
})

test('what costs something leaves after a restart only when the member sends it again, and soon', async () => {
  const orders = { ...letters, freshFor: 40_000, isAskedFor: true }
  const store = new LocalStore(memoryFiles(), 'me')
  const before = phone(['lost', 'lost', 403], store, orders)
  for (const text of ['a', 'b', 'd']) void before.outbox.add(orders, { text }, { line: text })
  await pass(200)
  before.outbox.dispose()
  const { outbox, attempts, left, write } = phone([], store, orders)
  await pass(1_000)
  // Neither a new start nor a network that is back counts as being asked: "a" and "b" stay where
  // they are until `retry`.
  outbox.hurry()
  await write('c')
  await pass(1_000)
  expect(attempts).toEqual(['c'])
  await outbox.retry(outbox.state[0]!.id)
  await pass(200)
  expect([attempts, left()]).toEqual([
    ['c', 'a'],
    ['b', 'd failed'],
  ])
  // "b" was written 2,400 milliseconds ago by now, so this takes it past its 40,000.
  await pass(40_000)
  // The member hears that "b", which they did not send again, was not sent after all.
  expect([attempts, left()]).toEqual([
    ['c', 'a'],
    ['b failed', 'd failed'],
  ])
})
