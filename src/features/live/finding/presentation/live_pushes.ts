/*
 * Turns the push about a live stream into a notice, for the banner in front and for a note in the
 * background. Both take their words from `readNotice`, and both lead to the location of the
 * stream.
 */
import type { Json } from '@/core/json'
import { apart } from '@/core/l10n/apart'
import { texts } from '@/core/l10n/texts'
import type { Notice, PushKind } from '@/core/push/push_kind'
import { streamLocation } from '../../live_locations'

const pushTexts = texts({
  en: {
    isLive: (name: string) => `${name} is live`,
    everybody: 'Level 4 · All Tavo',
    reached: (name: string) => `${name} reached 30,000 gift points and is now live.`,
  },
  ru: {
    isLive: name => `${name} в эфире`,
    everybody: 'Уровень 4 · Вся Tavo',
    reached: name => `${name} достиг(ла) 30 000 очков за подарки и сейчас в эфире.`,
  },
})

function readNotice(push: Json): Notice {
  push.text('hostId')
  const [hostName, title] = [push.text('hostName'), push.text('title')]
  // Gifts have carried the stream to the top: all of Tavo hears of it.
  const isForEverybody = push.optional.text('promotionLevel') === '4'
  // The fields are read at once, but the words wait for a language, so one notice serves whichever
  // `l10n` it is given.
  return {
    icon: 'stream',
    words(l10n) {
      const t = l10n.of(pushTexts)
      return isForEverybody
        ? { title: t.everybody, body: t.reached(apart(hostName)) }
        : { title: t.isLive(apart(hostName)), body: title }
    },
    location: streamLocation(push.text('streamId')),
  }
}

/** Somebody is live. */
export const livePushes = {
  kind: 'live',
  inFront: 'banner',
  readNotice,
  async showInBackground(push, { notifications, l10n }) {
    const streamId = push.text('streamId')
    await notifications.showNote({
      about: streamId,
      ...readNotice(push).words(l10n),
      payload: { kind: 'live', recipientId: push.text('recipientId'), streamId },
    })
  },
  // Reads back the `streamId` that `showInBackground` put into the payload, so the two must keep
  // the same field name.
  locationFor: payload => streamLocation(payload.text('streamId')),
} as const satisfies PushKind
