/*
 * Sample states of the inbox rows for the gallery, each under its title. A sample names only the
 * fields that matter to it, a helper fills in the rest, and the row is drawn inside a phone of a
 * given height.
 */
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import { type AppNotification, notificationKinds } from '../domain/notification'
import { type SystemNotice, systemNoticeKinds } from '../domain/system_notice'
import { NotificationTile } from './notification_tile'
import { RequestsEntry } from './notifications_screen'

const { mira, ilya, long } = people

/**
 * The given fields come last and so win over the defaults: one actor, already read, one hour old
 * (3,600,000 ms).
 */
const entry = (fields: Partial<AppNotification>): AppNotification => ({
  id: 'entry',
  kind: 'follow',
  actors: [ilya],
  othersCount: 0,
  isRead: true,
  createdAt: new Date(Date.now() - 3_600_000),
  ...fields,
})

const tiles = (height: number, ...entries: Partial<AppNotification>[]) => (
  <Phone height={height}>
    {entries.map((fields, i) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: they never move
      <NotificationTile key={i} entry={entry(fields)} />
    ))}
  </Phone>
)

const requests = (count: number) => (
  <Phone height={80}>
    <RequestsEntry count={count} />
  </Phone>
)

/**
 * Months count from 0, so this is 9 May 2027, 14:05 local time.
 */
const subscription = { months: 12, expiresAt: new Date(2027, 4, 9, 14, 5), isGift: false }
/**
 * Without the const assertion the kind would widen to string and no longer fit an entry.
 */
const notice = (kind: SystemNotice['kind']) => ({ kind: 'system', actors: [], notice: { kind } }) as const

/**
 * Kinds come from the domain's lists, so new ones appear by themselves. Subscription and system
 * are filtered out of the first list because they need data of their own.
 */
export default {
  'a follow request': requests(1),
  'many follow requests': requests(32),
  'what others do': tiles(
    900,
    ...notificationKinds
      .filter(kind => kind !== 'system' && kind !== 'subscription')
      .map(kind => ({ kind, postId: 'post', conversationId: 'chat' })),
  ),
  'unread, with many who did it': tiles(
    260,
    { kind: 'postLike', isRead: false, actors: [mira, ilya], othersCount: 1 },
    { kind: 'postLike', isRead: false, actors: [long, mira, ilya], othersCount: 12 },
  ),
  'Tavo+': tiles(
    320,
    { kind: 'subscription', actors: [], subscription },
    { kind: 'subscription', actors: [long], subscription: { ...subscription, months: 1, isGift: true } },
    { kind: 'subscription', actors: [], subscription: { ...subscription, isGift: true } },
  ),
  'decisions of the moderators': tiles(1250, ...systemNoticeKinds.map(notice)),
} satisfies Gallery
