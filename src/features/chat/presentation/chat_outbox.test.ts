/*
 * Plays the outbox through whole lives of a phone, with a simulated service and fake time. `phone`
 * builds an outbox over a store, and building a second one over the same store stands for a
 * restart, so what the tests carry across is what the journal kept. Preparing, uploading and
 * sending take 100 ms apiece and are logged in `attempts` as they begin, which lets a test read
 * order and parallelism from that log and from how far it moved the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import { LocalStorageUnavailable } from '@/core/errors/user_facing_error'
import { ApiException } from '@/core/network/api_exception'
import { FileStore } from '@/core/storage/local_store'
import { FileError } from '@/platform/files/database'
import { memoryFiles } from '@/platform/files/memory_files'
import { wait } from '@/platform/timers'
import { OutboxJournal } from '../data/outbox_journal'
import type { ChatMessage } from '../domain/chat_message'
import { compose, type OutgoingMessage } from '../domain/outgoing_message'
import { ChatOutbox } from './chat_outbox'

let reports: string[]
beforeEach(() => {
  vi.useFakeTimers()
  reports = collectReports()
})
afterEach(() => void vi.useRealTimers())

/**
 * The async variant lets promises settle between timers, which an attempt needs to get from one
 * step to the next.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/**
 * Keeps `clientMessageId` and the sender "me", the two things by which the outbox knows its own
 * message again. The `id` differs, as that one comes from the service.
 */
const stored = ({ clientMessageId, conversationId, createdAt, text }: OutgoingMessage): ChatMessage => ({
  id: `stored ${clientMessageId}`,
  conversationId,
  senderId: 'me',
  clientMessageId,
  createdAt,
  updatedAt: createdAt.toISOString(),
  kind: 'text',
  ...(text !== undefined && { text }),
  status: 'sent',
})

/** A phone whose service answers each attempt in turn: with a status, or with "ok" from then on. */
function phone(
  answers: readonly (number | 'lost' | 'busy')[] = [],
  store = new FileStore(memoryFiles(), 'me'),
) {
  const attempts: string[] = []
  // Copied because `send` takes answers off the front. Once it is empty, `shift` gives undefined
  // and the message counts as stored.
  const waiting = [...answers]
  const outbox = new ChatOutbox({
    journal: new OutboxJournal(store),
    myId: 'me',
    async preparePhoto(picked) {
      attempts.push(`prepare ${await picked.text()}`)
      await wait(100)
      const thumbnail = { content: new Blob(['small']), width: 2, height: 1 }
      return { kind: 'image', sha256: '', file: { content: picked, width: 4, height: 3 }, thumbnail }
    },
    async uploadPhoto({ localPhoto }) {
      attempts.push(`upload ${await localPhoto!.file.content.text()}`)
      await wait(100)
      return 'uploaded'
    },
    async send(message) {
      // A photo has no text, so its sending is logged under the id that `uploadPhoto` gave:
      // "uploaded".
      attempts.push(message.text ?? message.photoId!)
      await wait(100)
      const answer = waiting.shift()
      if (answer === 'lost') throw new ApiException({})
      // A 409 alone would be a refusal and mark the message as failed. It is the code that makes
      // the outbox try again.
      if (answer === 'busy') throw new ApiException({ statusCode: 409, code: 'request_in_progress' })
      if (answer !== undefined) throw new ApiException({ statusCode: answer })
      return stored(message)
    },
  })
  const write = (text: string, chat = 'chat') => outbox.add(compose(chat, { text }))
  const left = () => outbox.state.map(({ text, failure }) => `${text}${failure ? ' failed' : ''}`)
  return { outbox, store, attempts, write, left }
}

