import type { Json } from '@/core/json'
import { wholeNumber } from '@/core/push/push_handler'

/** Somebody is live. */
export interface LivePush {
  readonly streamId: string
  readonly title: string
  readonly hostName: string
  /** Gifts have carried the stream to the top: all of Tavo hears of it. */
  readonly isForEverybody: boolean
}

export function readLivePush(json: Json): LivePush {
  json.text('hostId')
  return {
    streamId: json.text('streamId'),
    title: json.text('title'),
    hostName: json.text('hostName'),
    isForEverybody: json.optional.text('promotionLevel') === '4',
  }
}

/** A host wants the member in their stream. */
interface LiveInvitePush {
  readonly streamId: string
  readonly title: string
  readonly hostName: string
  /** In milliseconds since 1970. */
  readonly invitedAt: number
  /** In milliseconds from now. */
  readonly expiresIn: number
}

export function readLiveInvitePush(json: Json): LiveInvitePush {
  json.text('hostId')
  return {
    streamId: json.text('streamId'),
    title: json.text('title'),
    hostName: json.text('hostName'),
    invitedAt: wholeNumber(json, 'invitedAt'),
    expiresIn: wholeNumber(json, 'expiresInMs'),
  }
}

export const readLiveInviteOver = (json: Json) => ({
  streamId: json.text('streamId'),
  invitedAt: wholeNumber(json, 'invitedAt'),
})
