import { type Json, present } from '@/core/json'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'
import { type LiveStream, readLiveStream } from './live_stream'

const standings = ['none', 'asked', 'invited', 'onAir'] as const

/** How somebody in the audience stands towards the stage. */
export type GuestStanding = (typeof standings)[number]

/** The member may not write in the chat: for good, or until then. */
export interface LiveMute {
  readonly until?: Date
}

export const readLiveMute = (json: Json): LiveMute => present({ until: json.optional.time('until') })

/** What the service says of a stream to somebody who opens it. */
export interface LiveStreamDetails {
  readonly stream: LiveStream
  /** The id of the last message before this visit: only later ones are shown. */
  readonly chatAfter: string
  readonly canModerateChat: boolean
  readonly mute?: LiveMute
  /** Whether the host's microphone is on. */
  readonly microphoneOn: boolean
  /** Guests whom the host has muted. */
  readonly mutedGuestIds: readonly string[]
  readonly guestStanding: GuestStanding
  readonly mayAskToJoin: boolean
}

export const readLiveStreamDetails = (json: Json): LiveStreamDetails =>
  present({
    stream: readLiveStream(json),
    chatAfter: json.text('chatAfter'),
    canModerateChat: json.boolean('canModerateChat'),
    mute: json.optional.object('mute', readLiveMute),
    microphoneOn: json.boolean('microphoneOn'),
    mutedGuestIds: [...new Set(json.texts('mutedGuestIds'))],
    guestStanding: json.enum('guestStanding', standings),
    mayAskToJoin: json.boolean('mayAskToJoin'),
  })

/** A line in the chat of a stream. Ids sort by time, as text. */
export interface LiveChatMessage {
  readonly id: string
  readonly streamId: string
  readonly author: UserSummary
  readonly text: string
  readonly createdAt: Date
}

export const readLiveChatMessage = (json: Json): LiveChatMessage => ({
  id: json.text('id'),
  streamId: json.text('streamId'),
  author: json.object('author', readUserSummary),
  text: json.text('text'),
  createdAt: json.time('createdAt'),
})
