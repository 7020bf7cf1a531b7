import { reporter } from '../errors/reporter'
import { FormatError } from '../json'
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
}

interface Needs extends Couriers {
  readonly parcels: Pick<WaitingParcels, 'find' | 'kindOf' | 'change'>
  readonly isCurrent: () => boolean
  readonly arrived: (delivery: Delivery) => void
  readonly recalled: (recalled: Recalled) => void
  readonly notRecalled: (parcel: Parcel) => void
  readonly refused: (id: string, why: ApiException) => void
  /** Nothing is left to do for a parcel. */
  readonly drop: (id: string) => Promise<void>
}

/** The ways of parcels to the service, and what each answer says: there, refused, or to be tried again. */
export class Attempts {
  readonly #needs: Needs
  /** By id: tells the courier of a parcel that nobody wants it at the service any more. */
  readonly #ends = new Map<string, AbortController>()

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

  async #deliver(parcel: Parcel): Promise<boolean> {
    const { parcels, isCurrent, courierOf, arrived, drop } = this.#needs
    const { id } = parcel
    const left = new Date()
    let asked = moment()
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
      // Also when an event has told of the parcel and it was dropped meanwhile: the answer knows more.
      arrived({ parcel: sent ?? parcel, outcome, asked })
      await drop(id)
      return true
    } catch (error) {
      return !isCurrent() || this.#fail(parcels.find(id) ?? parcel, error, left)
    }
  }

  /** What an attempt that `left` then has ended with, in place of an answer. */
  async #fail(parcel: Parcel, cause: unknown, left: Date): Promise<boolean> {
    const { parcels, refused, drop } = this.#needs
    const { id, kind, doubtfulSince, failingSince, isWithdrawn } = parcel
    if (isTaken(cause)) {
      reporter.reportError(cause, `sent, but its answer was not read: ${kind}`)
      if (isWithdrawn) return this.#recall(parcel)
      await drop(id)
      return true
    }
    const isOurFault = !(cause instanceof ApiException)
    if (isOurFault) reporter.reportError(cause, `not sent yet: ${kind}`)
    const error = ApiException.ofFailure(cause)
    const { statusCode } = error
    const isPassing = willPass(error)
    /** It would fail with a good line, too: nobody who need not waits for it. */
    const isStuck = isOurFault || (isPassing && statusCode !== undefined && ![401, 426].includes(statusCode))
    const news = {
      ...((isPassing || error.wasRepeated) && !doubtfulSince && { doubtfulSince: left }),
      ...(isStuck && !failingSince && { failingSince: left }),
    }
    const isHopeless = isStuck && failingSince && +left - +failingSince > longestFailing
    if (isPassing && !isHopeless) {
      reporter.recordMessage(`${kind} waits for the network: ${error}`)
      if (Object.keys(news).length > 0) await parcels.change(id, each => ({ ...each, ...news }))
      return false
    }
    if (isWithdrawn) return this.#recall(parcel)
    refused(id, error)
    await parcels.change(id, each => ({ ...each, ...news, failure: error }))
    return true
  }

  /** Removes from the service what its member has taken back. False as long as something of it may be there. */
  async #recall(parcel: Parcel, made?: unknown): Promise<boolean> {
    const { parcels, isCurrent, recallOf, recalled, notRecalled, drop } = this.#needs
    const { id, kind } = parcel
    try {
      const outcome = await recallOf(parcels.kindOf(parcel))!(parcel, made)
      if (!isCurrent()) return true
      recalled({ parcel, outcome })
    } catch (error) {
      if (!isCurrent()) return true
      const isOurFault = !(error instanceof ApiException)
      if (isOurFault) reporter.reportError(error, `not taken back yet: ${kind}`)
      if (isOurFault || willPass(error)) {
        reporter.recordMessage(`${kind} waits to be taken back: ${error}`)
        await parcels.change(id, each => ({ failingSince: new Date(), ...each }))
        return false
      }
      reporter.recordMessage(`${kind} can't be taken back: ${error}`)
      notRecalled(parcel)
    }
    await drop(id)
    return true
  }
}

/** The service has taken the parcel, but only another build can read its answer: the lists will bring the new thing. */
const isTaken = (error: unknown) => error instanceof FormatError || error instanceof UnknownApiValue

/** No refusal of the parcel: the service is busy or still at it, or the app or its session is too old. */
const willPass = ({ statusCode, code }: ApiException) =>
  statusCode === undefined ||
  statusCode >= 500 ||
  [401, 408, 426, 429].includes(statusCode) ||
  code === 'request_in_progress'
