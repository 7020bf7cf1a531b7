/*
 * Turns the flat fields of an activity push into a typed value, or throws when they contradict
 * each other. The type picks one of three paths: a system notice has no actors, a subscription has
 * at most one, and the other kinds name one to three. Names arrive as JSON inside a text and are
 * parsed before they are checked.
 */
import { FormatError, Json, parseJson, present } from '@/core/json'
import { wholeNumber } from '@/core/push/push_handler'
import { type NotificationKind, notificationKinds, type SubscriptionNotice } from './notification'
import { type SystemNoticeKind, systemNoticeKinds } from './system_notice'

/** An entry of the inbox as somebody hears of it who does not look there. */
export interface ActivityPush {
  readonly notificationId: string
  readonly kind: NotificationKind
  readonly actorId?: string
  readonly actorNames: readonly string[]
  readonly othersCount: number
  readonly noticeKind?: SystemNoticeKind
  readonly subscription?: SubscriptionNotice
  readonly postId?: string
  readonly storyId?: string
}

/** All its values are texts. */
export function readActivityPush(json: Json): ActivityPush {
  const kind = json.enum('type', notificationKinds)
  // Both fields must agree on whether this is a subscription: kind "subscription" with a type of
  // follow throws, and so does a subscription type under kind "activity".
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
    // An absent field counts as an empty list, which fits a subscription without a known sender.
    const actorNames = readNames(json.optional.text('actorNames') ?? '[]')
    // The gift flag is looked up by its text: "0" gives false, "1" gives true, and "2" finds
    // nothing.
    const subscription = {
      months: wholeNumber(json, 'subscriptionMonths'),
      expiresAt: json.time('subscriptionExpiresAt'),
      isGift: json.value('subscriptionGift', '0 or 1', value => ({ 0: false, 1: true })[`${value}`]),
    }
    const isKnown = actorId !== undefined
    // A sender's id needs exactly one name and a gift; without an id there must be no name. So an
    // id with two names throws, while a gift with neither id nor name passes as one from an
    // unnamed giver.
    if (actorNames.length !== Number(isKnown) || (isKnown && !subscription.isGift))
      throw new FormatError('Invalid subscription gift sender')
    return present({ ...about, actorId, actorNames, othersCount: 0, subscription })
  }
  const actorNames = readNames(json.text('actorNames'))
  const othersCount = wholeNumber(json, 'othersCount')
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

/** JSON within a text: the names, too, have to be read like all that others have written. */
const readNames = (names: string) => Json.of({ actorNames: parseJson(names) }).texts('actorNames')
