/*
 * Plays random histories of writing, lost lines, full storage and restarts, and checks that no
 * message is lost, doubled or out of order. Service holds the true conversation and delays or
 * fails its answers. Phone joins the real outbox, courier, journal and history over a store in
 * memory. While the steps run, the rows are looked at every 15 ms. In the end the line is
 * restored, time runs until all is settled, and the rows must equal what the service holds. Time
 * moves only through pass.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import { ApiException } from '@/core/network/api_exception'
import { Outbox } from '@/core/outbox/outbox'
import type { Courier, ParcelKind } from '@/core/outbox/parcel'
import { ParcelJournal } from '@/core/outbox/parcel_journal'
import type { LocalStore } from '@/core/storage/local_store'
import { FileError } from '@/platform/files/database'
import { wait } from '@/platform/time/timers'
import type { ChangesMark } from '../../data/chat_repository'
import { messageCourier } from '../../data/message_courier'
import type { ChatMessage } from '../../domain/chat_message'
import { chatTimeline, rowKeyOf } from '../../domain/chat_timeline'
import type { OutgoingMessage } from '../../domain/outgoing_message'
import { ChatHistory } from '../conversation/chat_history'
import { ChatOutbox } from './chat_outbox'
import { messageParcels } from './chat_parcels'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => void vi.useRealTimers())

/**
 * The async variant lets promises settle between timers, which chains of several waits need to get
 * on.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/**
 * Before: the request never arrives. After: the work is done but its answer is lost, so the phone
 * sends again what the service already has. Busy: a 503 without any work done.
 */
type Fault = 'lost before' | 'lost after' | 'busy'

/** The truth: one conversation between me and a friend, and a line that fails as told. */
class Service {
  messages: readonly ChatMessage[] = []
  readonly faults: Fault[] = []
  /** The texts in the order in which they came, by the ids that phones gave to their messages. */
  readonly written = new Map<string, string | undefined>()
  /**
   * Undefined while the line is broken: requests then fail, and changes are told to nobody.
   */
  phone: { hear(message: ChatMessage): void } | undefined
  /**
   * Goes up with each change and is halved for the time, so the first five changes get the times
   * 0, 1, 1, 2, 2.
   */
  #clock = 0

  /** Two changes in a row may have the same time. */
  #now = () => `2026-01-01T00:00:00.${String(Math.floor(++this.#clock / 2)).padStart(6, '0')}Z`

  store({ clientMessageId, text }: { clientMessageId: string; text?: string }, senderId: string) {
    // A repeated send finds the message by the id that the phone gave it and returns it unchanged,
    // so a retry stores nothing twice.
    const known = this.messages.find(each => each.clientMessageId === clientMessageId)
    if (known) return known
    this.written.set(clientMessageId, text)
    // Padded to five digits so that ids compare as text in the order of storing: m00009 comes
    // before m00010. They all sort before 'n', which is where page starts.
    const id = `m${String(this.messages.length).padStart(5, '0')}`
    return this.#tell({
      id,
      conversationId: 'chat',
      senderId,
      clientMessageId,
      createdAt: new Date(),
      updatedAt: this.#now(),
      kind: 'text',
      ...(text !== undefined && { text }),
      status: 'sent',
    })
  }

  change(place: number, change: 'correct' | 'delete' | 'restore') {
    // Wraps any number onto a message: place 7 of 3 messages is index 1. The maximum avoids a
    // remainder by zero, so an empty conversation yields undefined and the step does nothing.
    const message = this.messages[place % Math.max(1, this.messages.length)]
    // Restoring needs a deleted message, and the other two changes need one that is not deleted.
    if (!message || (message.deletedAt !== undefined) !== (change === 'restore')) return
    // Nobody brings a message back in the very moment in which it was deleted.
    if (change === 'restore') this.#clock++
    // Both fields are taken off, so a deleted message has no text left. Restoring brings back the
    // text as first written, without its corrections.
    const { text, deletedAt: _, ...rest } = message
    const changed = {
      correct: { ...rest, text: `${text}!` },
      delete: { ...rest, deletedAt: new Date() },
      restore: { ...rest, text: this.written.get(message.clientMessageId)! },
    }[change]
    this.#tell({ ...changed, updatedAt: this.#now() })
  }

  #tell(message: ChatMessage) {
    this.messages = [...this.messages.filter(({ id }) => id !== message.id), message].sort((a, b) =>
      a.id < b.id ? -1 : 1,
    )
    // The phone is remembered from the moment of the change. An event that is under way when the
    // line breaks or is renewed is dropped, as connect sets a new object each time.
    const { phone } = this
    // The delay varies so that events can overtake each other: with 3 messages stored it is 70 ms,
    // with 4 it is 20 ms, and the later one may be heard first.
    void wait(this.messages.length % 3 ? 20 : 70).then(
      () => phone && phone === this.phone && phone.hear(message),
    )
    return message
  }

  /** What is asked is answered as it is at that moment, but comes late. */
  async answer<T>(work: () => T): Promise<T> {
    // The work is done after 20 ms and its answer arrives 40 ms later. An event told in between
    // can be heard before the older answer, which must not undo it.
    await wait(20)
    const fault = this.faults.shift()
    if (!this.phone || fault === 'lost before') throw new ApiException({})
    if (fault === 'busy') throw new ApiException({ statusCode: 503 })
    const answer = work()
    await wait(40)
    if (fault === 'lost after') throw new ApiException({})
    return answer
  }

  /**
   * Five at a time, newest first, and the oldest id of a page is the cursor for the next. Of 7
   * messages, the first page holds m00006 to m00002 and the second the last two, without a cursor.
   */
  page = (before = 'n') => {
    const older = this.messages.filter(({ id }) => id < before).reverse()
    const items = older.slice(0, 5)
    return older.length > 5 ? { items, nextCursor: items.at(-1)!.id } : { items }
  }

  changes = ({ since, after }: ChangesMark) => {
    // Time alone can't tell where to go on, as two messages may share one. The id breaks the tie.
    const keyOf = ({ updatedAt, id }: ChatMessage) => `${updatedAt} ${id}`
    const all = [...this.messages].sort((a, b) => (keyOf(a) < keyOf(b) ? -1 : 1))
    // With an id the mark is exclusive and goes on right behind that message. Without one it
    // includes the given time, so messages of that time may come again.
    const from = all.filter(each => (after ? keyOf(each) > `${since} ${after}` : each.updatedAt! >= since))
    const items = from.slice(0, 3)
    const last = items.at(-1)
    // With nothing to return there is no new mark.
    const upTo = last && { upTo: { since: last.updatedAt!, after: last.id } }
    return { items, ...upTo, hasMore: from.length > 3 }
  }
}