// Both messages go to one conversation, so "b" has to wait for "a". With [503], "a" fails at 100
// ms, rests for 30,000 ms, is sent again from 30,100 to 30,200 ms, and "b" is through at 30,300
// ms. Two failures add a second pause: "b" is then done at 60,400 ms.
test.each<[string, answers: (number | 'lost' | 'busy')[], after: number, attempts: string, left: string[]]>([
  ['one after the other', [], 250, 'a b', []],
  ['a refused one holds nobody up', [403], 250, 'a b', ['a failed']],
  ['a busy service is asked again', [503], 30_400, 'a a b', []],
  ['… not before', [503], 29_000, 'a', ['a', 'b']],
  ['so is one that asks for patience', [429, 408], 60_600, 'a a a b', []],
  ['a lost answer', ['lost'], 30_400, 'a a b', []],
  ['one that is still being worked on has not failed', ['busy'], 30_400, 'a a b', []],
  ['a session that has ended says nothing of the message', [401], 30_400, 'a a b', []],
])('%s', async (_, answers, after, attempts, left) => {
  const { write, attempts: made, left: rest } = phone(answers)
  void write('a')
  void write('b')
  await pass(after)
  expect(made.join(' ')).toBe(attempts)
  expect(rest()).toEqual(left)
})

test('a message shows at once, and is taken back unsent when the phone cannot store it', async () => {
  const store = new FileStore(memoryFiles(), 'me')
  const { write, left, attempts } = phone([], store)
  await write('a')
  const full = vi.spyOn(store, 'write').mockRejectedValue(new FileError('full', ''))
  // Handled before anything is awaited, so that the rejection finds a listener. The next line
  // still sees "b", because `add` shows it in the same call, before the write has failed.
  const refused = expect(write('b')).rejects.toThrow(LocalStorageUnavailable)
  expect(left()).toEqual(['a', 'b'])
  await refused
  expect(left()).toEqual(['a'])
  full.mockRestore()
  await write('c')
  await pass(500)
  expect(attempts).toEqual(['a', 'c'])
})

test('what was written in the moment before the page was left goes out after all, behind what waited', async () => {
  const store = new FileStore(memoryFiles(), 'me')
  await phone([503], store).write('a')
  // A write that never settles leaves "b" and "c" with nothing but their notes, as if the page had
  // gone in between. "c" does not even get to its write, since changes to the queue take turns.
  const never = vi.spyOn(store, 'write').mockReturnValue(new Promise(() => {}))
  const { write } = phone([503], store)
  for (const text of ['b', 'c']) void write(text)
  await pass(10)
  never.mockRestore()
  const { write: goOn, attempts, outbox } = phone([], store)
  // Written before the old queue is read. The change waits for that, so "d" ends up behind the
  // others.
  void goOn('d')
  await pass(1_000)
  expect(attempts).toEqual(['a', 'b', 'c', 'd'])
  expect(outbox.state).toEqual([])
  expect(store.noted('chat.outbox')).toBeUndefined()
})

test('on a phone that is full since, what was written goes out all the same, and is not sent anew later', async () => {
  const store = new FileStore(memoryFiles(), 'me')
  await phone([503], store).write('a')
  const full = vi.spyOn(store, 'write').mockReturnValue(new Promise(() => {}))
  void phone([503], store).write('b')
  // Until here the write hung, which left "b" as a note only. Now it fails, so the third outbox
  // can send both messages but cannot store that they are gone, and drops them in memory instead.
  full.mockRejectedValue(new FileError('full', ''))
  const { attempts, write, left } = phone([], store)
  await pass(1_000)
  expect(attempts).toEqual(['a', 'b'])
  expect(left()).toEqual([])
  full.mockRestore()
  // With room again, this write stores the queue as it is in memory, and so also clears the "a"
  // that the journal still held.
  await write('c')
  await pass(1_000)
  expect(attempts).toEqual(['a', 'b', 'c'])
  expect(store.noted('chat.outbox')).toBeUndefined()
})

test('four conversations are written to at once, and a line that is back waits for nobody', async () => {
  // One lost answer for each conversation. Four fail at 100 ms, which makes room for the fifth,
  // and that fails at 200 ms. Their pauses last beyond 30 s, so a queue that is empty a second
  // after `hurry` owes it to that call.
  const { outbox, write, attempts } = phone(['lost', 'lost', 'lost', 'lost', 'lost'])
  for (const chat of ['1', '2', '3', '4', '5']) void write(chat, chat)
  await pass(50)
  expect(attempts).toEqual(['1', '2', '3', '4'])
  await pass(1_000)
  outbox.hurry()
  await pass(1_000)
  expect(outbox.state).toEqual([])
})

