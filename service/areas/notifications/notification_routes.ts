/*
 * Serves a member's inbox and notification settings over HTTP, and gives the control server a way
 * to put entries into an inbox. The inbox routes check the protocol before they touch anything,
 * then pass the member's id to the shared inbox; the settings routes ask for no protocol. The
 * control route fills in what its body leaves out, adds the entry and announces it, so that it
 * reaches the member by the same calls as news from other members.
 */
import type { FastifyInstance } from 'fastify'
import { expect, flag, integer, list, object, oneOf, optional, record, text, uuid } from '../../kit/checks'
import { pageAfter } from '../../kit/paging'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Posts } from '../posts/posts'
import { type Entry, Inbox, subjects, types } from './inbox'
import { NotificationSettings } from './settings'

interface ForInbox {
  Querystring: { protocol?: string; cursor?: string }
}

/**
 * The time is padded to fifteen digits so that keys sort as text in the order of their numbers:
 * 1700000000000 becomes 001700000000000. The id tells apart entries of the same millisecond.
 */
const placeOf = ({ at, id }: Entry) => `${String(at).padStart(15, '0')} ${id}`

export function notificationRoutes(v1: FastifyInstance, world: World) {
  const inbox = world.part(Inbox)
  const settings = world.part(NotificationSettings)

  // A missing protocol is refused as well, since undefined differs from the one accepted value.
  const speaks = ({ protocol }: ForInbox['Querystring']) => {
    if (protocol !== 'inbox-v3') throw new Refusal(400, 'invalid_request', {}, 'Ask with protocol=inbox-v3')
  }
  v1.get<ForInbox>('/notifications', async ({ memberId, query }) => {
    speaks(query)
    const page = pageAfter(inbox.of(memberId), query.cursor, placeOf)
    return { ...page, items: page.items.map(each => inbox.view(each)) }
  })
  v1.get<ForInbox>('/notifications/unread', async ({ memberId, query }) => {
    speaks(query)
    return { count: inbox.unread(memberId) }
  })
  v1.post<ForInbox>('/notifications/read', async ({ memberId, query }) => {
    speaks(query)
    // With nothing unread this changes nothing and sends no event, so a client may repeat the
    // request.
    inbox.readAll(memberId)
    return {}
  })

  v1.get('/notifications/settings', async ({ memberId }) => settings.of(memberId))
  v1.patch('/notifications/settings', async ({ memberId, body }) => {
    settings.change(memberId, body)
    // The body may name just a few switches, so the answer carries the whole state after the
    // change.
    return settings.of(memberId)
  })
}

const checks = object({
  memberId: uuid,
  type: oneOf(...types),
  /** Their ids, the latest first. */
  actors: optional(list(uuid)),
  read: optional(flag),
  createdAt: optional(text()),
  post: optional(object({ id: uuid })),
  commentId: optional(text()),
  storyId: optional(text()),
  conversationId: optional(text()),
  subscription: optional(object({ months: oneOf(1, 12), expiresAt: text(), gift: flag })),
  notice: optional(record),
  othersCount: optional(integer(0)),
})

export function notificationControls(control: FastifyInstance, world: World) {
  control.post('/notifications', async ({ body }) => {
    const {
      memberId,
      type,
      actors,
      post,
      createdAt,
      notice,
      othersCount = 0,
      ...fields
    } = expect(checks, body)
    const others = Array.from(world.members.all, each => each.id).filter(id => id !== memberId)
    const subject = subjects[type]
    const isAlone = subject === 'notice' || subject === 'subscription'
    // Without a post in the body, the first of the member's own posts is taken; if there is none,
    // the entry goes without a postId.
    const postId = post?.id ?? world.part(Posts).of(memberId)[0]?.id
    const inbox = world.part(Inbox)
    // With no actors given and othersCount 3, a like gets one default actor and three more, so the
    // view names three and counts one. The fields from the body are spread last, so that a
    // commentId sent there wins over the random one, and a createdAt decides where the entry is
    // sorted in.
    const entry = inbox.add(memberId, {
      type,
      actorIds: [...(actors ?? (isAlone ? [] : others.slice(0, 1))), ...others.slice(1, 1 + othersCount)],
      ...((subject === 'post' || subject === 'comment') && postId && { postId }),
      ...(subject === 'comment' && { commentId: crypto.randomUUID() }),
      ...(subject === 'story' && { storyId: crypto.randomUUID() }),
      ...(subject === 'conversation' && { conversationId: crypto.randomUUID() }),
      ...(subject === 'notice' && { notice: { kind: 'VERIFIED_GRANTED', ...notice } }),
      ...(createdAt && { at: Date.parse(createdAt) }),
      ...fields,
    })
    // This comes after the adding because the event carries the unread count, which has to include
    // the new entry.
    inbox.tellOf(memberId, entry)
    return { id: entry.id }
  })
}
