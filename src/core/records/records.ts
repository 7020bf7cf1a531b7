import { batch } from '@/platform/container/container'
import { Events } from '../events'
import { moment } from '../moment'
import { isMissing } from '../network/api_exception'
import { changedFields, sameData, withFields } from './same_data'

/** Copies on the phone, for the next start and for what memory has let go. */
export interface RecordKeeper<T> {
  keep(records: readonly T[]): void
  /** Those of these records that are kept on the phone. */
  read(ids: readonly string[]): Promise<readonly T[]>
  forget(id: string): void
}

export interface RecordKind<T> {
  /**
   * Fields that change apart from the rest, such as a count and the member's own part in it: an answer that comes
   * too late for one group still tells of the others.
   */
  readonly groups: readonly (readonly (keyof T)[])[]
  /** So many records stay in memory. Beyond that go those that nobody looks at, the oldest first. */
  readonly most: number
}

/** A copy that is read only if it is needed. */
export interface Unread<T> {
  readonly id: string
  readonly read: () => T
}

const known = <T extends { readonly id: string }>(record: T): Unread<T> => ({
  id: record.id,
  read: () => record,
})

type Change<T> = (record: T) => T

/** What is known of one group of fields. */
interface Knowledge {
  /** The answer to a question that was asked before this moment knows less. */
  readonly since: number
  /** When the newest write began whose outcome is in the record. */
  readonly written: number
}

interface Entry<T> {
  /** The record as the service has it, as far as that is known here. */
  record?: T | undefined
  /** The record with what the member has changed and the service has not confirmed. */
  shown?: T | undefined
  isGone: boolean
  knowledge: readonly Knowledge[]
  wishes: readonly { readonly change: Change<T> }[]
  readonly listeners: Set<{ readonly hear: () => void }>
}

/**
 * The one current copy of each record, from whatever list, screen or event it came. Answers come in any order: each
 * is handed in with the moment before its request left, and never takes the place of what was learned since.
 */
export class Records<T extends { readonly id: string }> {
  /** The ids of those that the service has no more, or not for this member: whoever lists them lets them go. */
  readonly gone = new Events<readonly string[]>()
  readonly #entries = new Map<string, Entry<T>>()
  readonly #kind: RecordKind<T>
  readonly #keeper: RecordKeeper<T>
  readonly #groups: readonly number[]
  /** The newest knowledge that memory has let go with its record: an older answer must not pass for news. */
  #forgotten = 0

  constructor(kind: RecordKind<T>, keeper: RecordKeeper<T>) {
    this.#kind = kind
    this.#keeper = keeper
    // The last group holds all fields that are in no other.
    this.#groups = [...kind.groups.keys(), kind.groups.length]
  }

  /** Taken before a request leaves, and handed in with its answer. */
  readonly moment = moment

  get(id: string): T | undefined {
    return this.#entries.get(id)?.shown
  }

  /**
   * Hears of every change until the returned function is called. So long the record stays in memory: whoever writes
   * to it listens, too, until the answer is there.
   */
  listen(id: string, hear: () => void): () => void {
    const listener = { hear }
    const { listeners } = this.#entry(id)
    listeners.add(listener)
    return () => void listeners.delete(listener)
  }

  /**
   * The road of every request about one record: the record stays in memory meanwhile, and goes everywhere once the
   * service says that there is none.
   */
  async about<A>(
    id: string,
    request: (asked: number) => Promise<A>,
    saysGone: (error: unknown) => boolean = isMissing,
  ): Promise<A> {
    const letGo = this.listen(id, () => {})
    const asked = this.moment()
    try {
      return await request(asked)
    } catch (error) {
      if (saysGone(error)) this.remove([id], asked)
      throw error
    } finally {
      letGo()
    }
  }

  /** Takes in records from an answer. `asked`: the moment before its request left. */
  put(records: readonly T[], asked: number) {
    batch(() => {
      const changed = records.filter(record => {
        const entry = this.#entry(record.id)
        const groups = this.#groups.filter(group => asked >= entry.knowledge[group]!.since)
        return this.#learn(entry, record, groups, ({ written }) => ({ since: asked, written }))
      })
      this.#keep(changed.map(({ id }) => id))
    })
    this.#letGo()
  }

  /** Takes in what a write has made of its fields. A question that was asked before this answer may not know of it. */
  settle(id: string, fields: Partial<T>, asked: number) {
    const entry = this.#entry(id)
    if (!entry.record) return
    const groups = this.#groupsOf(Object.keys(fields)).filter(
      group => asked >= entry.knowledge[group]!.written,
    )
    const since = this.moment()
    if (this.#learn(entry, { ...entry.record, ...fields }, groups, () => ({ since, written: asked })))
      this.#keep([id])
  }

