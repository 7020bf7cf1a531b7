import type { Json, JsonObject } from '@/core/json'
import { readUserSummary, type UserSummary, writeUserSummary } from '@/features/people/domain/user_summary'

/** Something that a member searched for, and opened. */
export type SearchVisit =
  | { readonly kind: 'person'; readonly user: UserSummary }
  | { readonly kind: 'query'; readonly query: string }
  | { readonly kind: 'hashtag'; readonly tag: string }

/** The same key for visits that are the same to a person, even if the found member has another name by now. */
export function keyOfVisit(visit: SearchVisit): string {
  switch (visit.kind) {
    case 'person':
      return `person:${visit.user.id}`
    case 'query':
      return `query:${visit.query.toLowerCase()}`
    case 'hashtag':
      return `hashtag:${visit.tag.toLowerCase()}`
  }
}

export function readSearchVisit(json: Json): SearchVisit {
  const kind = json.enum('kind', { person: 'person', query: 'query', hashtag: 'hashtag' })
  switch (kind) {
    case 'person':
      return { kind, user: json.object('user', readUserSummary) }
    case 'query':
      return { kind, query: json.text('query') }
    case 'hashtag':
      return { kind, tag: json.text('tag') }
  }
}

export const writeSearchVisit = (visit: SearchVisit): JsonObject =>
  visit.kind === 'person' ? { ...visit, user: writeUserSummary(visit.user) } : { ...visit }