test('a refused one is sent again or thrown away, also after a restart', async () => {
  const { write, store, left } = phone([403, 403])
  void write('a')
  void write('b')
  await pass(500)
  expect(left()).toEqual(['a failed', 'b failed'])
  const { outbox, attempts } = phone([], store)
  await pass(500)
  // The failure was stored with the messages: a restart alone does not send them again.
  expect(attempts).toEqual([])
  const [a, b] = outbox.state.map(each => each.clientMessageId)
  await outbox.discard(b!)
  await outbox.retry(a!)
  await pass(500)
  expect(attempts).toEqual(['a'])
  expect(outbox.state).toEqual([])
})

test('a stored copy takes out the one that waits, but only its own', async () => {
  const { outbox, write } = phone(['lost'])
  await write('a')
  await pass(500)
  const copy = stored(outbox.state[0]!)
  // Same `clientMessageId`, but another sender: the id counts only together with the member's own.
  await outbox.arrived([{ ...copy, senderId: 'friend' }])
  expect(outbox.state).toHaveLength(1)
  await outbox.arrived([copy])
  expect(outbox.state).toEqual([])
})

test('a photo is prepared, goes first and once, and its files stay as long as they are needed', async () => {
  const { outbox, store, attempts } = phone([503])
  const storing = outbox.add(compose('1', { pickedPhoto: new Blob(['1']) }))
  // Unlike text, a photo is not shown before it is stored.
  expect(outbox.state).toEqual([])
  await storing
  expect(outbox.state).toHaveLength(1)
  expect(await store.keptFiles('')).toEqual([expect.stringMatching(/picked$/)])
  await pass(500)
  expect(attempts).toEqual(['prepare 1', 'upload 1', 'uploaded'])
  // The picked file has given way to the prepared one and its thumbnail.
  expect(await store.keptFiles('')).toHaveLength(2)
  outbox.dispose()

  const next = phone([], store)
  await pass(500)
  // The photo's id was stored before the first sending, so the restart neither prepares nor
  // uploads again.
  expect(next.attempts).toEqual(['uploaded'])
  expect(next.outbox.state).toEqual([])
  expect(await store.keptFiles('')).toEqual([])

  for (const chat of ['2', '3', '4']) void next.outbox.add(compose(chat, { pickedPhoto: new Blob([chat]) }))
  await next.write('words', '5')
  await pass(50)
  // Only two photos are worked on at a time, so "4" waits, while the text takes one of the places
  // left.
  expect(next.attempts.slice(1)).toEqual(['prepare 2', 'prepare 3', 'words'])
})

test('what cannot be read is set aside once, what is old is taken over, and no file of others goes', async () => {
  const store = new FileStore(memoryFiles(), 'me')
  const entry = (clientMessageId: string, more: object = {}) => ({
    clientMessageId,
    conversationId: clientMessageId,
    createdAt: '2026-01-01T00:00:00Z',
    text: clientMessageId,
    ...more,
  })
  const files = ['chat-voice-old.m4a', 'avatar.webp']
  for (const file of files) await store.keepFile(file, new Blob(['sound']))
  const voices = files.map(path => entry('old', { text: null, voice: { path: `/somewhere/${path}` } }))
  // No picture goes by "confetti", which makes "b" the entry that cannot be read. "a" stands under
  // both keys and must still go out once.
  await store.write('durable:chat.outbox', { messages: [entry('a'), entry('b', { gifId: 'confetti' })] })
  await store.write('chat.outbox', { messages: [entry('a'), entry('c'), ...voices] })
  const { attempts } = phone([], store)
  await pass(1_000)
  expect(attempts).toEqual(['a', 'c'])
  // Old voice entries are not sent. Of the two files they name, only the chat's own goes.
  expect(await store.keptFiles('')).toEqual(['avatar.webp'])
  expect(await store.read('chat.outbox')).toBeUndefined()
  // A second start over the same store must not report "b" again.
  phone([], store)
  await pass(1_000)
  expect(reports).toEqual([expect.stringContaining('queued message set aside')])
})
