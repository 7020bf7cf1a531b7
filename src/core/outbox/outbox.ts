import { Controller } from '@/platform/container/container'
import { FileError } from '@/platform/files/database'
import { holdPageFor } from '@/platform/page/leaving'
import { after } from '@/platform/time/timers'
import { Turns } from '@/platform/time/turns'
import { reporter } from '../errors/reporter'
import { LocalStorageUnavailable } from '../errors/user_facing_error'
import { Events } from '../events'
import { FormatError, Json } from '../json'
import { moment } from '../moment'
import { UnknownApiValue } from '../network/api_enum'
import { ApiException } from '../network/api_exception'
import type { Courier, Delivery, Parcel, ParcelFiles, ParcelKind, Progress, Recall, Recalled } from './parcel'
import type { ParcelJournal, StoredParcel } from './parcel_journal'

/** In milliseconds: how long a parcel rests after an attempt that failed. `hurry` ends it sooner. */
const pause = 30_000
/** In milliseconds: so long after it could last be sent, a refused parcel goes if its member has heard of that. */
const useless = 24 * 3_600_000
/** In milliseconds: the service may fail at a parcel for so long before its member hears of it and decides. */
const longestFailing = 2 * 3_600_000
/** In milliseconds: the rest before a parcel is recalled, for a service that didn't answer may still be at it. */
const stillAtIt = 3_000
/** In milliseconds: whoever has waited longer than this wonders what became of their parcel, and is told. */
const atOnce = 4_000
/** So many parcels leave at once, and so many of them with files. */
const most = 4
const mostWithFiles = 2

/** The code of a parcel that nobody has refused: its member wants to change it. */
const reopened = 'reopened'
export const isReopened = (failure: ApiException | undefined) => failure?.code === reopened

interface Needs {
  readonly journal: Pick<ParcelJournal, 'note' | 'forgetNote' | 'keep' | 'drop' | 'read'>
  /** Undefined for a kind that only another build knows. Fails while the code of the kinds can't be loaded. */
  readonly kindOf: (name: string) => Promise<ParcelKind | undefined>
  readonly courierOf: (kind: ParcelKind) => Courier<unknown, unknown>
  readonly recallOf: (kind: ParcelKind) => Recall<unknown, unknown> | undefined
}

interface Address {
  readonly id?: string
  /** The line to wait in, instead of the one that `lineOf` of its kind names. */
  readonly line?: string
  readonly files?: ParcelFiles
}

type Waiting = readonly Parcel[]

/**
 * Everything that a member has sent off, from the tap until the service has it, in the order of the taps. It shows at
 * once, and leaves only when it is stored: whatever becomes of the line or the phone, it goes out, and under the id that
 * it was given here, so that none arrives twice. What the service refuses waits for the member and holds up no other.
 */
export class Outbox extends Controller<Waiting> {
  /** The service has a parcel. Told before that leaves the outbox, so that it never blinks on the screen. */
  readonly delivered = new Events<Delivery>()
  /** A parcel did not arrive at once: it needs a line, or the service fails at it. */
  readonly delayed = new Events<Parcel>()
  /** The service no longer has a parcel that its member had taken back. */
  readonly recalled = new Events<Recalled>()
  readonly #needs: Needs
  readonly #kinds = new Map<string, ParcelKind>()
  /** In the order of the taps, also those with files that are still on their way into the journal. */
  #all: Waiting = []
  /** By id: parcels on their way into the journal. Until that is done, they may not leave. */
  readonly #storing = new Map<string, Promise<void>>()
  /** Changes of one parcel are made one after the other. */
  readonly #turns = new Turns()
  #restored: Promise<void> | undefined
  #isRestored = false
  #isKnown = false
  /** The parcel of each line that is on its way to the service. */
  readonly #leaving = new Map<string, Parcel>()
  /** By id: tells the courier of a parcel that nobody wants it at the service any more. */
  readonly #ends = new Map<string, AbortController>()
  /** By id: parcels that failed for a reason that passes, with what ends their pause. */
  readonly #resting = new Map<string, () => void>()
  /** By id: parcels that leave once the member asks again, with what ends that time. */
  readonly #held = new Map<string, () => void>()
  /** By id: who waits for the outcome of a parcel. */
  readonly #awaited = new Map<string, { settle: () => void; fail: (why: ApiException) => void }>()
  #hurries = 0

  constructor(needs: Needs) {
    super([])
    this.#needs = needs
    void this.#start()
  }

