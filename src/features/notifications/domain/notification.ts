/*
 * Defines the inbox entry and reads it from JSON. A table gives each kind a subject, and the
 * subject decides which further fields the reader demands. Kinds that share a subject are thus
 * read alike, and activityLocation uses the same table to find where an entry leads. An entry that
 * breaks the rules of its kind throws.
 */
import { FormatError, type Json, present } from '@/core/json'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'
import { readSystemNotice, type SystemNotice } from './system_notice'

/** What each kind of notification is about: this says what is read of it, and where it leads. */
export const notificationSubjects = {
  message: 'conversation',
  postLike: 'post',
  commentLike: 'comment',
  system: 'notice',
  subscription: 'subscription',
  postComment: 'comment',
  commentReply: 'comment',
  postTag: 'post',
  storyTag: 'story',
  follow: 'member',
  followRequest: 'request',
  followAccepted: 'member',
} as const

/**
 * Derived from the table, so a kind added there also joins this type and the list below, and
 * records keyed by kind must then cover it to compile.
 */
export type NotificationKind = keyof typeof notificationSubjects

export const notificationKinds = Object.keys(notificationSubjects) as readonly NotificationKind[]

/** Somebody has Tavo+ now, or more of it. */
export interface SubscriptionNotice {
  readonly months: number
  readonly expiresAt: Date
  readonly isGift: boolean
}

/** One entry of the inbox. */
export interface AppNotification {
  readonly id: string
  readonly kind: NotificationKind
  /** Who did it: up to three of them. */
  readonly actors: readonly UserSummary[]
  /** How many others did the same. */
  readonly othersCount: number
  readonly isRead: boolean
  readonly createdAt: Date
  readonly conversationId?: string
  readonly storyId?: string
  /**
   * Present for subjects "post" and "comment" only; an entry about a comment thus carries the post
   * it belongs to.
   */
  readonly postId?: string
  readonly thumbnailUrl?: string
  readonly notice?: SystemNotice
  readonly subscription?: SubscriptionNotice
}

export function readNotification(json: Json): AppNotification {
  const kind = json.enum('type', notificationKinds)
  const subject = notificationSubjects[kind]
  const actors = json.wholeList('actors', readUserSummary)
  const othersCount = json.integer('othersCount')
  // Checked before the fields of the subject, so an entry with a wrong group fails with this error
  // even if its post is absent too.
  if (!isActorGroup(kind, actors.length, othersCount))
    throw new FormatError('Invalid notification actor group')
  const post = subject === 'post' || subject === 'comment' ? json.object('post') : undefined
  // The value is dropped: the call is there to refuse an entry about a comment that doesn't say
  // which one.
  if (subject === 'comment') json.text('commentId')
  return present({
    id: json.text('id'),
    kind,
    actors,
    othersCount,
    isRead: json.boolean('read'),
    createdAt: json.time('createdAt'),
    conversationId: subject === 'conversation' ? json.text('conversationId') : undefined,
    storyId: subject === 'story' ? json.text('storyId') : undefined,
    postId: post?.text('id'),
    thumbnailUrl: post?.optional.text('thumbnailUrl'),
    notice: subject === 'notice' ? json.object('notice', readSystemNotice) : undefined,
    subscription: subject === 'subscription' ? json.object('subscription', readSubscription) : undefined,
  })
}

/**
 * The counts go by kind. A system notice has nobody behind it, and a subscription has one giver or
 * none. Other kinds need one to three actors, with the rest in the count: 15 followers can come as
 * 3 actors and 12 others, but not as 0 and 15.
 */
function isActorGroup(kind: NotificationKind, actors: number, others: number) {
  if (kind === 'system') return actors === 0 && others === 0
  if (kind === 'subscription') return actors <= 1 && others === 0
  return actors >= 1 && actors <= 3 && others >= 0
}

/**
 * Accepts terms of 1 and 12 months only; 6 throws before the other fields are read.
 */
function readSubscription(json: Json): SubscriptionNotice {
  const months = json.integer('months')
  if (months !== 1 && months !== 12) throw new FormatError('Invalid subscription term')
  return { months, expiresAt: json.time('expiresAt'), isGift: json.boolean('gift') }
}
