/*
 * Reads the push messages about invitations and turns them into notifications while the app is in
 * the background. One kind shows a note, the other closes notes whose invitation is over. They
 * meet in the tag made from the stream id and in `invitedAt`, which tells an old invitation from a
 * newer one.
 */
import type { Json } from '@/core/json'
import { apart } from '@/core/l10n/apart'
import { texts } from '@/core/l10n/texts'
import { type PushKind, wholeNumber } from '@/core/push/push_kind'
import { streamLocation } from '../../live_locations'

const pushTexts = texts({
  en: {
    invites: (name: string) => `${name} invites you on air`,
    join: 'Join with your camera and microphone, or with voice only.',
  },
  ru: {
    invites: name => `${name} зовёт вас в эфир`,
    join: 'Можно выйти с камерой и микрофоном или только с голосом.',
  },
})

/** A host wants the member in their stream. */
interface StageCallPush {
  readonly streamId: string
  readonly title: string
  readonly hostName: string
  /** In milliseconds since 1970. */
  readonly invitedAt: number
  /** In milliseconds from now. */
  readonly expiresIn: number
}

export function readStageCallPush(json: Json): StageCallPush {
  // The result is dropped here; readCallOnStage reads the id again to build the host.
  json.text('hostId')
  return {
    streamId: json.text('streamId'),
    title: json.text('title'),
    hostName: json.text('hostName'),
    invitedAt: wholeNumber(json, 'invitedAt'),
    expiresIn: wholeNumber(json, 'expiresInMs'),
  }
}

const readStageCallOver = (json: Json) => ({
  streamId: json.text('streamId'),
  invitedAt: wholeNumber(json, 'invitedAt'),
})

export const stageCallPushes = {
  kind: 'live_invite',
  inFront: 'app',
  // An empty title falls back to the text on how to join. `invitedAt` goes into the payload as
  // text and is turned back into a number when the invitation is over.
  async showInBackground(json, { notifications, l10n }) {
    const { streamId, title, hostName, invitedAt, expiresIn } = readStageCallPush(json)
    const t = l10n.of(pushTexts)
    await notifications.showNote({
      about: tagOf(streamId),
      title: t.invites(apart(hostName)),
      body: title || t.join,
      payload: {
        kind: 'live_invite',
        recipientId: json.text('recipientId'),
        streamId,
        invitedAt: `${invitedAt}`,
      },
      isUrgent: true,
      lasts: expiresIn,
    })
  },
  locationFor: payload => streamLocation(payload.text('streamId')),
} as const satisfies PushKind

export const stageCallOverPushes = {
  kind: 'live_invite_over',
  inFront: 'phone',
  // With an end for 100, a note from 100 or earlier closes and one from 200 stays. A note without
  // `invitedAt` counts as 0, the oldest.
  async showInBackground(json, { notifications }) {
    const over = readStageCallOver(json)
    // A later invitation to the same stream still stands.
    for (const { about, payload, close } of await notifications.shown('live_invite'))
      if (about === tagOf(over.streamId) && Number(payload.invitedAt ?? 0) <= over.invitedAt) close()
  },
} as const satisfies PushKind

const tagOf = (streamId: string) => `invite-${streamId}`