  /** While this is false, the state may lack parcels from before the app has started. */
  get isKnown() {
    return this.#isKnown
  }

  /** Settles once all parcels from before the app has started are known. */
  async restored(): Promise<void> {
    await this.#restore()
  }

  /**
   * Shows the parcel at once, and settles when it is stored. A full phone sends words from memory; pictures are taken
   * back, and not sent. The same id is the same parcel, however often it is added.
   */
  add<Content, Outcome>(
    kind: ParcelKind<Content, Outcome>,
    content: Content,
    { id = crypto.randomUUID(), line = kind.lineOf?.(content) ?? kind.name, files = {} }: Address = {},
  ): Promise<void> {
    const known = this.#storing.get(id) ?? (this.#find(id) && Promise.resolve())
    if (known) return known
    if (!this.isCurrent) return Promise.reject(new LocalStorageUnavailable())
    this.#kinds.set(kind.name, kind as ParcelKind)
    const parcel: Parcel = { id, kind: kind.name, line, sentAt: this.#nextMoment(), content, files }
    this.#needs.journal.note(id, this.#stored(parcel))
    this.#all = [...this.#all, parcel]
    const storing = this.#store(parcel)
    this.#storing.set(id, storing)
    // Whoever sends more is there, and hopes for an answer to what waits before it as well.
    for (const each of this.#all) if (each.line === line) this.#wake(each.id)
    if (hasFiles(parcel)) holdPageFor(storing)
    this.#show()
    return storing
  }

  /** A time later than those of all other parcels: they are sent in this order. */
  #nextMoment(now = new Date()): Date {
    const last = this.#all.at(-1)?.sentAt.getTime() ?? 0
    return now.getTime() > last ? now : new Date(last + 1)
  }

  async #store(parcel: Parcel) {
    const { id } = parcel
    try {
      await this.#turns.take(id, () => this.#needs.journal.keep(this.#stored(parcel)))
    } catch (error) {
      // The login has just ended: the note stays in the closed journal, and goes out when the member is back.
      if (!this.isCurrent) return
      // Words can leave from memory, and their note outlasts the page. Files must be stored before they are uploaded.
      if (!hasFiles(parcel) && error instanceof FileError) {
        reporter.reportError(error, 'a parcel that was not stored')
        return
      }
      this.#needs.journal.forgetNote(id)
      this.#all = this.#all.filter(each => each.id !== id)
      throw asStorageFailure(error)
    } finally {
      this.#storing.delete(id)
      this.#show()
      this.#pump()
    }
  }

  /** Settles when the parcel is not here any more, since the service has it. Fails when it was refused. */
  outcomeOf(id: string): Promise<void> {
    return new Promise((settle, fail) => this.#awaited.set(id, { settle, fail }))
  }

  readonly kindOf = (parcel: Parcel): ParcelKind => this.#kinds.get(parcel.kind)!

  /** Sends a refused parcel again, as it was or with these changes. */
  async retry(id: string, changes: Progress<unknown> = {}): Promise<void> {
    this.#letGo(id)
    const refused = this.#find(id)
    // A parcel that may not be sent late gets a new time, since its member has just asked for it again.
    const anew = refused &&
      this.#freshFor(refused) < Number.POSITIVE_INFINITY && { sentAt: this.#nextMoment() }
    const again = ({ failure: _, isTold: __, failingSince: ___, ...parcel }: Parcel): Parcel => ({
      ...parcel,
      ...anew,
      ...changes,
    })
    if (refused) {
      const isWhole = Object.keys(changes.files ?? {}).every(name => name in refused.files)
      // Until its new files are stored, only the refused parcel outlasts the page, and must then be told of anew.
      this.#needs.journal.note(id, this.#stored(isWhole ? again(refused) : { ...refused, isTold: false }))
    }
    await this.#change(id, again)
    this.hurry()
  }

  async markTold(id: string): Promise<void> {
    await this.#change(id, parcel => ({ ...parcel, isTold: true }))
  }

  /** Takes a parcel back: it disappears at once, and is gone when the service is sure to have nothing of it. */
  async withdraw(id: string): Promise<void> {
    const parcel = this.#find(id)
    if (!parcel || parcel.isWithdrawn) return
    const mayBeThere = parcel.doubtfulSince || [...this.#leaving.values()].some(each => each.id === id)
    if (!mayBeThere || !this.kindOf(parcel).recall) return this.drop(id)
    this.#ends.get(id)?.abort()
    const withdrawn = { ...parcel, isWithdrawn: true }
    this.#all = this.#all.map(each => (each === parcel ? withdrawn : each))
    this.#show()
    this.#needs.journal.note(id, this.#stored(withdrawn))
    this.#letGo(id)
    this.#wake(id)
    this.#pump()
    await this.#change(id, now => now)
  }

  /**
   * Takes a parcel back for its member to change. It then stands among the refused ones under a new id, for the service
   * may know the old one. Gives the new id, or undefined when the parcel has arrived meanwhile.
   */
  async reopen(id: string, changes: Progress<unknown> = {}): Promise<string | undefined> {
    const parcel = this.#find(id)
    if (!parcel) return undefined
    const { doubtfulSince: _, failingSince: __, ...rest } = parcel
    const another = { id: crypto.randomUUID(), failure: new ApiException({ code: reopened }), isTold: true }
    const other: Parcel = { ...rest, ...changes, ...another }
    await this.#needs.journal.keep(this.#stored(other)).catch(error => {
      throw asStorageFailure(error)
    })
    if (!this.#find(id)) {
      await this.#needs.journal.drop(other.id)
      return undefined
    }
    this.#all = [...this.#all, other]
    await this.withdraw(id)
    return other.id
  }

