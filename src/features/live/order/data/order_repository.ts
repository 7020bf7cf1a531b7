/*
 * Turns questions and decisions about the people in a stream into requests, and the answers into
 * domain types. What is read goes through a reader for its JSON; what is changed goes through
 * `send`, so whoever shows a list has to update it or read it again. A switch for one person uses
 * a single path, with PUT to turn it on and DELETE to turn it off.
 */
import type { Json } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { path } from '@/core/network/api_path'
import { readPage } from '@/core/network/page'
import { apiClientProvider } from '@/core/providers'
import { readUserSummary } from '@/features/people/domain/user_summary'
import { provider } from '@/platform/container/container'
import { readLiveParticipants } from '../domain/on_air_list'
import { type LiveViewer, type MuteLength, readLiveRestriction } from '../domain/restriction'
import { readChatSpeech } from '../domain/speech_choice'

/** Who is there in a stream, what hosts and moderators decide about them, and who is read out. */
export class OrderRepository {
  constructor(private readonly api: ApiClient) {}

  /**
   * The reader gets the id as well, since it refuses an answer about another stream.
   */
  participants(id: string) {
    return this.api.getObject(path`/live/${id}/participants`, readLiveParticipants(id))
  }

  viewers(id: string, cursor: string | undefined) {
    return this.api.getObject(path`/live/${id}/viewers`, readViewers, { query: { cursor } })
  }

  moderators = (id: string) => this.api.getList(path`/live/${id}/moderators`, readUserSummary)

  restrictions = (id: string) =>
    this.api.getList(path`/live/${id}/restrictions`, readLiveRestriction, { isWhole: true })

  setModerator(id: string, userId: string, on: boolean) {
    return this.api.send(on ? 'PUT' : 'DELETE', path`/live/${id}/moderators/${userId}`)
  }

  warn(id: string, userId: string) {
    return this.api.send('POST', path`/live/${id}/viewers/${userId}/warning`, { body: {} })
  }

  /**
   * A null is sent like a number, and mutes to the end of the stream.
   */
  mute(id: string, userId: string, minutes: MuteLength) {
    return this.api.send('PUT', path`/live/${id}/viewers/${userId}/mute`, { body: { minutes } })
  }

  unmute(id: string, userId: string) {
    return this.api.send('DELETE', path`/live/${id}/viewers/${userId}/mute`)
  }

  setBanned(id: string, userId: string, on: boolean) {
    return this.api.send(on ? 'PUT' : 'DELETE', path`/live/${id}/viewers/${userId}/ban`)
  }

  deleteLine(id: string, messageId: string) {
    return this.api.send('DELETE', path`/live/${id}/chat/${messageId}`)
  }

  /** Whether the member has closed all their streams to somebody. */
  isShutOut(userId: string) {
    return this.api.getObject(path`/live/bans/${userId}`, json => json.boolean('banned'))
  }

  reopen(userId: string) {
    return this.api.send('DELETE', path`/live/bans/${userId}`)
  }

  speech(id: string) {
    return this.api.getObject(path`/live/${id}/speech`, readChatSpeech)
  }

  /**
   * Unlike the switches for one person, this one uses PUT both ways and carries the state in the
   * body.
   */
  setAllVoiced(id: string, all: boolean) {
    return this.api.send('PUT', path`/live/${id}/speech`, { body: { all } })
  }

  setVoiced(id: string, userId: string, on: boolean) {
    return this.api.send(on ? 'PUT' : 'DELETE', path`/live/${id}/voiced/${userId}`)
  }

  /** This and what follows is for the staff. */
  warnHost(id: string, note: string) {
    // An empty note is left out of the body, not sent as an empty text.
    return this.api.send('POST', path`/live/${id}/host/warning`, { body: note ? { note } : {} })
  }

  stop(id: string) {
    return this.api.send('POST', path`/live/${id}/end`, { body: { connectionId: null } })
  }
}

/**
 * Joins two parts of one answer: the page of users, and `activity`, which is keyed by user id.
 * Whoever has no entry there, or an entry without a count, gets 0: `{ anna: { messages: 2 } }`
 * gives Anna 2 messages and 0 reactions, and everybody else 0 of both.
 */
function readViewers(json: Json) {
  const activity = json.optional.object('activity')
  const readViewer = (item: Json): LiveViewer => {
    const user = readUserSummary(item)
    const done = activity?.optional.object(user.id)?.optional
    return { user, messages: done?.integer('messages') ?? 0, reactions: done?.integer('reactions') ?? 0 }
  }
  return readPage(readViewer)(json)
}

export const orderRepositoryProvider = provider(
  'liveOrderRepository',
  ref => new OrderRepository(ref.watch(apiClientProvider)),
)