/** Writing takes a moment, but for notes. Once it is off, nothing happens any more. */
const storeOf = (kept: Map<string, unknown>, isOn: () => boolean, isFull: () => boolean) => {
  // One map holds records, files and notes. Values are cloned, so changing an object later does
  // not alter what is stored, as with a real disk.
  const change = (key: string, value: unknown) => {
    if (!isOn()) return
    if (value === undefined) kept.delete(key)
    else kept.set(key, structuredClone(value))
  }
  // Both checks come after the wait, so a write that is under way when the app closes or the
  // storage fills up fails. Notes and removals skip them and work on a full phone.
  const late = async (key: string, value: unknown) => {
    await wait(20)
    if (!isOn()) throw new Error('The app has closed')
    if (isFull()) throw new FileError('full', '')
    change(key, value)
  }
  return {
    read: async key => kept.get(key),
    write: late,
    remove: async key => change(key, undefined),
    keys: async prefix => [...kept.keys()].filter(key => key.startsWith(prefix)),
    keepFile: late,
    keptFile: async name => kept.get(name),
    deleteKeptFile: async name => change(name, undefined),
    // Files share the map with the other entries and are told apart by having no space or colon in
    // their names. Notes have the space after their prefix.
    keptFiles: async prefix => [...kept.keys()].filter(name => !/[ :]/.test(name) && name.startsWith(prefix)),
    note: (key, value) => change(`note ${key}`, value),
    noted: key => kept.get(`note ${key}`),
  } as LocalStore
}

/** My phone, with what it has stored. */
class Phone {
  /**
   * Outlives start, which replaces the outbox, the chats and the history. The same goes for the
   * kept messages.
   */
  readonly #disk = new Map<string, unknown>()
  isFull = false
  kept: readonly ChatMessage[] = []
  outbox!: Outbox
  chats!: ChatOutbox
  history!: ChatHistory
  /** What I wrote, in this order, and what has been on the screen since. */
  readonly written: string[] = []
  readonly seen = new Set<string>()
  /** Messages that had left the outbox, and were not in the conversation yet. */
  readonly blinks: string[] = []

  constructor(private readonly service: Service) {
    this.start()
  }

