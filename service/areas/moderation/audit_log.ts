import { datedId } from '../../kit/random'

/** One deed of the staff, or of the service itself where nobody is named. */
export interface Entry {
  readonly id: string
  readonly at: number
  readonly action: string
  readonly target: { readonly type: string; readonly id: string }
  readonly actorId: string | null
  /** Whom it concerned. */
  readonly subjectId: string | null
  readonly meta: unknown
}

export type NewEntry = Pick<Entry, 'action' | 'target'> & Partial<Entry>

/** Who did what. */
export class AuditLog {
  /** The latest first. */
  #all: readonly Entry[] = []
  #last = 0

  get all() {
    return this.#all
  }

  add({ at = Math.max(this.#last + 1, Date.now()), ...fields }: NewEntry): Entry {
    this.#last = Math.max(this.#last, at)
    const entry = { id: datedId(at), at, actorId: null, subjectId: null, meta: null, ...fields }
    this.#all = [entry, ...this.#all].sort((a, b) => (a.id < b.id ? 1 : -1))
    return entry
  }
}

export const aboutMember = (id: string) => ({ target: { type: 'user', id }, subjectId: id })
