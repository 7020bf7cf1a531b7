/*
 * Fills the host's inbox with made-up entries, from the newest back into the past. The loop at the
 * end settles type, time and whether an entry is read, and `contentOf` supplies what that type
 * refers to, taken from the host's posts, conversations and people. Some ids, such as those of
 * comments and stories, are invented and lead to nothing that exists.
 */
import type { Beginning } from '../../area'
import type { World } from '../../world'
import { Chats, peerIn } from '../chats/chats'
import { Posts } from '../posts/posts'
import { type Entry, Inbox, type NewEntry, subjects, types } from './inbox'

const minute = 60_000
const day = 24 * 60 * minute
const count = 420
/**
 * The newest 12 of the 420 are unread.
 */
const unread = 12

const soon = (days: number) => new Date(Date.now() + days * day).toISOString()
const stream = (kind: string, note: string | null = null, until: string | null = null) => ({
  kind,
  streamId: null,
  note,
  until,
})
const staffReason = (text: string) => ({ kind: 'staff', text })

/** One of each kind, the latest last. */
const notices = (): NonNullable<Entry['notice']>[] => [
  { kind: 'CONTENT_HIDDEN', targetType: 'COMMENT', targetId: 'a comment' },
  { kind: 'CONTENT_RESTORED', targetType: 'COMMENT', targetId: 'a comment' },
  stream('LIVE_WARNING', 'Please keep the music down after ten'),
  stream('LIVE_MUTE', null, soon(1)),
  stream('LIVE_UNMUTE'),
  stream('LIVE_BAN', 'Несколько жалоб за один вечер', soon(3)),
  stream('LIVE_UNBAN'),
  stream('LIVE_MODERATOR_GRANTED'),
  stream('LIVE_MODERATOR_REVOKED'),
  stream('LIVE_STOPPED', 'The room was empty for an hour'),
  { kind: 'SANCTION_WARNING', reason: { kind: 'strikes', strikes: 1, windowDays: 90 }, until: null },
  { kind: 'SANCTION_MUTE', reason: { kind: 'strikes', strikes: 3, windowDays: 90 }, until: soon(2) },
  { kind: 'SANCTION_STREAM_BAN', reason: staffReason('Music without a licence'), until: null },
  { kind: 'SANCTION_BAN', reason: staffReason('Спам в личных сообщениях'), until: soon(7) },
  { kind: 'SANCTION_REVOKED', reason: staffReason('We were wrong. Sorry!'), until: null },
  { kind: 'VERIFIED_REVOKED' },
  { kind: 'VERIFIED_GRANTED' },
]

/** A year of a member's life here. */
export function firstEntries({ host, friends, crowd, chance }: Beginning, world: World) {
  const inbox = world.part(Inbox)
  const posts = world.part(Posts).of(host.id)
  const people = [...friends.map(each => each.id), ...crowd.slice(0, 200)]
  const conversations = world.part(Chats).listOf(host.id)
  // Used up from the end by `pop`. As the loop runs backwards in time, the last notice of the list
  // becomes the newest in the inbox.
  const waitingNotices = notices()

  // The 1 keeps the list of people from being empty.
  const several = (most: number) => chance.sample(people, 1 + chance.below(most))
  const contentOf = (type: NewEntry['type']): Omit<NewEntry, 'type'> => {
    const actorIds = [chance.pick(people)]
    const postId = chance.pick(posts).id
    // Chosen by subject rather than type, since several types share one and need the same fields.
    switch (subjects[type]) {
      case 'notice':
        return { actorIds: [], notice: waitingNotices.pop()! }
      case 'subscription': {
        const isGift = chance.happens(0.5)
        const months = chance.pick([1, 12] as const)
        // A month counts as 30 days, so 12 months end after 360.
        const subscription = { months, expiresAt: soon(months * 30), gift: isGift }
        // Only a gift has somebody behind it; a subscription of one's own names nobody.
        return { actorIds: isGift ? actorIds : [], subscription }
      }
      case 'post':
        return { actorIds: type === 'POST_LIKE' ? several(24) : actorIds, postId }
      case 'comment':
        return {
          actorIds: type === 'COMMENT_LIKE' ? several(5) : actorIds,
          postId,
          commentId: chance.uuid(),
        }
      case 'story':
        return { actorIds, storyId: chance.uuid() }
      case 'conversation': {
        const conversation = chance.pick(conversations)
        return { actorIds: [peerIn(conversation, host.id)], conversationId: conversation.id }
      }
      case 'member':
      case 'request':
        return { actorIds }
    }
  }

  // Notices have a turn of their own, hearts are usual, and chats tell of messages themselves.
  const leftOut: readonly NewEntry['type'][] = ['MESSAGE', 'POST_LIKE', 'COMMENT_LIKE', 'SYSTEM']
  // This affects only the random choice further down: the types left out still appear once at the
  // top.
  const others = types.filter(type => !leftOut.includes(type))
  let at = Date.now()
  for (let i = 0; i < count; i++) {
    // Each entry is older than the one before. The cube makes long gaps rare, and `i / count` lets
    // them grow with age: a draw of 0.5 gives no extra gap at the start, but 0.125 * 6 * 0.5 days,
    // or nine hours, at i = 210. The minutes added keep two entries from sharing a time.
    at -= Math.floor(chance.next() ** 3 * 6 * day * (i / count)) + minute * (1 + chance.below(50))
    // All types stand at the top; below them, mostly what happens every day.
    const usual = [
      'POST_LIKE',
      'POST_LIKE',
      'POST_COMMENT',
      'COMMENT_LIKE',
      'FOLLOW',
      'COMMENT_REPLY',
    ] as const
    // Every ninth entry past the types, so with 20 types the first would be at 27. Stopping while
    // one notice is left means that `pop` never comes back empty.
    const isNotice = i > types.length && i % 9 === 0 && waitingNotices.length > 1
    // Past the end of `types` the index gives undefined, and the choice falls to chance. POST_LIKE
    // stands twice among the usual ones to come up more often.
    const type = types[i] ?? (isNotice ? 'SYSTEM' : chance.pick([...usual, ...others]))
    inbox.add(host.id, { type, ...contentOf(type), at, read: i >= unread })
  }
}
