import { type Json, present } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { type ApiPath, path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { type Relationship, readConnection, readFollowState } from '../domain/relationship'
import { readUserSummary } from '../domain/user_summary'

/** Which members a list is of: those who follow somebody, or those whom somebody follows. */
export type ConnectionsKind = 'followers' | 'following'

const readUser = (json: Json) => json.object('user', readUserSummary)

/** The count is kept on the phone: without the row of requests, the list below would jump when it comes. */
const requestCountKept = 'follow-requests/count'
const readCount = (json: Json) => json.integer('follows')

/** What the member's action has made of the relationship. */
type Outcome = Partial<Relationship>

/** What the service knows of members and each other, and does for them. */
export class PeopleRepository {
  constructor(private readonly api: ApiClient) {}

  async follow(id: string): Promise<Outcome> {
    const read = (json: Json) => readFollowState(json, 'status')
    return { follow: await this.api.send('PUT', path`/follows/${id}`, { retry: false, read }) }
  }

  /** Ends a follow, or takes a follow request back. */
  unfollow(id: string) {
    return this.#change('DELETE', path`/follows/${id}`, { follow: 'none' })
  }

  removeFollower(id: string) {
    return this.#change('DELETE', path`/follows/followers/${id}`, { followsYou: false })
  }

  approveRequest(id: string) {
    return this.#change('POST', path`/follows/requests/${id}/approve`, { followsYou: true })
  }

  declineRequest(id: string) {
    return this.#change('DELETE', path`/follows/requests/${id}`, {})
  }

  block(id: string) {
    return this.#change('PUT', path`/blocks/${id}`, {
      follow: 'none',
      followsYou: false,
      blockedByYou: true,
    })
  }

  unblock(id: string) {
    return this.#change('DELETE', path`/blocks/${id}`, { blockedByYou: false })
  }

  /** Finds members by a part of their name or username. */
  async search(text: string, signal: AbortSignal) {
    const found = await this.api.getPage(path`/profiles/search`, readUserSummary, {
      query: { q: text },
      signal,
    })
    return found.items
  }

  recordVisit(id: string) {
    return this.api.send('POST', path`/profiles/${id}/visit`)
  }

  /** With a text, only those whose name or username has it. */
  connections(kind: ConnectionsKind, id: string, text: string, cursor?: string, signal?: AbortSignal) {
    const query = { cursor, q: text || undefined }
    return this.api.getPage(path`/follows/${id}/${kind}`, readConnection, present({ query, signal }))
  }

  followRequests = (cursor?: string) =>
    this.api.getPage(path`/follows/requests`, readUser, { query: { cursor } })

  blocked = (cursor?: string) => this.api.getPage(path`/blocks`, readUser, { query: { cursor } })

  countRequests() {
    return this.api.getObject(path`/requests/count`, readCount, { keepAs: requestCountKept })
  }

  keptRequestCount() {
    return this.api.keptAnswer(requestCountKept, readCount)
  }

  /** One press is one request: nothing is sent later, when the member has long been told that it failed. */
  async #change(method: 'POST' | 'PUT' | 'DELETE', path: ApiPath, outcome: Outcome): Promise<Outcome> {
    await this.api.send(method, path, { retry: false })
    return outcome
  }
}

export const peopleRepositoryProvider = provider(
  'peopleRepository',
  ref => new PeopleRepository(ref.watch(apiClientProvider)),
)
