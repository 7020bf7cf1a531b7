import { after } from '@/platform/time/timers'
import { isRefused } from './attempts'
import type { Parcel } from './parcel'
import { hasFiles, type WaitingParcels } from './waiting_parcels'

/** In milliseconds: how long a parcel rests after an attempt that failed. `hurry` ends it sooner. */
const pause = 30_000
/** In milliseconds: the rest before a parcel is recalled, for a service that didn't answer may still be at it. */
const stillAtIt = 3_000
/** In milliseconds: whoever has waited longer than this wonders what became of their parcel, and is told. */
const atOnce = 4_000
/** So many parcels leave at once, and so many of them with files. */
const most = 4
const mostWithFiles = 2

interface Needs {
  readonly parcels: Pick<WaitingParcels, 'all' | 'behind' | 'find' | 'freshFor' | 'isBehind' | 'storing'>
  /** Sends a parcel, or removes it from the service. False when it is worth another attempt. */
  readonly attempt: (parcel: Parcel) => Promise<boolean>
  /** A parcel did not arrive at once. */
  readonly tellOfDelay: (parcel: Parcel) => void
  /** It is too late to send a parcel. */
  readonly expire: (id: string) => void
  readonly isCurrent: () => boolean
}

/**
 * When each parcel leaves. In a line, one goes after the other; what was refused, or waits for its member, lets the others
 * pass. After an attempt that failed, a parcel rests.
 */
export class Departures {
  readonly #needs: Needs
  #isOpen = false
  /** The parcel of each line that is on its way to the service. */
  readonly #leaving = new Map<string, Parcel>()
  /** By id: parcels that failed for a reason that passes. */
  readonly #resting = new Alarms()
  /** By id: parcels that leave once the member asks again. */
  readonly #held = new Alarms()
  #hurries = 0

  constructor(needs: Needs) {
    this.#needs = needs
  }

  /** All parcels are known, so that none leaves before an older one. */
  open() {
    this.#isOpen = true
    this.next()
  }

  isLeaving = (id: string) => [...this.#leaving.values()].some(each => each.id === id)

  /** Lets everything leave that may. */
  next() {
    const { parcels, isCurrent, expire } = this.#needs
    if (!this.#isOpen || !isCurrent()) return
    const seen = new Set<string>()
    const takenBack = new Set<string>()
    for (const parcel of parcels.all) {
      const { line, id, kind, failingSince, isWithdrawn } = parcel
      if (isRefused(parcel) || this.#held.has(id) || seen.has(line)) continue
      const isResting = this.#resting.has(id)
      if (isResting && failingSince && (line === kind || isWithdrawn)) {
        if (isWithdrawn) takenBack.add(wordsOf(parcel))
        continue
      }
      if (parcels.isBehind(parcel)) {
        if (line !== kind) seen.add(line)
        continue
      }
      seen.add(line)
      // What is taken back may be found by its words alone: the same ones, said again, would go in its place.
      if (!isWithdrawn && takenBack.has(wordsOf(parcel))) continue
      if (parcels.storing(id) || this.#leaving.has(line) || isResting) continue
      if (parcels.freshFor(parcel) <= 0 && !isWithdrawn) {
        expire(id)
        continue
      }
      const withFiles = [...this.#leaving.values()].filter(hasFiles)
      const hasRoom = this.#leaving.size < most && !(hasFiles(parcel) && withFiles.length >= mostWithFiles)
      if (hasRoom) void this.#attempt(parcel)
    }
  }

  /** Keeps a parcel here until the member sends it again, as long as it may be sent. */
  hold(parcel: Parcel) {
    const { id } = parcel
    this.#held.set(id, this.#needs.parcels.freshFor(parcel), () => this.#needs.expire(id))
  }

  /** The member has decided about a parcel: nothing keeps it here any more. */
  release(id: string) {
    this.#held.end(id)
    this.#resting.end(id)
  }

  /** Ends the pauses in a line. */
  wake(line: string) {
    for (const each of this.#needs.parcels.all) if (each.line === line) this.#resting.end(each.id)
  }

  /** Ends all pauses, since there is reason to hope for an answer. */
  hurry() {
    this.#hurries++
    this.#resting.endAll()
    this.next()
  }

  stop() {
    this.#held.endAll()
    this.#resting.endAll()
  }

  async #attempt(parcel: Parcel) {
    const { parcels, isCurrent } = this.#needs
    const { line, id } = parcel
    const hurries = this.#hurries
    this.#leaving.set(line, parcel)
    const attempt = this.#needs.attempt(parcel)
    const tellOfDelay = () => {
      const waiting = parcels.find(id)
      if (waiting && !waiting.isWithdrawn) this.#needs.tellOfDelay(waiting)
      for (const each of parcels.behind(id)) this.#needs.tellOfDelay(each)
    }
    const cancel = after(atOnce, () => hasFiles(parcel) || tellOfDelay())
    const isSettled = await attempt
    cancel()
    this.#leaving.delete(line)
    if (!isCurrent()) return
    if (!isSettled) tellOfDelay()
    const isWithdrawn = parcels.find(id)?.isWithdrawn
    if (!isSettled && isWithdrawn && !parcel.isWithdrawn) this.#rest(id, stillAtIt)
    else if (!isSettled && hurries === this.#hurries)
      this.#rest(id, isWithdrawn ? pause : Math.min(pause, parcels.freshFor(parcel)))
    this.next()
  }

  #rest(id: string, time: number) {
    this.#resting.set(id, time, () => this.next())
  }
}

const wordsOf = ({ line, content }: Parcel) => `${line} ${JSON.stringify(content)}`

/** Timers by name, one for each. */
class Alarms {
  readonly #cancels = new Map<string, () => void>()

  readonly has = (name: string) => this.#cancels.has(name)

  set(name: string, milliseconds: number, run: () => void) {
    this.end(name)
    const ring = () => {
      this.#cancels.delete(name)
      run()
    }
    this.#cancels.set(name, after(Math.max(milliseconds, 0), ring))
  }

  end(name: string) {
    this.#cancels.get(name)?.()
    this.#cancels.delete(name)
  }

  endAll() {
    for (const name of this.#cancels.keys()) this.end(name)
  }
}