  start() {
    const { service } = this
    // Belongs to this start alone. The closures of an earlier start keep their own false and can't
    // write to the disk that both share.
    let isOn = true
    const store = storeOf(
      this.#disk,
      () => isOn,
      () => this.isFull,
    )
    // A page that was closed asks for nothing more.
    const ask = <T>(work: () => T) => (isOn ? service.answer(work) : new Promise<never>(() => {}))
    const courier = messageCourier({
      send: ({ id, content }) =>
        ask(() => {
          const stored = service.store({ clientMessageId: id, ...content }, 'me')
          return { ...stored }
        }),
      photos: async () => ({
        async prepare(content) {
          await wait(15)
          return { kind: 'image', sha256: '', file: { content, width: 4, height: 3 } }
        },
        // The upload gives back the name under which the photo was kept.
        upload: (_, options) => ask(() => options!.keptAs!),
      }),
    })
    const outbox = new Outbox({
      journal: new ParcelJournal(store),
      kindOf: async () => messageParcels as ParcelKind,
      courierOf: () => courier as Courier<unknown, unknown>,
      // Only photos are taken back here that have never left.
      serviceTime: () => undefined,
      recallOf: () => async () => undefined,
    })
    const chats = new ChatOutbox(outbox, 'me')
    const history = new ChatHistory({
      fetchPage: before => service.answer(() => service.page(before)),
      fetchChanges: mark => service.answer(() => service.changes(mark)),
      fetchMessage: id => service.answer(() => service.messages.find(each => each.id === id)!),
      keptMessages: async () => this.kept,
      // Replaces kept messages by id, so that a new start has the latest of each, and then tells
      // the outbox side that they have arrived.
      arrived: messages => {
        if (!isOn) return
        this.kept = [...this.kept.filter(({ id }) => !messages.some(each => each.id === id)), ...messages]
        void chats.arrived(messages)
      },
      delete: async () => {},
    })
    outbox.delivered.listen(({ parcel, outcome, asked }) => {
      const message = outcome as ChatMessage
      // Has to come before the put below, which would hide the gap. A parcel that is still in the
      // outbox, or a message already in the history, is no blink.
      if (!outbox.state.some(({ id }) => id === parcel.id) && !this.has(message)) this.blinks.push(parcel.id)
      history.put([message], asked)
    })
    this.turnOff = () => {
      isOn = false
      outbox.dispose()
      history.dispose()
    }
    Object.assign(this, { outbox, chats, history })
    this.connect()
  }

  /**
   * Class fields are set before the constructor's body runs, so the function that start assigns is
   * not overwritten by this one.
   */
  turnOff = () => {}

  has = ({ id }: ChatMessage) => this.history.state.value?.items.some(each => each.id === id) ?? false

  connect() {
    const { service, outbox, history } = this
    // A new object each time, by which the service knows that earlier events are void. Deletions
    // go to remove, other changes to hear.
    service.phone = {
      hear: message => (message.deletedAt ? history.remove(message.id) : history.hear(message)),
    }
    // Events from the time without a line are not repeated. The outbox is told to try again, and
    // the history to ask for what it did not hear.
    outbox.hurry()
    history.lineIsBack()
    history.upkeep.mayHaveChanged()
  }