  /** Takes in a change that the service has confirmed without saying more, or told by an event. */
  change(id: string, change: Change<T>) {
    const entry = this.#entry(id)
    const { record } = entry
    if (!record) return
    const next = change(record)
    const now = this.moment()
    const groups = this.#groupsOf(changedFields(record, next))
    if (this.#learn(entry, next, groups, () => ({ since: now, written: now }))) this.#keep([id])
  }

  /** Makes the same change to all records that are known. */
  changeAll(change: Change<T>) {
    batch(() => {
      for (const id of this.#entries.keys()) this.change(id, change)
    })
  }

  /** Shows a change over the record, whatever is learned meanwhile, until the returned function is called. */
  wish(id: string, change: Change<T>): () => void {
    const wish = { change }
    const entry = this.#entry(id)
    entry.wishes = [...entry.wishes, wish]
    this.#show(entry)
    return () => {
      entry.wishes = entry.wishes.filter(each => each !== wish)
      this.#show(entry)
    }
  }

  /** The service has these records no more, or not for this member: `asked` when it said so in an answer. */
  remove(ids: readonly string[], asked = this.moment()) {
    const gone = ids.filter(id => !this.#entry(id).knowledge.some(({ since }) => since > asked))
    if (gone.length === 0) return
    batch(() => {
      for (const id of gone) {
        const entry = this.#entry(id)
        entry.knowledge = this.#groups.map(() => ({ since: asked, written: asked }))
        entry.record = undefined
        entry.isGone = true
        this.#keeper.forget(id)
        this.#show(entry)
      }
      this.gone.tell(gone)
    })
  }

  isGone(id: string): boolean {
    return this.#entries.get(id)?.isGone ?? false
  }

  /** The ids of all records in memory for which this is so. */
  idsOf(isMeant: (record: T) => boolean): readonly string[] {
    return [...this.#entries].flatMap(([id, { record }]) => (record && isMeant(record) ? id : []))
  }

  /** Shows the phone's copies of records of which nothing is known; `others`: copies that were kept elsewhere. */
  async restore(ids: readonly string[], others: readonly Unread<T>[] = []) {
    const isUnknown = (id: string) => {
      const { record, isGone } = this.#entries.get(id) ?? {}
      return !(record || isGone)
    }
    const unknown = ids.filter(isUnknown)
    if (unknown.length === 0) return
    const kept = await this.#keeper.read(unknown)
    batch(() => {
      for (const { id, read } of [...kept.map(known), ...others]) {
        if (!isUnknown(id)) continue
        const entry = this.#entry(id)
        entry.record = read()
        this.#show(entry)
      }
    })
    this.#letGo()
  }

  #entry(id: string): Entry<T> {
    let entry = this.#entries.get(id)
    if (!entry) {
      const known = { since: this.#forgotten, written: this.#forgotten }
      entry = { isGone: false, knowledge: this.#groups.map(() => known), wishes: [], listeners: new Set() }
      this.#entries.set(id, entry)
    }
    return entry
  }

  #groupsOf(fields: readonly string[]): readonly number[] {
    const { groups } = this.#kind
    const groupOf = (field: string) => {
      const group = groups.findIndex(each => each.includes(field as keyof T))
      return group < 0 ? groups.length : group
    }
    return [...new Set(fields.map(groupOf))]
  }

  /** Takes these groups of fields from a copy. True when it changed anything. */
  #learn(
    entry: Entry<T>,
    copy: T,
    groups: readonly number[],
    learned: (known: Knowledge) => Knowledge,
  ): boolean {
    const { record } = entry
    // Some fields alone make no record.
    if (!record && groups.length < this.#groups.length) return false
    entry.knowledge = entry.knowledge.map((known, group) => (groups.includes(group) ? learned(known) : known))
    const news = record
      ? changedFields(record, copy).filter(field => groups.includes(this.#groupsOf([field])[0]!))
      : []
    if (record && news.length === 0) return false
    entry.record = record ? withFields(record, copy, news) : copy
    entry.isGone = false
    this.#show(entry)
    return true
  }

  #show(entry: Entry<T>) {
    const { record, wishes, listeners } = entry
    const shown = record && wishes.reduce((wished, { change }) => change(wished), record)
    if (sameData(shown, entry.shown)) return
    entry.shown = shown
    for (const { hear } of [...listeners]) hear()
  }

  #keep(ids: readonly string[]) {
    const records = ids.map(id => this.#entries.get(id)!.record!)
    if (records.length > 0) this.#keeper.keep(records)
  }

  #letGo() {
    let surplus = this.#entries.size - this.#kind.most
    for (const [id, { listeners, wishes, knowledge }] of this.#entries) {
      if (surplus <= 0) return
      if (listeners.size > 0 || wishes.length > 0) continue
      this.#forgotten = Math.max(this.#forgotten, ...knowledge.map(({ since }) => since))
      this.#entries.delete(id)
      surplus--
    }
  }
}
