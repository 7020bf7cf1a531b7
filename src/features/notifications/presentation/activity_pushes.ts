/*
 * Describes how activity and subscription pushes are read, worded, shown and opened, with one set
 * of rules for both. The JSON is first read into a checked ActivityPush, from which noticeOf makes
 * the icon, words and location. In the background the same words go into a system notification,
 * along with a small payload of texts. When a location is needed later, it is worked out from that
 * payload alone, so what the payload leaves out can't affect where it leads.
 */
import { FormatError, Json, parseJson, present } from '@/core/json'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { plural, texts } from '@/core/l10n/texts'
import { type Notice, type PushKind, wholeNumber } from '@/core/push/push_kind'
import { newStreamLocation, streamLocation } from '@/features/live/live_locations'
import { type NotificationKind, notificationKinds, type SubscriptionNotice } from '../domain/notification'
import {
  kindsToldInStreams,
  newSanctionKinds,
  type SystemNoticeKind,
  systemNoticeKinds,
} from '../domain/system_notice'
import { notificationsLocation } from '../notifications_locations'
import { activityLocation } from './activity_location'
import { activityTexts, systemNoticeTexts } from './activity_texts'

/**
 * The Russian words for others need no plural forms, while English tells 1 other from 2 others.
 */
const pushTexts = texts({
  en: {
    tavo: 'tavo system',
    others: (n: number) => `and ${plural(n, { one: `${n} other`, other: `${n} others` })}`,
    activated: 'Tavo+ activated',
    gift: 'You received a Tavo+ gift',
    giftFrom: (name: string) => `A Tavo+ gift from ${name}`,
  },
  ru: {
    tavo: 'Система tavo',
    others: n => `и ещё ${n}`,
    activated: 'Tavo+ активирована',
    gift: 'Вам подарили Tavo+',
    giftFrom: name => `Tavo+ в подарок от ${name}`,
  },
})

/** An entry of the inbox as somebody hears of it who does not look there. */
interface ActivityPush {
  readonly notificationId: string
  readonly kind: NotificationKind
  readonly actorId?: string
  readonly actorNames: readonly string[]
  readonly othersCount: number
  /**
   * Set for the kind "system" only, so the functions below take its presence as the sign of a
   * system notice.
   */
  readonly noticeKind?: SystemNoticeKind
  readonly subscription?: SubscriptionNotice
  readonly postId?: string
  readonly storyId?: string
}

/** Reads such a push, in which all values are texts. */
function readActivityPush(json: Json): ActivityPush {
  const kind = json.enum('type', notificationKinds)
  // The two fields are compared as yes or no: a like under kind "activity" gives false on both
  // sides and passes, while a like under kind "subscription" throws.
  if ((json.text('kind') === 'subscription') !== (kind === 'subscription'))
    throw new FormatError('Unknown activity push contract')
  const about = { notificationId: json.text('notificationId'), kind }
  if (kind === 'system')
    return {
      ...about,
      actorNames: [],
      othersCount: 0,
      noticeKind: json.enum('noticeKind', systemNoticeKinds),
    }
  if (kind === 'subscription') {
    const actorId = json.optional.text('actorId')
    // A subscription that somebody bought for themselves may come without names, which then reads
    // as an empty list.
    const actorNames = readNames(json.optional.text('actorNames') ?? '[]')
    const subscription = {
      months: wholeNumber(json, 'subscriptionMonths'),
      expiresAt: json.time('subscriptionExpiresAt'),
      isGift: json.value('subscriptionGift', '0 or 1', value => ({ 0: false, 1: true })[`${value}`]),
    }
    const isKnown = actorId !== undefined
    // Number turns the known sender into the expected count of names, 1 or 0. A sender on
    // something that is no gift is refused as well, so bodyOf can rely on a giver only ever coming
    // with a gift.
    if (actorNames.length !== Number(isKnown) || (isKnown && !subscription.isGift))
      throw new FormatError('Invalid subscription gift sender')
    return present({ ...about, actorId, actorNames, othersCount: 0, subscription })
  }
  const actorNames = readNames(json.text('actorNames'))
  const othersCount = wholeNumber(json, 'othersCount')
  // At least one name is needed, since the title is built from the names; more than three belong
  // in othersCount.
  if (actorNames.length < 1 || actorNames.length > 3 || othersCount < 0)
    throw new FormatError('Invalid notification actor group')
  return present({
    ...about,
    actorId: json.text('actorId'),
    actorNames,
    othersCount,
    postId: json.optional.text('postId'),
    storyId: json.optional.text('storyId'),
  })
}

