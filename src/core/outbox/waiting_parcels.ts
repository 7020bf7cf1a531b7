import { FileError } from '@/platform/files/database'
import { askBeforeLeaving, holdPageFor } from '@/platform/page/leaving'
import { Turns } from '@/platform/time/turns'
import { reporter } from '../errors/reporter'
import { LocalStorageUnavailable } from '../errors/user_facing_error'
import { Json } from '../json'
import type { Parcel, ParcelKind } from './parcel'
import type { ParcelJournal, StoredParcel } from './parcel_journal'

type Change = (parcel: Parcel) => Parcel

export interface ParcelStore {
  readonly journal: Pick<ParcelJournal, 'note' | 'forgetNote' | 'keep' | 'drop' | 'read'>
  /** Undefined for a kind that only another build knows. Fails while the code of the kinds can't be loaded. */
  readonly kindOf: (name: string) => Promise<ParcelKind | undefined>
}

/**
 * What waits in an outbox: here from the tap on, and in the journal as soon as the phone has written it. From a full phone
 * it leaves all the same. Its words are noted down; its files are lost if the page ends before that.
 */
export class WaitingParcels {
  readonly #store: ParcelStore
  readonly #changed: () => void
  readonly #kinds = new Map<string, ParcelKind>()
  /** In the order of the taps, also those with files that are still on their way into the journal. */
  #all: readonly Parcel[] = []
  /** By id: parcels on their way into the journal. */
  readonly #storing = new Map<string, Promise<void>>()
  /** By id: parcels whose files are nowhere but here, with what no longer asks before the page is left. */
  readonly #onlyHere = new Map<string, () => void>()
  /** By id: what is over. The journal may still be reading it. */
  readonly #over = new Set<string>()
  /** Changes of one parcel are made one after the other. */
  readonly #turns = new Turns()

  constructor(store: ParcelStore, changed: () => void) {
    this.#store = store
    this.#changed = changed
  }

  get all() {
    return this.#all
  }

  /** Parcels with files show only once they are stored: whoever sees that something was sent may close the app. */
  get shown() {
    return this.#all.filter(
      parcel => !parcel.isWithdrawn && !(hasFiles(parcel) && this.#storing.has(parcel.id)),
    )
  }

  readonly find = (id: string) => this.#all.find(each => each.id === id)

  /** Whether something that was taken back for the parcel may still be at the service. */
  readonly isBehind = ({ inPlaceOf = [] }: Parcel) => inPlaceOf.some(id => this.find(id))

