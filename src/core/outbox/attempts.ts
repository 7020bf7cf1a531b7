import { reporter } from '../errors/reporter'
import { FormatError, present } from '../json'
import { moment } from '../moment'
import { UnknownApiValue } from '../network/api_enum'
import { ApiException } from '../network/api_exception'
import type { Courier, Delivery, Parcel, ParcelKind, Progress, Recall, Recalled } from './parcel'
import type { WaitingParcels } from './waiting_parcels'

/** In milliseconds: service or app may fail at a parcel for so long before its member hears of it and decides. */
const longestFailing = 2 * 3_600_000

export interface Couriers {
  readonly courierOf: (kind: ParcelKind) => Courier<unknown, unknown>
  readonly recallOf: (kind: ParcelKind) => Recall<unknown, unknown> | undefined
  /** In milliseconds, or undefined while it is unknown. */
  readonly serviceTime: () => number | undefined
}

type Left = Pick<Parcel, 'notBefore'> & Required<Pick<Parcel, 'doubtfulSince'>>

interface Needs extends Couriers {
  readonly parcels: Pick<WaitingParcels, 'behind' | 'find' | 'kindOf' | 'change'>
  readonly isCurrent: () => boolean
  readonly arrived: (delivery: Delivery) => void
  readonly recalled: (recalled: Recalled) => void
  readonly notRecalled: (parcel: Parcel) => void
  readonly refused: (id: string, why: ApiException) => void
  /** Nothing is left to do for a parcel. */
  readonly drop: (id: string, madeAs?: string) => Promise<void>
}

/** The ways of parcels to the service, and what each answer says: there, refused, or to be tried again. */
export class Attempts {
  readonly #needs: Needs
  /** By id: tells the courier of a parcel that nobody wants it at the service any more. */
  readonly #ends = new Map<string, AbortController>()
  /** By id: the moment in which a parcel left for the first time. 0: it may have left before this page began. */
  readonly #firstLeft = new Map<string, number>()

  constructor(needs: Needs) {
    this.#needs = needs
  }

  /** Sends a parcel, or takes it back. False when it is worth another attempt. */
  readonly make = (parcel: Parcel): Promise<boolean> =>
    parcel.isWithdrawn ? this.#recall(parcel) : this.#deliver(parcel)

  /** Nobody wants the parcel at the service any more. */
  end(id: string) {
    this.#ends.get(id)?.abort()
    this.#ends.delete(id)
  }

  /** Nothing of the parcel is left here. */
  forget(id: string) {
    this.end(id)
    this.#firstLeft.delete(id)
  }

  async #deliver(parcel: Parcel): Promise<boolean> {
    const { parcels, isCurrent, courierOf, serviceTime, arrived, drop } = this.#needs
    const { id } = parcel
    const left = present({ doubtfulSince: new Date(), notBefore: serviceTime() })
    let asked = moment()
    if (!this.#firstLeft.has(id)) this.#firstLeft.set(id, parcel.doubtfulSince ? 0 : asked)
    const end = new AbortController()
    this.#ends.set(id, end)
    const keep = async ({ content, files }: Progress<unknown>) => {
      const kept = await parcels.change(id, each => ({
        ...each,
        ...(files && { files }),
        content: content ?? each.content,
      }))
      asked = moment()
      return end.signal.aborted ? undefined : kept
    }
    try {
      const outcome = await courierOf(parcels.kindOf(parcel))(parcel, keep, end.signal)
      const sent = parcels.find(id)
      if (!isCurrent() || !(sent || outcome)) return true
      if (sent?.isWithdrawn) return this.#recall(sent, outcome)
      // To a repeat, the service gives the answer that it gave then.
      if (parcel.doubtfulSince) asked = this.#firstLeft.get(id) ?? 0
      // Also when an event has told of the parcel and it was dropped meanwhile: the answer knows more.
      arrived({ parcel: sent ?? parcel, outcome, asked })
      await drop(id, parcels.kindOf(parcel).idOf?.(outcome))
      return true
    } catch (error) {
      return !isCurrent() || this.#fail(parcels.find(id) ?? parcel, error, left)
    }
  }