/** The names come as JSON in a text. `Json` cleans them, like everything that others have written. */
const readNames = (names: string) => Json.of({ actorNames: parseJson(names) }).texts('actorNames')

/**
 * Subscriptions and system notices come first because they may have no names to join. For the
 * rest, the names Ann and Bo with 2 others give "Ann, Bo and 2 others", and with 0 others just
 * "Ann, Bo".
 */
function titleOf(l10n: AppLocalizations, push: ActivityPush): string {
  const t = l10n.of(pushTexts)
  if (push.subscription) return 'Tavo+'
  if (push.noticeKind) return t.tavo
  const names = push.actorNames.join(', ')
  return push.othersCount > 0 ? `${names} ${t.others(push.othersCount)}` : names
}

/**
 * A subscription is worded by whether it is a gift and whether its giver is known. After that the
 * notice kind must be asked before the general kind, or each system notice would read just "tavo
 * system".
 */
function bodyOf(l10n: AppLocalizations, push: ActivityPush): string {
  const t = l10n.of(pushTexts)
  const [giver] = push.actorNames
  if (push.subscription && !push.subscription.isGift) return t.activated
  if (push.subscription) return giver === undefined ? t.gift : t.giftFrom(giver)
  return push.noticeKind ? l10n.of(systemNoticeTexts)[push.noticeKind] : l10n.of(activityTexts)[push.kind]
}

function noticeOf(push: ActivityPush): Notice {
  const { kind, noticeKind } = push
  return {
    icon: kind === 'postLike' || kind === 'commentLike' ? 'heart' : 'bell',
    words: l10n => ({ title: titleOf(l10n, push), body: bodyOf(l10n, push) }),
    location: activityLocation(push),
    // Tells whether the member learns of this at the current place anyway. The inbox counts for
    // every push, and new sanctions count everywhere because a dialog tells of them. Stream
    // notices count only in the stream where the decision fell: liveMute decided in stream A is
    // told on the page of A, but not on that of B.
    isToldAt({ path, decidedIn }) {
      // Pushes without a noticeKind match no list, so for a like only the inbox path counts.
      const isOneOf = (kinds: readonly SystemNoticeKind[]) => kinds.some(each => each === noticeKind)
      const isThatStream = decidedIn !== undefined && path === streamLocation(decidedIn)
      // In their own stream, members hear of nothing else.
      const isOwnStream = path === newStreamLocation() && noticeKind === 'liveWarning'
      return (
        path === notificationsLocation() ||
        isOneOf(newSanctionKinds) ||
        isOwnStream ||
        (isThatStream && isOneOf(kindsToldInStreams))
      )
    },
  }
}

/**
 * The type parameter keeps each kind as its own literal, which the payload then carries too.
 */
const pushesOf = <Kind extends 'activity' | 'subscription'>(kind: Kind) =>
  ({
    kind,
    inFront: 'banner',
    readNotice: json => noticeOf(readActivityPush(json)),
    // Reads the push anew from its JSON, so a malformed one throws before anything is shown. The
    // notification is filed under the id of the inbox entry. Its payload keeps the type as the
    // original text, which locationFor reads with the same list of kinds, and leaves out ids that
    // are undefined.
    async showInBackground(json, { notifications, l10n }) {
      const push = readActivityPush(json)
      const { actorId, postId, storyId } = push
      await notifications.showNote({
        about: push.notificationId,
        ...noticeOf(push).words(l10n),
        payload: {
          kind,
          recipientId: json.text('recipientId'),
          type: json.text('type'),
          ...(actorId !== undefined && { actorId }),
          ...(postId !== undefined && { postId }),
          ...(storyId !== undefined && { storyId }),
        },
      })
    },
    // Must ask for the keys that showInBackground writes. No conversation id is among them, so a
    // payload of the kind "message" leads to the inbox.
    locationFor: payload =>
      activityLocation({
        kind: payload.enum('type', notificationKinds),
        actorId: payload.optional.text('actorId'),
        postId: payload.optional.text('postId'),
        storyId: payload.optional.text('storyId'),
      }),
  }) as const satisfies PushKind

export const activityPushes = pushesOf('activity')
export const subscriptionPushes = pushesOf('subscription')
