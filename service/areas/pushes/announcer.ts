/*
 * Turns new messages and inbox entries into alerts, and read marks into the withdrawal of alerts.
 * The constructor subscribes to the news of Chats and Inbox, so once it exists nobody has to call
 * this class. For messages and entries a handler checks that the member wants to hear of them and
 * builds a flat record of texts, which #tell completes and sends by both roads.
 */
import type { World } from '../../world'
import { Chats, type Conversation, type Message, peerIn, writeMoment } from '../chats/chats'
import { type Entry, Inbox } from '../notifications/inbox'
import { NotificationSettings } from '../notifications/settings'
import { type PushData, Pushes } from './pushes'

/** In milliseconds: later than that, nobody need hear of what has happened. */
const lifetime = 24 * 3600 * 1000
/**
 * Actors beyond this number are counted in an alert but not named.
 */
const mostNamed = 3

/**
 * Types may share a switch: turning off likes silences those on posts and on comments alike.
 */
const switchOf = {
  POST_LIKE: 'likes',
  COMMENT_LIKE: 'likes',
  POST_COMMENT: 'comments',
  COMMENT_REPLY: 'comments',
  POST_TAG: 'tags',
  STORY_TAG: 'tags',
  FOLLOW: 'people',
  FOLLOW_REQUEST: 'people',
  FOLLOW_ACCEPTED: 'people',
  // No switch keeps decisions and Tavo+ from a member, and the chats tell of messages themselves.
  SYSTEM: undefined,
  SUBSCRIPTION: undefined,
  MESSAGE: undefined,
} as const

/** Tells members of what happens while they do not look: over the socket and as a push, one alert by two roads. */
export class Announcer {
  readonly #pushes: Pushes
  readonly #settings: NotificationSettings

  constructor(private readonly world: World) {
    this.#pushes = world.part(Pushes)
    this.#settings = world.part(NotificationSettings)
    const chats = world.part(Chats)
    chats.news.on('message', (conversation, message) => this.#tellOfMessage(conversation, message))
    chats.news.on('read', (conversation, memberId, messageId) => {
      const data = { kind: 'chat_read', recipientId: memberId, conversationId: conversation.id, messageId }
      // The data goes out as a push of its own, but only where a matching message had been sent.
      // Reading one message also takes back the alerts of earlier ones in that chat, which relies
      // on message ids sorting in the order of writing.
      this.#pushes.takeBack(
        memberId,
        data,
        sent =>
          sent.kind === 'message' &&
          sent.conversationId === conversation.id &&
          (sent.messageId ?? '') <= messageId,
      )
    })
    world.part(Inbox).news.on('entry', (memberId, entry) => this.#tellOfEntry(memberId, entry))
  }

  #tellOfMessage(conversation: Conversation, message: Message) {
    const recipientId = peerIn(conversation, message.senderId)
    const { kind = 'TEXT', text, deletedAt } = message
    const sender = this.world.members.find(message.senderId)
    // Both ends must still be members, and the recipient's switch decides. TypeScript carries the
    // check of sender through isWanted, so both have to stay const for the uses of sender below to
    // compile.
    const isWanted =
      sender && this.world.members.find(recipientId) && this.#settings.isOn(recipientId, 'messages')
    if (!isWanted || deletedAt || kind === 'CALL') return
    // A message without text leaves that field out, as push data holds nothing but texts.
    this.#tell(recipientId, 'notification:alert', {
      kind: 'message',
      conversationId: conversation.id,
      messageId: message.id,
      messageKind: kind,
      ...(text !== undefined && { text }),
      senderId: sender.id,
      senderName: sender.displayName,
      messageUpdatedAt: writeMoment(message.updatedAt),
    })
  }

  #tellOfEntry(memberId: string, { id, type, actorIds, postId, storyId, notice, subscription }: Entry) {
    // An undefined switch still goes through isOn, because a pause holds back even SYSTEM entries,
    // which no switch can turn off.
    if (type === 'MESSAGE' || !this.#settings.isOn(memberId, switchOf[type])) return
    // Actors who are no longer members drop out here and are neither named nor counted.
    const actors = actorIds.flatMap(each => this.world.members.find(each) ?? [])
    const names = actors.slice(0, mostNamed).map(each => each.displayName)
    const [first] = actors
    // The names are packed into one JSON text, since push data cannot hold a list. With no actor
    // left, who is undefined and spreading it adds nothing.
    const who = first && { actorId: first.id, actorNames: JSON.stringify(names) }
    const about = { type, notificationId: id }
    // Subscriptions and notices make sense without an actor, so they are handled before the line
    // that drops entries with nobody to name.
    if (subscription)
      return this.#tell(memberId, 'notification:subscription-alert', {
        kind: 'subscription',
        ...about,
        subscriptionMonths: `${subscription.months}`,
        subscriptionExpiresAt: subscription.expiresAt,
        subscriptionGift: subscription.gift ? '1' : '0',
        ...who,
      })
    if (notice)
      return this.#tell(memberId, 'notification:alert', {
        kind: 'activity',
        ...about,
        noticeKind: notice.kind,
      })
    if (!who) return
    // Five actors give three names and an othersCount of '2'; up to three give '0'.
    this.#tell(memberId, 'notification:alert', {
      kind: 'activity',
      ...about,
      ...who,
      othersCount: `${Math.max(0, actors.length - mostNamed)}`,
      ...(postId && { postId }),
      ...(storyId && { storyId }),
    })
  }

  #tell(memberId: string, event: string, content: PushData) {
    // Built once for both roads, so that the socket and the push carry the same alertId and can be
    // recognised as one alert.
    const data = {
      ...content,
      recipientId: memberId,
      alertId: crypto.randomUUID(),
      alertExpiresAt: new Date(Date.now() + lifetime).toISOString(),
    }
    this.world.realtime.emit(memberId, event, data)
    this.#pushes.push(memberId, data)
  }
}