  /** Lets a parcel go: the service has it, whoever says so, or its content stands elsewhere. */
  async drop(id: string): Promise<void> {
    this.#ends.get(id)?.abort()
    this.#ends.delete(id)
    this.#awaited.get(id)?.settle()
    this.#awaited.delete(id)
    this.#all = this.#all.filter(each => each.id !== id)
    this.#show()
    this.#letGo(id)
    this.#wake(id)
    this.#needs.journal.note(id, undefined)
    await this.#turns
      .take(id, () => this.#needs.journal.drop(id))
      .catch(error => reporter.reportError(error, 'a parcel that was not removed'))
    this.#pump()
  }

  /** Ends all pauses, since there is reason to hope for an answer. */
  hurry() {
    this.#hurries++
    for (const wake of this.#resting.values()) wake()
    this.#resting.clear()
    void this.#start()
  }

  override dispose() {
    for (const end of this.#held.values()) end()
    for (const wake of this.#resting.values()) wake()
  }

  async #start() {
    try {
      await this.#restore()
      this.#pump()
    } catch (error) {
      if (error instanceof ApiException) reporter.recordMessage(`outbox waits for its code: ${error}`)
      else reporter.reportError(error, 'outbox not restored')
      this.#rest('the journal')
      // Whoever waits for the stored parcels goes on without them, as long as the phone can't read them.
      if (!this.#isKnown) {
        this.#isKnown = true
        this.#show()
      }
    }
  }

  #restore(): Promise<void> {
    this.#restored ??= this.#read().catch(error => {
      this.#restored = undefined
      throw asStorageFailure(error)
    })
    return this.#restored
  }

