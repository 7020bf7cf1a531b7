import { Controller } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { reporter } from '../errors/reporter'
import { LocalStorageUnavailable } from '../errors/user_facing_error'
import { Events } from '../events'
import { present } from '../json'
import { ApiException } from '../network/api_exception'
import { Attempts, type Couriers, isRefused } from './attempts'
import { Departures } from './departures'
import type { Delivery, Parcel, ParcelFiles, ParcelKind, Progress, Recalled } from './parcel'
import { type ParcelStore, WaitingParcels } from './waiting_parcels'

/** In milliseconds: the rest before the phone is asked again for what it could not read. */
const pause = 30_000
/** In milliseconds: so long after it could last be sent, a refused parcel goes if its member has heard of that. */
const useless = 24 * 3_600_000
/** So many arrived parcels can still be taken back by whoever was about to do so. */
const remembered = 20

/** The code of a parcel that nobody has refused: its member wants to change it. */
const reopened = 'reopened'
const forChanges = () => ({ failure: new ApiException({ code: reopened }), isTold: true })
export const isReopened = (failure: ApiException | undefined) => failure?.code === reopened

interface Address {
  readonly id?: string
  /** The line to wait in, instead of the one that `lineOf` of its kind names. */
  readonly line?: string
  readonly files?: ParcelFiles
  /** Its member has not sent it yet: it stands among the refused ones, for them to go on with. */
  readonly isUnfinished?: boolean
}

/**
 * Everything that a member has sent off, from the tap until the service has it, in the order of the taps. It shows at
 * once, and leaves only when it is stored: whatever becomes of the line or the phone, it goes out, and under the id that
 * it was given here, so that none arrives twice. What the service refuses waits for the member and holds up no other.
 *
 * Here is what members do with their parcels. `WaitingParcels` keeps these, `Departures` says when each may leave, and
 * `Attempts` brings one to the service and reads the answer.
 */
export class Outbox extends Controller<readonly Parcel[]> {
  /** The service has a parcel. Told before that leaves the outbox, so that it never blinks on the screen. */
  readonly delivered = new Events<Delivery>()
  /** A parcel did not arrive at once, or its member has left the page where they saw it leave. */
  readonly delayed = new Events<Parcel>()
  /** The service no longer has a parcel that its member had taken back. */
  readonly recalled = new Events<Recalled>()
  readonly #serviceTime: Couriers['serviceTime']
  /** The service has a parcel that its member had taken back, and lets nobody remove it. */
  readonly notRecalled = new Events<Parcel>()
  readonly #parcels: WaitingParcels
  readonly #attempts: Attempts
  readonly #departures: Departures
  /** By id: the last ones that the service has. A menu or a question that was opened before may still name them. */
  readonly #arrived = new Map<string, Parcel>()
  #restored: Promise<void> | undefined
  #isKnown = false
  #readAgain = () => {}
  /** By id: who waits for the outcome of a parcel. */
  readonly #awaited = new Map<string, { settle: () => void; fail: (why: ApiException) => void }>()

