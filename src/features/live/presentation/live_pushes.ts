/*
 * Turns live pushes that arrive in the background into notifications, and a tap on one into the
 * stream's location. There is a handler for a stream that went live, one for an invitation on air,
 * and one that closes invitations which are over. The last two work together through the tag and
 * the `invitedAt` that the invitation's note carries.
 */
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import type { PushHandler } from '@/core/push/push_handler'
import { type LivePush, readLiveInviteOver, readLiveInvitePush, readLivePush } from '../domain/live_push'
import { streamLocation } from '../live_locations'

const pushTexts = texts({
  en: {
    isLive: (name: string) => `${name} is live`,
    everybody: 'Level 4 · All Tavo',
    // The level and the points are fixed wording; the push supplies just the name.
    reached: (name: string) => `${name} reached 30,000 gift points and is now live.`,
    invites: (name: string) => `${name} invites you on air`,
    join: 'Join with your camera and microphone, or with voice only.',
  },
  ru: {
    isLive: name => `${name} в эфире`,
    everybody: 'Уровень 4 · Вся Tavo',
    reached: name => `${name} достиг(ла) 30 000 очков за подарки и сейчас в эфире.`,
    invites: name => `${name} зовёт вас в эфир`,
    join: 'Можно выйти с камерой и микрофоном или только с голосом.',
  },
})

/**
 * For a push to everybody the stream's own title is left out and the text speaks of the host;
 * otherwise the host's name is the heading and the stream's title the body.
 */
export function livePushWords(l10n: AppLocalizations, { title, hostName, isForEverybody }: LivePush) {
  const t = l10n.of(pushTexts)
  return isForEverybody
    ? { title: t.everybody, body: t.reached(hostName) }
    : { title: t.isLive(hostName), body: title }
}

export const livePushes: PushHandler = {
  kind: 'live',
  async showInBackground(json, { notifications, l10n }) {
    const push = readLivePush(json)
    const { streamId } = push
    // `about` is the bare stream id here, while invitations use `tagOf`, which keeps the two kinds
    // of note apart for the same stream.
    await notifications.showNote({
      about: streamId,
      ...livePushWords(l10n, push),
      payload: { kind: 'live', recipientId: json.text('recipientId'), streamId },
    })
  },
  locationFor: payload => streamLocation(payload.text('streamId')),
}

export const liveInvitePushes: PushHandler = {
  kind: 'live_invite',
  async showInBackground(json, { notifications, l10n }) {
    const { streamId, title, hostName, invitedAt, expiresIn } = readLiveInvitePush(json)
    const t = l10n.of(pushTexts)
    // `invitedAt` goes into the payload as text, to be compared as a number when the invitation is
    // over. A stream without a title shows the general words about joining instead.
    await notifications.showNote({
      about: tagOf(streamId),
      title: t.invites(hostName),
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
}

export const liveInviteOverPushes: PushHandler = {
  kind: 'live_invite_over',
  // With an end that names 100, a note invited at 100 is closed and one invited at 150 stays. A
  // note without `invitedAt` counts as 0, so it is treated as older.
  async showInBackground(json, { notifications }) {
    const over = readLiveInviteOver(json)
    // A later invitation to the same stream still stands.
    for (const { about, payload, close } of await notifications.shown('live_invite'))
      if (about === tagOf(over.streamId) && Number(payload.invitedAt ?? 0) <= over.invitedAt) close()
  },
}

const tagOf = (streamId: string) => `invite-${streamId}`