  async #read() {
    const stored = await this.#needs.journal.read()
    const parcels = await Promise.all(stored.map(each => this.#open(each)))
    const isNew = (parcel: Parcel | undefined): parcel is Parcel =>
      parcel !== undefined && !this.#find(parcel.id)
    const added = this.#all
    this.#all = parcels.filter(isNew)
    this.#doubt()
    for (const parcel of this.#all)
      if (!parcel.failure && this.#kinds.get(parcel.kind)!.isAskedFor) this.#hold(parcel)
    // If the phone's clock has gone back since, these would come before the older ones at the next start.
    for (const each of added) {
      const sentAt = this.#nextMoment(each.sentAt)
      this.#all = [...this.#all, { ...each, sentAt }]
      if (sentAt !== each.sentAt) void this.#change(each.id, now => now)
    }
    this.#isRestored = true
    this.#isKnown = true
    this.#show()
    for (const parcel of this.#all)
      if (parcel.isTold && this.#freshFor(parcel) < -useless) void this.drop(parcel.id)
  }

  /** The first parcel of each line may have arrived without the last page having heard so. The others had not left. */
  #doubt() {
    const seen = new Set<string>()
    this.#all = this.#all.map(parcel => {
      const { line, kind, failure, sentAt } = parcel
      if (failure || (seen.has(line) && line !== kind)) return parcel
      seen.add(line)
      return { doubtfulSince: sentAt, ...parcel }
    })
  }

  /** A stored parcel that this build doesn't know, or can't read, stays in the journal and bothers nobody. */
  async #open(stored: StoredParcel): Promise<Parcel | undefined> {
    // Fails when the code can't be had yet: a parcel that was skipped would wait for the next start of the app.
    const kind = this.#kinds.get(stored.kind) ?? (await this.#needs.kindOf(stored.kind))
    if (!kind) return undefined
    try {
      this.#kinds.set(kind.name, kind)
      return { ...stored, content: kind.read(Json.of(stored.content, kind.name)) }
    } catch (error) {
      reporter.reportError(error, 'a parcel that was not read')
      return undefined
    }
  }

  #stored(parcel: Parcel): StoredParcel {
    return { ...parcel, content: this.#kinds.get(parcel.kind)!.write(parcel.content) }
  }

  #find = (id: string) => this.#all.find(each => each.id === id)

  /**
   * Changes a parcel: first in the journal, then on the screen. Undefined when it is no longer there. A full phone
   * stops nobody: after a restart, that step is done again.
   */
  #change(id: string, change: (parcel: Parcel) => Parcel): Promise<Parcel | undefined> {
    return this.#turns.take(id, async () => {
      const parcel = this.#find(id)
      if (!parcel) return undefined
      const changed = change(parcel)
      await this.#needs.journal
        .keep(this.#stored(changed))
        .catch(error => reporter.reportError(error, 'a parcel that was not kept'))
      // The parcel may have been taken back meanwhile.
      this.#all = this.#all.map(each => (each.id === id ? change(each) : each))
      this.#show()
      return this.#find(id)
    })
  }

  #show() {
    // Parcels with files show only once they are stored: whoever sees that something was sent may close the app.
    this.state = this.#all.filter(
      parcel => !parcel.isWithdrawn && !(hasFiles(parcel) && this.#storing.has(parcel.id)),
    )
  }

  #pump() {
    if (!this.isCurrent || !this.#isRestored) return
    const seen = new Set<string>()
    for (const parcel of this.#all) {
      const { line, id, kind, failure, failingSince, isWithdrawn } = parcel
      if ((failure && !isWithdrawn) || this.#held.has(id) || seen.has(line)) continue
      const isResting = this.#resting.has(id)
      if (isResting && failingSince && (line === kind || isWithdrawn)) continue
      seen.add(line)
      if (this.#storing.has(id) || this.#leaving.has(line) || isResting) continue
      if (this.#freshFor(parcel) <= 0 && !isWithdrawn) {
        void this.#expire(id)
        continue
      }
      const withFiles = [...this.#leaving.values()].filter(hasFiles)
      const hasRoom = this.#leaving.size < most && !(hasFiles(parcel) && withFiles.length >= mostWithFiles)
      if (hasRoom) void this.#attempt(parcel)
    }
  }

  #hold(parcel: Parcel) {
    const { id } = parcel
    this.#held.set(
      id,
      after(Math.max(this.#freshFor(parcel), 0), () => {
        this.#held.delete(id)
        void this.#expire(id)
      }),
    )
  }

  #letGo(id: string) {
    this.#held.get(id)?.()
    this.#held.delete(id)
  }

  async #attempt(parcel: Parcel) {
    const { line, id } = parcel
    const hurries = this.#hurries
    this.#leaving.set(line, parcel)
    const attempt = parcel.isWithdrawn ? this.#recall(parcel) : this.#deliver(parcel)
    const tellOfDelay = () => {
      const waiting = this.#find(id)
      if (waiting && !waiting.isWithdrawn) this.delayed.tell(waiting)
    }
    const cancel = after(atOnce, () => hasFiles(parcel) || tellOfDelay())
    const isSettled = await attempt.catch(error => {
      if (this.isCurrent) reporter.reportError(error, `not sent yet: ${parcel.kind}`)
      return false
    })
    cancel()
    this.#leaving.delete(line)
    if (!this.isCurrent) return
    if (!isSettled) tellOfDelay()
    const isWithdrawn = this.#find(id)?.isWithdrawn
    if (!isSettled && isWithdrawn && !parcel.isWithdrawn) this.#rest(id, stillAtIt)
    else if (!isSettled && hurries === this.#hurries)
      this.#rest(id, isWithdrawn ? pause : Math.min(pause, this.#freshFor(parcel)))
    this.#pump()
  }

  /** For how many more milliseconds the parcel may be sent. */
  #freshFor({ kind, sentAt }: Parcel) {
    const { freshFor = Number.POSITIVE_INFINITY } = this.#kinds.get(kind)!
    return sentAt.getTime() + freshFor - Date.now()
  }

  async #expire(id: string) {
    await this.#change(id, each => ({ ...each, failure: new ApiException({}) }))
    this.#pump()
  }

  /** Sends a parcel. False when it is worth another attempt. */
  async #deliver(parcel: Parcel): Promise<boolean> {
    const { id, kind } = parcel
    const left = new Date()
    let asked = moment()
    const end = new AbortController()
    this.#ends.set(id, end)
    const keep = async ({ content, files }: Progress<unknown>) => {
      const kept = await this.#change(id, each => ({
        ...each,
        ...(files && { files }),
        content: content ?? each.content,
      }))
      asked = moment()
      return end.signal.aborted ? undefined : kept
    }
    try {
      const outcome = await this.#needs.courierOf(this.#kinds.get(kind)!)(parcel, keep, end.signal)
      const sent = this.#find(id)
      if (!this.isCurrent || !(sent || outcome)) return true
      if (sent?.isWithdrawn) return this.#recall(sent, outcome)
      // Also when an event has told of the parcel and it was dropped meanwhile: the answer knows more.
      this.delivered.tell({ parcel: sent ?? parcel, outcome, asked })
      await this.drop(id)
      return true
    } catch (error) {
      if (!this.isCurrent) return true
      const sent = this.#find(id) ?? parcel
      if (isTaken(error)) {
        reporter.reportError(error, `sent, but its answer was not read: ${kind}`)
        if (sent.isWithdrawn) return this.#recall(sent)
        await this.drop(id)
        return true
      }
      if (!(error instanceof ApiException)) throw error
      const { statusCode } = error
      const isPassing = willPass(error)
      const isOfService = isPassing && statusCode !== undefined && ![401, 426].includes(statusCode)
      const { doubtfulSince, failingSince, isWithdrawn } = sent
      const news = {
        ...((isPassing || error.wasRepeated) && !doubtfulSince && { doubtfulSince: left }),
        ...(isOfService && !failingSince && { failingSince: left }),
      }
      const isHopeless = isOfService && failingSince && +left - +failingSince > longestFailing
      if (isPassing && !isHopeless) {
        reporter.recordMessage(`${kind} waits for the network: ${error}`)
        if (Object.keys(news).length > 0) await this.#change(id, each => ({ ...each, ...news }))
        return false
      }
      if (isWithdrawn) return this.#recall(sent)
      this.#awaited.get(id)?.fail(error)
      await this.#change(id, each => ({ ...each, ...news, failure: error }))
      return true
    }
  }

  /** Removes from the service what its member has taken back. False as long as something of it may be there. */
  async #recall(parcel: Parcel, made?: unknown): Promise<boolean> {
    const { id, kind } = parcel
    try {
      const outcome = await this.#needs.recallOf(this.#kinds.get(kind)!)!(parcel, made)
      if (!this.isCurrent) return true
      this.recalled.tell({ parcel, outcome })
    } catch (error) {
      if (!this.isCurrent) return true
      if (!(error instanceof ApiException)) throw error
      if (willPass(error)) {
        reporter.recordMessage(`${kind} is not taken back yet: ${error}`)
        await this.#change(id, each => ({ failingSince: new Date(), ...each }))
        return false
      }
      // The member may not go there any more, so nothing can be taken back.
      reporter.reportError(error, `not taken back: ${kind}`)
    }
    await this.drop(id)
    return true
  }

  #wake(id: string) {
    this.#resting.get(id)?.()
    this.#resting.delete(id)
  }

  #rest(id: string, time = pause) {
    this.#wake(id)
    const wake = after(Math.max(time, 0), () => {
      this.#resting.delete(id)
      void this.#start()
    })
    this.#resting.set(id, wake)
  }
}

const hasFiles = ({ files }: Parcel) => Object.keys(files).length > 0

function asStorageFailure(error: unknown): unknown {
  if (!(error instanceof FileError)) return error
  reporter.reportError(error, 'outbox storage unavailable')
  return new LocalStorageUnavailable()
}

/** The service has taken the parcel, but only another build can read its answer: the lists will bring the new thing. */
const isTaken = (error: unknown) => error instanceof FormatError || error instanceof UnknownApiValue

/** No refusal of the parcel: the service is busy or still at it, or the app or its session is too old. */
const willPass = ({ statusCode, code }: ApiException) =>
  statusCode === undefined ||
  statusCode >= 500 ||
  [401, 408, 426, 429].includes(statusCode) ||
  code === 'request_in_progress'