  /** What leaves once this parcel is gone. */
  readonly behind = (id: string) =>
    this.#all.filter(
      ({ inPlaceOf, failure, isWithdrawn }) => inPlaceOf?.includes(id) && !failure && !isWithdrawn,
    )

  readonly kindOf = (parcel: Parcel): ParcelKind => this.#kinds.get(parcel.kind)!

  /** Settles when the parcel is in the journal. Undefined when it isn't on its way there. */
  readonly storing = (id: string) => this.#storing.get(id)

  /** For how many more milliseconds the parcel may be sent. */
  freshFor(parcel: Parcel) {
    const { freshFor = Number.POSITIVE_INFINITY } = this.kindOf(parcel)
    // By a clock that has gone back since, the parcel would be held, or sent late, for hours.
    return Math.min(parcel.sentAt.getTime() + freshFor - Date.now(), freshFor)
  }

  /** A time later than those of all other parcels: they are sent in this order. */
  nextMoment(now = new Date()): Date {
    const last = Math.max(0, ...this.#all.map(({ sentAt }) => sentAt.getTime()))
    return now.getTime() > last ? now : new Date(last + 1)
  }

  /** `isCurrent`: asked when the phone has failed to store the parcel. */
  add(kind: ParcelKind, parcel: Parcel, isCurrent: () => boolean): Promise<void> {
    this.#kinds.set(kind.name, kind)
    this.note(parcel)
    this.#all = [...this.#all, parcel]
    const storing = this.#keepNew(parcel, isCurrent)
    this.#storing.set(parcel.id, storing)
    if (hasFiles(parcel)) holdPageFor(storing)
    this.#changed()
    return storing
  }

  async #keepNew(parcel: Parcel, isCurrent: () => boolean) {
    const { id } = parcel
    try {
      await this.#turns.take(id, () => this.#store.journal.keep(this.#stored(this.find(id) ?? parcel)))
    } catch (error) {
      // The login has just ended: the note stays in the closed journal, and goes out when the member is back.
      if (!isCurrent()) return
      if (error instanceof FileError) {
        reporter.reportError(error, 'a parcel that was not stored')
        if (hasFiles(parcel) && this.find(id)) this.#onlyHere.set(id, askBeforeLeaving())
        return
      }
      this.#store.journal.forgetNote(id)
      this.#all = this.#all.filter(each => each.id !== id)
      throw asStorageFailure(error)
    } finally {
      this.#storing.delete(id)
      this.#changed()
    }
  }

  /** Notes down at once what is to outlast the page, though the parcel be changed only later. */
  note(parcel: Parcel) {
    this.#store.journal.note(parcel.id, this.#stored(parcel))
  }

  /**
   * Changes a parcel: first in the journal, then on the screen. Undefined when it is no longer there. A full phone
   * stops nobody: after a restart, that step is done again.
   */
  change(id: string, change: Change): Promise<Parcel | undefined> {
    return this.#turns.take(id, async () => {
      const parcel = this.find(id)
      if (!parcel) return undefined
      await this.#store.journal.keep(this.#stored(change(parcel))).then(
        () => this.#isSafe(id),
        error => reporter.reportError(error, 'a parcel that was not kept'),
      )
      // The parcel may have been taken back meanwhile.
      this.#replace(id, change)
      return this.find(id)
    })
  }

  /** Changes a parcel on the screen first, and in the journal as soon as that can be. */
  async changeAtOnce(id: string, change: Change) {
    this.#replace(id, change)
    const changed = this.find(id)
    if (changed) this.note(changed)
    await this.change(id, now => now)
  }

  #replace(id: string, change: Change) {
    this.#all = this.#all.map(each => (each.id === id ? change(each) : each))
    this.#changed()
  }

  /** Stores another version of a parcel beside it. False when that parcel is gone, or taken back, by then. */
  async copy(id: string, other: Parcel): Promise<boolean> {
    await this.#store.journal.keep(this.#stored(other)).catch(error => {
      // The phone had no room for the first version either.
      if (this.#onlyHere.has(id)) return void this.#onlyHere.set(other.id, askBeforeLeaving())
      this.#store.journal.forgetNote(other.id)
      throw asStorageFailure(error)
    })
    const before = this.find(id)
    if (!before || before.isWithdrawn) {
      await this.drop(other.id)
      return false
    }
    this.#all = [...this.#all, other]
    return true
  }

  async drop(id: string) {
    this.#isSafe(id)
    this.#over.add(id)
    this.#all = this.#all.filter(each => each.id !== id)
    this.#changed()
    this.#store.journal.note(id, undefined)
    await this.#turns
      .take(id, () => this.#store.journal.drop(id))
      .catch(error => reporter.reportError(error, 'a parcel that was not removed'))
  }

  /** The files of a parcel are stored, or nobody needs them any more. */
  #isSafe(id: string) {
    this.#onlyHere.get(id)?.()
    this.#onlyHere.delete(id)
  }

  /** The phone is left by this account. */
  stop() {
    for (const id of this.#onlyHere.keys()) this.#isSafe(id)
  }

  /** Brings here what has waited since before the app has started, and returns it. */
  async read(): Promise<readonly Parcel[]> {
    const stored = await this.#store.journal.read().catch(error => {
      throw asStorageFailure(error)
    })
    const parcels = await Promise.all(stored.map(each => this.#open(each)))
    const isNew = (parcel: Parcel | undefined): parcel is Parcel =>
      parcel !== undefined && !this.find(parcel.id) && !this.#over.has(parcel.id)
    const added = this.#all
    const before = doubt(parcels.filter(isNew))
    this.#all = before
    // If the phone's clock has gone back since, these would come before the older ones at the next start.
    for (const each of added) {
      const sentAt = this.nextMoment(each.sentAt)
      this.#all = [...this.#all, { ...each, sentAt }]
      if (sentAt !== each.sentAt) void this.change(each.id, now => now)
    }
    return before
  }

  /** A stored parcel that this build doesn't know, or can't read, stays in the journal and bothers nobody. */
  async #open(stored: StoredParcel): Promise<Parcel | undefined> {
    // Fails when the code can't be had yet: a parcel that was skipped would wait for the next start of the app.
    const kind = this.#kinds.get(stored.kind) ?? (await this.#store.kindOf(stored.kind))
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
    return { ...parcel, content: this.kindOf(parcel).write(parcel.content) }
  }
}

/** The first parcel of each line may have arrived without the last page having heard so. The others had not left. */
function doubt(parcels: readonly Parcel[]): readonly Parcel[] {
  const seen = new Set<string>()
  return parcels.map(parcel => {
    const { line, kind, failure, sentAt } = parcel
    if (failure || (seen.has(line) && line !== kind)) return parcel
    seen.add(line)
    return { doubtfulSince: sentAt, ...parcel }
  })
}

export const hasFiles = ({ files }: Parcel) => Object.keys(files).length > 0

function asStorageFailure(error: unknown): unknown {
  if (!(error instanceof FileError)) return error
  reporter.reportError(error, 'outbox storage unavailable')
  return new LocalStorageUnavailable()
}
