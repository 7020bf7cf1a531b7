import { reporter } from '@/core/errors/reporter'
import { FileError } from '@/platform/files/database'
import { FormatError, isJsonObject, Json, type JsonObject, present } from '../json'
import { ApiException } from '../network/api_exception'
import { isOfLaterForm } from '../storage/later_forms'
import type { LocalStore } from '../storage/local_store'
import { unlessLost } from '../storage/lost_files'
import type { Parcel } from './parcel'

const prefix = 'durable:parcel.'
/** Parcels that are on their way into the journal or out of it, by their ids. */
const noteKey = 'parcels'
/** The form of a stored parcel, its content included. */
const version = 1

/** A parcel whose content is still as it was stored. */
export type StoredParcel = Parcel<JsonObject>

/** What waits to be sent, across restarts: a record for each parcel, and its files beside it. */
export class ParcelJournal {
  /** The names of each parcel's stored files, from the moment on in which the first one is written. */
  readonly #files = new Map<string, ReadonlySet<string>>()
  /** The ids of parcels of which something was noted since the journal has begun to store them. */
  readonly #newerNotes = new Set<string>()

  constructor(
    private readonly store: LocalStore,
    /** Brings parcels here that wait elsewhere. */
    private readonly prepare: (journal: ParcelJournal) => Promise<void> = async () => {},
  ) {}

  /**
   * Notes at once what is to become of a parcel, though the page be left before that is done: it is to be kept, or gone
   * when undefined.
   */
  note(id: string, parcel: StoredParcel | undefined) {
    this.#newerNotes.add(id)
    this.#writeNotes([...this.#otherNotes(id), [id, parcel ? writeParcel(parcel) : null]])
  }