  async write(text: string, photo?: Blob) {
    this.written.push(text)
    const content = { conversationId: 'chat', text }
    // From here on a text must be found on the screen. A photo counts only once its parcel is on
    // the disk. That search includes the quotation marks, so that "text 1" does not match "text
    // 10".
    if (!photo) this.seen.add(text)
    try {
      await (photo ? this.chats.sendPhoto(content, photo) : this.chats.send(content))
      // A photo leaves a full phone, too, but is lost with the page.
      if (this.#stored.some(([, parcel]) => JSON.stringify(parcel).includes(`"${text}"`))) this.seen.add(text)
    } catch {
      // The app was closed meanwhile.
    }
  }

  /** Whatever it would send after a restart. */
  get waiting() {
    return [...this.#disk.keys()].filter(key => /parcel/.test(key))
  }

  get #stored() {
    return [...this.#disk].filter(([key]) => key.startsWith('durable:parcel'))
  }

  rows = () =>
    chatTimeline('me', this.history.state.value?.items ?? [], this.outbox.state as readonly OutgoingMessage[])
}

/** The text without its corrections, which only add exclamation marks. */
const textOf = ({ text }: ChatMessage) => text?.replace(/!+$/, '')

/**
 * Steps without a weight count as 1, so the weights add up to 15 and writing makes up a third of
 * all steps.
 */
const step = fc.oneof(
  { weight: 5, arbitrary: fc.constant('I write' as const) },
  { weight: 2, arbitrary: fc.constant('I send a photo' as const) },
  { weight: 4, arbitrary: fc.constant('friend writes' as const) },
  fc.constantFrom('the line breaks', 'the line is back', 'the phone starts anew', 'older ones', 'wait'),
  fc.constantFrom('the phone is full', 'the phone has room'),
  fc.record({ place: fc.nat(50), change: fc.constantFrom('correct', 'delete', 'restore') }),
  fc.record({ fault: fc.constantFrom<Fault>('lost before', 'lost after', 'busy') }),
)

test('whatever becomes of the line and the phone, every message is there once, in order, and never blinks', async () => {
  await fc.assert(
    fc.asyncProperty(
      fc.nat(12),
      fc.array(fc.record({ step, pause: fc.nat(150) }), { maxLength: 60 }),
      async (before, steps) => {
        const service = new Service()
        const friendWrites = () =>
          service.store({ clientMessageId: crypto.randomUUID(), text: 'hi' }, 'friend')
        // Up to 12 messages are there at the start. More than 5 do not fit on one page, so older
        // ones remain to be loaded.
        for (let i = 0; i < before; i++) friendWrites()
        const phone = new Phone(service)
        await pass(0)
        const look = () => {
          const rows = phone.rows()
          // A message shown from the outbox and from the history at once would give the same key
          // twice.
          expect(new Set(rows.map(rowKeyOf)).size).toBe(rows.length)
          // Until a first page is there, only the keys can be checked.
          if (!phone.history.state.value) return
          const loaded = rows[0]?.id ?? ''
          const texts = new Set(rows.map(textOf))
          // A deleted message that is back may not have been heard of yet.
          for (const { clientMessageId, deletedAt } of rows)
            if (deletedAt) texts.add(service.written.get(clientMessageId))
          // A text may be absent from the rows if the service holds it as deleted, or if it is
          // older than the first row and thus on a page not loaded yet.
          const missing = [...phone.seen].filter(text => {
            const stored = service.messages.find(each => service.written.get(each.clientMessageId!) === text)
            return !texts.has(text) && !stored?.deletedAt && !(stored && stored.id < loaded)
          })
          expect(missing).toEqual([])
        }
        for (const { step, pause } of steps) {
          // The count of texts so far makes each name unique, so a text identifies its message in
          // all later checks.
          const name = `text ${phone.written.length}`
          // Not awaited: further steps are to fall into the middle of a send.
          if (step === 'I write') void phone.write(name)
          else if (step === 'I send a photo') void phone.write(name, new Blob())
          else if (step === 'friend writes') friendWrites()
          else if (step === 'the line breaks') service.phone = undefined
          else if (step === 'the phone is full') phone.isFull = true
          else if (step === 'the phone has room') phone.isFull = false
          else if (step === 'the line is back') phone.connect()
          else if (step === 'the phone starts anew') {
            phone.turnOff()
            phone.start()
            // No look is taken during the first 20 ms of a new start.
            await pass(20)
          } else if (step === 'older ones') void phone.history.loadMore()
          else if (step === 'wait') await pass(2_000)
          else if ('fault' in step) service.faults.push(step.fault)
          else service.change(step.place, step.change)
          // A pause of 0 gives no look, so steps can follow each other at once. One of 40 gives
          // three looks over 45 ms, one of 150 gives ten.
          for (let i = 0; i < pause; i += 15) {
            await pass(15)
            look()
          }
        }
        // Faults that were not used up would otherwise hit the requests of the final phase.
        service.faults.length = 0
        phone.connect()
        // A phone that was ever full gets room and a new start, so that the end is judged by what
        // was stored and not by what was only in memory.
        if (steps.some(({ step }) => step === 'the phone is full')) {
          phone.isFull = false
          phone.turnOff()
          phone.start()
        }
        // Two minutes of fake time leave room for waiting retries.
        await pass(120_000)
        // Loads the remaining pages so that the whole conversation can be compared. An answer
        // takes 60 ms, so 100 are enough for each round.
        while (phone.history.state.value!.hasMore) {
          void phone.history.retryMore()
          await pass(100)
        }
        const shown = (messages: readonly ChatMessage[]) =>
          messages.map(({ id, text, deletedAt }) => `${id} ${deletedAt ? 'deleted' : text}`)
        // The app was closed before these photos were stored: the member is told, and picks them again.
        for (const { id, content, failure } of phone.outbox.state as readonly OutgoingMessage[]) {
          // Nothing else may be left in the outbox: a text, or a photo once found on the disk,
          // would fail here.
          expect([failure?.code, phone.seen.has(content.text!)]).toEqual(['chat_photo_unavailable', false])
          void phone.chats.discard(id)
        }
        await pass(100)
        expect(phone.waiting).toEqual([])
        expect(phone.blinks).toEqual([])
        // Equal lists mean the same messages with the same text or deletion, in the same order,
        // and nothing besides.
        expect(shown(phone.rows())).toEqual(shown(service.messages))
        const mine = service.messages.filter(({ senderId }) => senderId === 'me')
        // Looks up the text as first written, so corrections and deletions do not disturb the
        // comparison.
        const arrived = mine.map(({ clientMessageId }) => service.written.get(clientMessageId))
        // A photo may just have been stored when the app was closed.
        const inOrder = phone.written.filter(text => phone.seen.has(text) || arrived.includes(text))
        // The service's ids follow the order of storing, so this compares arrival with writing.
        // Texts neither seen nor arrived are left out: those are photos lost with a page.
        expect(arrived).toEqual(inOrder)
      },
    ),
    { numRuns: 200 },
  )
})
