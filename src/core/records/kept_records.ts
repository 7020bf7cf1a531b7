/*
 * Translates between typed records and the JSON that the account's store holds. Each copy is
 * written under its record's id together with the build, and `read` leaves out copies that it
 * cannot use, so one bad copy does not cost the others.
 */
import { reporter } from '../errors/reporter'
import { isJsonObject, Json, type JsonObject, type Reader } from '../json'
import type { LocalStore } from '../storage/local_store'
import type { RecordKeeper } from './records'

interface KeptKind<T> {
  readonly name: string
  readonly read: Reader<T>
  /** Gives what `read` can read again. */
  readonly write: (record: T) => JsonObject
  readonly most: number
}

/** Copies in the store of the account. Only the build that kept one gets it back. */
export class KeptRecords<T extends { readonly id: string }> implements RecordKeeper<T> {
  constructor(
    private readonly store: LocalStore,
    private readonly build: string,
    private readonly kind: KeptKind<T>,
  ) {}

  keep(records: readonly T[]) {
    const { store, build, kind } = this
    const kept = records.map(record => [record.id, { build, record: kind.write(record) }] as const)
    void store.keepRecords(kind.name, new Map(kept), kind.most)
  }

  /**
   * May give fewer records than ids, in the order of the store's map.
   */
  async read(ids: readonly string[]) {
    const { store, build, kind } = this
    const kept = await store.keptRecords(kind.name, ids)
    return [...kept.values()].flatMap(each => {
      if (each.build !== build || !isJsonObject(each.record)) return []
      try {
        return [kind.read(Json.of(each.record))]
      } catch (error) {
        // Copies of other builds were skipped silently above; one of this build should read, so
        // its failure is worth a report.
        reporter.reportError(error, `kept ${kind.name} unreadable`)
        return []
      }
    })
  }

  forget(id: string) {
    void this.store.forgetRecord(this.kind.name, id)
  }
}