  /** Whether something that was noted is not done yet. */
  get hasNotes() {
    return Object.keys(this.#notes()).length > 0
  }

  forgetNote(id: string) {
    this.#writeNotes(this.#otherNotes(id))
  }

  /** Stores a parcel as a whole: its files are there before its record is, and go after that no longer names them. */
  async keep(parcel: StoredParcel) {
    const { id } = parcel
    this.#newerNotes.delete(id)
    const isNewest = () => !this.#newerNotes.has(id) && this.#notes()[id] !== null
    const before = this.#files.get(id) ?? new Set()
    this.#files.set(id, before)
    const wanted = new Set(Object.keys(parcel.files))
    const added = Object.keys(parcel.files).filter(name => !before.has(name))
    try {
      for (const name of added) await this.store.keepFile(fileOf(id, name), parcel.files[name]!)
      await this.store.write(prefix + id, writeParcel(parcel), { durable: true })
    } catch (error) {
      // The phone is full: the files that were stored so far are worth nothing alone, and take the room.
      for (const name of added) await this.#deleteFile(fileOf(id, name))
      // The page may end before the parcel has left. An older version with its files is worth more than this one without.
      const isOlderBetter = added.length > 0 && before.size > 0
      if (!isOlderBetter && isNewest()) this.note(id, parcel)
      throw error
    }
    this.#files.set(id, wanted)
    if (isNewest()) this.forgetNote(id)
    for (const name of before) if (!wanted.has(name)) await this.#deleteFile(fileOf(id, name))
  }

  /** Whoever drops a parcel has noted so. If it was noted anew since, as one that is to be taken back, that holds. */
  async drop(id: string) {
    await this.store.remove(prefix + id)
    for (const name of this.#files.get(id) ?? []) await this.#deleteFile(fileOf(id, name))
    this.#files.delete(id)
    if (this.#notes()[id] === null) this.forgetNote(id)
  }

  /**
   * In the order in which they were sent. What can't be read stays where it is, and so does all that a later build has
   * left in a form of its own: sent by this one, it might be published against its author's will.
   */
  async read(): Promise<StoredParcel[]> {
    await this.prepare(this)
    const parcels = new Map<string, StoredParcel>()
    const ids = (await this.store.keys(prefix)).map(key => key.slice(prefix.length))
    const read = async (id: string) => {
      try {
        const entry = await unlessLost(this.store.read(prefix + id), () => this.store.keys(prefix))
        if (entry && !isOfLaterForm(entry, version)) parcels.set(id, await this.#open(Json.of(entry)))
      } catch (error) {
        if (error instanceof FileError) throw error
        reporter.reportError(error, 'a parcel that was not read')
      }
    }
    await Promise.all(ids.map(read))
    const settle = async ([id, note]: [string, unknown]) => {
      if (isJsonObject(note)) return this.#takeUp(id, note, parcels)
      parcels.delete(id)
      await this.drop(id)
    }
    const notes = Object.entries(this.#notes())
    // Side by side, since nothing of all that waits shows until this is done.
    await Promise.all(notes.map(settle))
    await this.#tidy(new Set([...ids, ...notes.map(([id]) => id)]))
    return [...parcels.values()].sort((one, other) => one.sentAt.getTime() - other.sentAt.getTime())
  }

  /** Takes up a parcel whose page was left in the moment after the tap. Files that were not kept by then are lost. */
  async #takeUp(id: string, note: JsonObject, parcels: Map<string, StoredParcel>) {
    try {
      if (isOfLaterForm(note, version)) {
        // The stored parcel is older than its note.
        parcels.delete(id)
        await this.store.write(prefix + id, note, { durable: true })
        return this.forgetNote(id)
      }
      const parcel = await this.#open(Json.of(note))
      parcels.set(id, parcel)
      await this.keep(parcel)
    } catch (error) {
      // On a full phone the parcel stays a note, and goes out all the same.
      reporter.reportError(error, 'a noted parcel')
      if (error instanceof FormatError) this.forgetNote(id)
    }
  }

  async #open(json: Json): Promise<StoredParcel> {
    const id = json.text('id')
    const files: Record<string, Blob> = {}
    for (const name of json.texts('files')) {
      const content = await unlessLost(this.store.keptFile(fileOf(id, name)), () => this.store.keptFiles(''))
      // The courier notices a file that is missing, and says so.
      if (content) files[name] = content
    }
    this.#files.set(id, new Set(Object.keys(files)))
    return present({
      id,
      kind: json.text('kind'),
      line: json.text('line'),
      sentAt: json.time('sentAt'),
      content: json.object('content').raw,
      files,
      failure: json.optional.object('failure', ApiException.fromJson),
      isTold: json.optional.boolean('isTold'),
      doubtfulSince: json.optional.time('doubtfulSince'),
      notBefore: json.optional.number('notBefore'),
      madeAs: json.optional.text('madeAs'),
      others: json.optional.texts('others'),
      failingSince: json.optional.time('failingSince'),
      isWithdrawn: json.optional.boolean('isWithdrawn'),
      inPlaceOf: json.optional.texts('inPlaceOf'),
    })
  }

  /** Files that an interrupted start or end has left behind. */
  async #tidy(ids: ReadonlySet<string>) {
    try {
      for (const file of await this.store.keptFiles('')) {
        const id = file.slice(0, file.indexOf('.'))
        if (!ids.has(id) && !this.#files.has(id)) await this.store.deleteKeptFile(file)
      }
    } catch (error) {
      reporter.reportError(error, 'files of parcels not tidied up')
    }
  }

  #deleteFile(name: string) {
    return this.store
      .deleteKeptFile(name)
      .catch(error => reporter.reportError(error, 'removing a file that was sent'))
  }

  #notes(): JsonObject {
    return this.store.noted(noteKey) ?? {}
  }

  #otherNotes(id: string) {
    return Object.entries(this.#notes()).filter(([other]) => other !== id)
  }

  #writeNotes(notes: [string, unknown][]) {
    this.store.note(noteKey, notes.length > 0 ? (Object.fromEntries(notes) as JsonObject) : undefined)
  }
}

/** The name under which the account's outbox keeps a file of a parcel. */
export const fileOf = (id: string, name: string) => `${id}.${name}`

const writeParcel = (parcel: StoredParcel): JsonObject => {
  const { sentAt, files, failure, doubtfulSince, failingSince, ...rest } = parcel
  return present({
    ...rest,
    version,
    sentAt: sentAt.toISOString(),
    doubtfulSince: doubtfulSince?.toISOString(),
    failingSince: failingSince?.toISOString(),
    files: Object.keys(files),
    failure: failure?.toJSON(),
  })
}