  constructor({ courierOf, recallOf, serviceTime, ...store }: ParcelStore & Couriers) {
    super([])
    this.#serviceTime = serviceTime
    const isCurrent = () => this.isCurrent
    this.#parcels = new WaitingParcels(store, this.#show)
    this.#attempts = new Attempts({
      courierOf,
      recallOf,
      serviceTime,
      isCurrent,
      parcels: this.#parcels,
      arrived: delivery => this.delivered.tell(delivery),
      recalled: recalled => this.recalled.tell(recalled),
      notRecalled: parcel => this.notRecalled.tell(parcel),
      refused: (id, why) => this.#awaited.get(id)?.fail(why),
      drop: (id, madeAs) => this.drop(id, madeAs),
    })
    this.#departures = new Departures({
      isCurrent,
      parcels: this.#parcels,
      attempt: this.#attempts.make,
      tellOfDelay: parcel => this.delayed.tell(parcel),
      expire: id => void this.#expire(id),
    })
    void this.#start()
  }

  /** While this is false, the state may lack parcels from before the app has started. */
  get isKnown() {
    return this.#isKnown
  }

  /** What its member has taken back, as long as the service may have it. With a failure: others may go on seeing it. */
  get withdrawn(): readonly Parcel[] {
    return this.#parcels.all.filter(each => each.isWithdrawn)
  }

  /** Whether a parcel has to wait: for the line, or until something else is gone for certain. */
  readonly isHeldUp = (parcel: Parcel) => parcel.doubtfulSince !== undefined || this.#parcels.isBehind(parcel)

  /** Settles once all parcels from before the app has started are known. */
  async restored(): Promise<void> {
    await this.#restore()
  }

  readonly kindOf = (parcel: Parcel): ParcelKind => this.#parcels.kindOf(parcel)

  /**
   * Shows the parcel at once, and settles when it is stored; a full phone sends it from memory. The same id is the same
   * parcel, however often it is added.
   */
  add<Content, Outcome>(
    kind: ParcelKind<Content, Outcome>,
    content: Content,
    {
      id = crypto.randomUUID(),
      line = kind.lineOf?.(content) ?? kind.name,
      files = {},
      isUnfinished = false,
    }: Address = {},
  ): Promise<void> {
    const known = this.#parcels.storing(id) ?? (this.#parcels.find(id) && Promise.resolve())
    if (known) return known
    if (!this.isCurrent) return Promise.reject(new LocalStorageUnavailable())
    const sentAt = this.#parcels.nextMoment()
    const made = { id, kind: kind.name, line, sentAt, content, files }
    const before = [...this.#arrived.values()].filter(each => each.line === line)
    const others = before.flatMap(({ madeAs = [] }) => madeAs)
    const parcel = {
      ...made,
      ...present({ notBefore: this.#serviceTime(), others: others.length > 0 ? others : undefined }),
      ...(isUnfinished && forChanges()),
    }
    const storing = this.#parcels.add(kind as ParcelKind, parcel, () => this.isCurrent)
    // Whoever sends more is there, and hopes for an answer to what waits before it as well.
    this.#departures.wake(line)
    const next = () => this.#departures.next()
    storing.then(next, next)
    return storing
  }

  /** Sends what the member wants now. Of this kind, what wanted something else there and still waits is not sent any more. */
  replace<Content, Outcome>(
    kind: ParcelKind<Content, Outcome>,
    content: Content,
    isRepealed: (earlier: Content) => boolean,
    address?: Address,
  ): Promise<void> {
    const repealed = this.state.filter(
      each => each.kind === kind.name && !each.failure && isRepealed(each.content as Content),
    )
    const storing = this.add(kind, content, address)
    // At once, so that none of them leaves in this moment.
    for (const { id } of repealed) void this.withdraw(id)
    return storing
  }

  /** Settles when the parcel is not here any more, since the service has it. Fails when it was refused. */
  outcomeOf(id: string): Promise<void> {
    return new Promise((settle, fail) => this.#awaited.set(id, { settle, fail }))
  }

  /** Sends a refused parcel again, as it was or with these changes. */
  async retry(id: string, changes: Progress<unknown> = {}): Promise<void> {
    this.#departures.release(id)
    const refused = this.#parcels.find(id)
    // A parcel that may not be sent late gets a new time, since its member has just asked for it again.
    const anew = refused &&
      this.#parcels.freshFor(refused) < Number.POSITIVE_INFINITY && { sentAt: this.#parcels.nextMoment() }
    const again = ({ failure: _, isTold: __, failingSince: ___, ...parcel }: Parcel): Parcel => ({
      ...parcel,
      ...anew,
      ...changes,
    })
    if (refused) {
      const isWhole = Object.keys(changes.files ?? {}).every(name => name in refused.files)
      // Until its new files are stored, only the refused parcel outlasts the page, and must then be told of anew.
      this.#parcels.note(isWhole ? again(refused) : { ...refused, isTold: false })
    }
    await this.#parcels.change(id, again)
    this.hurry()
  }

  /** The member has heard of a failure. There is nothing to decide about what can't be taken back. */
  async markTold(id: string): Promise<void> {
    const parcel = this.#parcels.find(id)
    if (parcel?.isWithdrawn && isRefused(parcel)) await this.drop(id)
    else await this.#parcels.change(id, each => ({ ...each, isTold: true }))
  }

  /** Takes a parcel back: it disappears at once, and is gone when the service is sure to have nothing of it. */
  async withdraw(id: string): Promise<void> {
    const parcel = this.#parcels.find(id)
    if (!parcel) return this.#recallArrived(id)
    if (parcel.isWithdrawn) return
    const mayBeThere = parcel.doubtfulSince || this.#departures.isLeaving(id)
    if (!mayBeThere || !this.kindOf(parcel).recall) return this.#remove(id)
    this.#attempts.end(id)
    const isStored = this.#parcels.changeAtOnce(id, ({ failure: _, isTold: __, ...each }) => ({
      ...each,
      isWithdrawn: true,
    }))
    this.#departures.release(id)
    this.#departures.next()
    await isStored
  }

  async #recallArrived(id: string) {
    const parcel = this.#arrived.get(id)
    if (!parcel || !this.isCurrent || !this.kindOf(parcel).recall) return
    this.#arrived.delete(id)
    await this.#parcels.add(this.kindOf(parcel), { ...parcel, isWithdrawn: true }, () => this.isCurrent)
    this.#departures.next()
  }

  /**
   * Takes a parcel back for its member to change. It then stands among the refused ones under a new id, for the service
   * may know the old one. Gives the new id, or undefined when the parcel has arrived meanwhile.
   */
  async reopen(id: string, changes: Progress<unknown> = {}): Promise<string | undefined> {
    const parcel = this.#parcels.find(id)
    if (!parcel) return undefined
    const { doubtfulSince: _, failingSince: __, inPlaceOf = [], ...rest } = parcel
    const another = { id: crypto.randomUUID(), ...forChanges() }
    if (!(await this.#parcels.copy(id, { ...rest, ...changes, ...another, inPlaceOf: [...inPlaceOf, id] })))
      return undefined
    await this.withdraw(id)
    return another.id
  }

  /** Lets a parcel go: the service has it, whoever says so, or its content stands elsewhere. */
  drop(id: string, madeAs?: string): Promise<void> {
    const parcel = this.#parcels.find(id)
    if (parcel && madeAs !== undefined) this.#tellApart(parcel, madeAs)
    if (parcel && !parcel.isWithdrawn) {
      this.#arrived.set(id, { ...parcel, files: {}, ...present({ madeAs }) })
      for (const [first] of this.#arrived) if (this.#arrived.size > remembered) this.#arrived.delete(first)
    }
    return this.#remove(id)
  }

  /** What still waits in the line is something else than what the service has just made. */
  #tellApart({ id, line }: Parcel, madeAs: string) {
    const isOther = (each: Parcel) => each.line === line && each.id !== id
    for (const { id } of this.#parcels.all.filter(isOther))
      void this.#parcels.changeAtOnce(id, ({ others = [], ...each }) => ({
        ...each,
        others: [...others, madeAs],
      }))
  }

  async #remove(id: string) {
    this.#attempts.forget(id)
    this.#awaited.get(id)?.settle()
    this.#awaited.delete(id)
    const isGone = this.#parcels.drop(id)
    this.#departures.release(id)
    await isGone
    this.#departures.next()
  }

  /**
   * The member has left the page where they saw this parcel leave: they hear that it goes out all the same, or that it
   * doesn't, since they have taken it back to change it.
   */
  tellOfDelay(id: string) {
    const parcel = this.#parcels.find(id)
    if (!parcel || parcel.isWithdrawn) return
    if (!parcel.failure || isReopened(parcel.failure)) this.delayed.tell(parcel)
  }

  /** Ends all pauses, since there is reason to hope for an answer. */
  hurry() {
    this.#departures.hurry()
    void this.#start()
  }

  override dispose() {
    this.#readAgain()
    this.#departures.stop()
    this.#parcels.stop()
  }

  async #start() {
    this.#readAgain()
    try {
      await this.#restore()
    } catch (error) {
      if (error instanceof ApiException) reporter.recordMessage(`outbox waits for its code: ${error}`)
      else reporter.reportError(error, 'outbox not restored')
      this.#readAgain = after(pause, () => void this.#start())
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
      throw error
    })
    return this.#restored
  }

  async #read() {
    const before = await this.#parcels.read()
    for (const { inPlaceOf = [] } of before) for (const id of inPlaceOf) void this.withdraw(id)
    for (const parcel of before)
      if (!parcel.failure && this.kindOf(parcel).isAskedFor) this.#departures.hold(parcel)
    this.#isKnown = true
    this.#show()
    for (const parcel of before)
      if (parcel.isTold && this.#parcels.freshFor(parcel) < -useless) void this.drop(parcel.id)
    this.#departures.open()
  }

  async #expire(id: string) {
    await this.#parcels.change(id, each => ({ ...each, failure: new ApiException({}) }))
    this.#departures.next()
  }

  readonly #show = () => {
    this.state = this.#parcels.shown
  }
}