  /** What an attempt that `left` then has ended with, in place of an answer. */
  async #fail(parcel: Parcel, cause: unknown, left: Left): Promise<boolean> {
    const { parcels, drop } = this.#needs
    const { id, kind, doubtfulSince, isWithdrawn } = parcel
    if (isTaken(cause)) {
      reporter.reportError(cause, `sent, but its answer was not read: ${kind}`)
      if (isWithdrawn) return this.#recall(parcel)
      await drop(id)
      return true
    }
    if (!(cause instanceof ApiException)) reporter.reportError(cause, `not sent yet: ${kind}`)
    const { error, isPassing, isHopeless, since } = judge(parcel, cause, left.doubtfulSince)
    const news = {
      ...since,
      ...((isPassing || error.wasRepeated) && !doubtfulSince && left),
    }
    if (isPassing && !isHopeless) {
      reporter.recordMessage(`${kind} waits for the network: ${error}`)
      if (Object.keys(news).length > 0) await parcels.change(id, each => ({ ...each, ...news }))
      return false
    }
    if (isWithdrawn) return this.#recall(parcel)
    await this.#refuse(parcel, error, news)
    return true
  }

  async #refuse({ id }: Parcel, failure: ApiException, news: Partial<Parcel>) {
    this.#needs.refused(id, failure)
    await this.#needs.parcels.change(id, each => ({ ...each, ...news, failure }))
  }

  /** Removes from the service what its member has taken back. False as long as something of it may be there. */
  async #recall(parcel: Parcel, made?: unknown): Promise<boolean> {
    const { parcels, isCurrent, recallOf, recalled, notRecalled, drop } = this.#needs
    const { id, kind } = parcel
    const left = new Date()
    try {
      const outcome = await recallOf(parcels.kindOf(parcel))!(this.#asOfNow(parcel), made)
      if (!isCurrent()) return true
      recalled({ parcel, outcome })
    } catch (error) {
      if (!isCurrent()) return true
      if (!(error instanceof ApiException)) reporter.reportError(error, `not taken back yet: ${kind}`)
      const { error: failure, isPassing, isHopeless } = judge(parcel, error, left)
      reporter.recordMessage(`${kind} ${isPassing ? 'waits to' : "can't"} be taken back: ${error}`)
      if (!isPassing) notRecalled(parcel)
      await this.#failBehind(id, error, left)
      const news = (!isPassing || isHopeless) && { failure }
      await parcels.change(id, each => ({ failingSince: left, ...each, ...news }))
      return !isPassing
    }
    await drop(id)
    return true
  }

  /** The same parcel, dated no later than it left: the phone's clock may have been ahead then, and was set right since. */
  #asOfNow(parcel: Parcel): Parcel {
    const { doubtfulSince = parcel.sentAt } = parcel
    const firstLeft = this.#firstLeft.get(parcel.id) || moment()
    const left = Date.now() - (moment() - firstLeft)
    return { ...parcel, doubtfulSince: new Date(Math.min(left, +doubtfulSince)) }
  }

  /** What waits until a parcel is gone can't leave now either. Its member decides, if that lasts or will stay so. */
  async #failBehind(id: string, cause: unknown, left: Date) {
    const { parcels } = this.#needs
    for (const each of parcels.behind(id)) {
      const { error, isPassing, isHopeless, since } = judge(each, cause, left)
      if (!isPassing || isHopeless) await this.#refuse(each, error, since)
      else if (since.failingSince) await parcels.change(each.id, now => ({ ...now, ...since }))
    }
  }
}

/** What a failure says of a parcel that was to leave then. */
function judge({ failingSince }: Parcel, cause: unknown, left: Date) {
  const error = ApiException.ofFailure(cause)
  const { statusCode } = error
  const isPassing = willPass(error)
  /** It would fail with a good line, too: nobody who need not waits for it. */
  const isStuck =
    !(cause instanceof ApiException) ||
    (isPassing && statusCode !== undefined && ![401, 426].includes(statusCode))
  const since: Pick<Parcel, 'failingSince'> = isStuck && !failingSince ? { failingSince: left } : {}
  return {
    error,
    isPassing,
    since,
    isHopeless: isStuck && !!failingSince && +left - +failingSince > longestFailing,
  }
}

/** The service has taken the parcel, but only another build can read its answer: the lists will bring the new thing. */
const isTaken = (error: unknown) => error instanceof FormatError || error instanceof UnknownApiValue

/** Whether the parcel is not tried again by itself. */
export const isRefused = ({ failure, isWithdrawn }: Parcel) =>
  failure !== undefined && !(isWithdrawn && willPass(failure))

/** No refusal of the parcel: the service is busy or still at it, or the app or its session is too old. */
const willPass = ({ statusCode, code }: ApiException) =>
  statusCode === undefined ||
  statusCode >= 500 ||
  [401, 408, 426, 429].includes(statusCode) ||
  code === 'request_in_progress'
