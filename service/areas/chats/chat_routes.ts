/*
 * Answers a member's requests about their conversations and messages. Routes that name a
 * conversation get it from chats.of, which refuses anyone who is not in it; Chats then does the
 * work, and what is shown comes back as a view made for the member who asks. Messages are paged
 * backwards by id, while changes run forwards by the time of the last update, so that a client can
 * catch up on corrections and deletions.
 */
import type { FastifyInstance } from 'fastify'
import { expect, object, oneOf, optional, text, uuid } from '../../kit/checks'
import { pageAfter } from '../../kit/paging'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Streams } from '../live/streams'
import { Posts } from '../posts/posts'
import { type Chats, type Conversation, gifIds, kindOf, type Message, writeMoment } from './chats'

interface ForChat {
  Params: { id: string }
}
interface ForMessage {
  Params: { id: string; messageId: string }
}

const pageSize = 30
const changesSize = 100

const directChecks = object({ userId: uuid })
const readChecks = object({ messageId: uuid })

export function chatRoutes(v1: FastifyInstance, world: World, chats: Chats) {
  const { members, config } = world
  const posts = world.part(Posts)
  const streams = world.part(Streams)
  // Chats.send raises this event, but put alone does not, so shares written by a control are not
  // counted. A repeated send returns the known message without an event and does not count twice.
  chats.written.on('message', (_, { postId }) => {
    const post = postId && posts.find(postId)
    if (post) post.sharesCount++
  })
  // A function, so that messageMax is read for each request. The pattern wants one character that
  // is not a space: '   ' is refused.
  const textCheck = () => text({ min: 1, max: config.rules.chat.messageMax, pattern: /\S/ })

  v1.get<{ Querystring: { cursor?: string } }>('/chats', async ({ memberId, query }) => {
    // listOf leaves out conversations without messages, so there is a last one to take the id
    // from. That id is also what the list is sorted by, as a cursor needs.
    const page = pageAfter(chats.listOf(memberId), query.cursor, each => each.messages.at(-1)!.id)
    return { ...page, items: page.items.map(each => chats.view(each, memberId)) }
  })
  v1.get('/chats/unread', async ({ memberId }) => ({
    conversations: chats.listOf(memberId).map(({ id, readers }) => {
      const { unreadCount, unreadRevision } = readers.get(memberId)!
      return { conversationId: id, unreadCount, unreadRevision }
    }),
  }))
  v1.post('/chats/direct', async ({ memberId, body }) => {
    const { userId } = expect(directChecks, body)
    if (userId === memberId) throw new Refusal(400, 'invalid_request', {}, 'One cannot write to oneself')
    // A conversation that exists is returned even if the two may no longer write to each other;
    // permission is asked for a new one.
    const known = chats.between(memberId, members.get(userId).id)
    if (!known && !chats.canWrite(memberId, userId)) throw new Refusal(403, 'cannot_message')
    return chats.view(known ?? chats.open(memberId, userId), memberId)
  })
  v1.get<ForChat>('/chats/:id', async ({ memberId, params }) =>
    chats.view(chats.of(memberId, params.id), memberId),
  )

  const views = (conversation: Conversation, messages: Message[], memberId: string) =>
    messages.map(each => chats.messageView(conversation, each, memberId))

  v1.get<ForChat & { Querystring: { before?: string } }>(
    '/chats/:id/messages',
    async ({ memberId, params, query }) => {
      const conversation = chats.of(memberId, params.id)
      // A reversed copy, because the stored list must stay oldest first: Chats takes its last
      // element as the newest message.
      const newestFirst = conversation.messages.toReversed()
      const page = pageAfter(newestFirst, query.before, each => each.id, pageSize)
      return { ...page, items: views(conversation, page.items, memberId) }
    },
  )
  v1.get<ForChat & { Querystring: { since?: string; after?: string } }>(
    '/chats/:id/messages/changes',
    async ({ memberId, params, query: { since = '', after = '' } }) => {
      // A missing since becomes '' and ends here too, as it parses to NaN.
      if (Number.isNaN(Date.parse(since))) throw new Refusal(400, 'invalid_request', {}, 'since is no time')
      const conversation = chats.of(memberId, params.id)
      // The moment is written in a fixed width, so comparing the texts compares the times; the id
      // settles equal ones.
      const placeOf = ({ updatedAt, id }: Message) => `${writeMoment(updatedAt)} ${id}`
      // With after, the page starts strictly behind that pair of time and id; with since alone,
      // messages of that very moment are included. Since filter makes a new array, sorting does
      // not disturb the conversation.
      const changed = conversation.messages
        .filter(each => (after ? placeOf(each) > `${since} ${after}` : writeMoment(each.updatedAt) >= since))
        .sort((a, b) => (placeOf(a) < placeOf(b) ? -1 : 1))
      return {
        items: views(conversation, changed.slice(0, changesSize), memberId),
        hasMore: changed.length > changesSize,
      }
    },
  )
  v1.post<ForChat>('/chats/:id/messages', async ({ memberId, params, body }) => {
    const { clientMessageId, ...content } = expect(
      object({
        clientMessageId: uuid,
        text: optional(textCheck()),
        gifId: optional(oneOf(...gifIds)),
        replyToId: optional(uuid),
        postId: optional(uuid),
        photoId: optional(uuid),
        liveId: optional(uuid),
      }),
      body,
    )
    const { text, gifId, postId, photoId, liveId, replyToId } = content
    const things = [postId, photoId, liveId].filter(Boolean).length
    // A gif must stand alone, though it may be a reply. Otherwise one thing at most is allowed,
    // with or without text: text and a post pass, a post and a photo do not, and neither does an
    // empty message.
    if (gifId ? text !== undefined || things > 0 : things > 1 || (things === 0 && text === undefined))
      throw new Refusal(
        400,
        'invalid_request',
        {},
        'A message is a text, a thing or both, or a moving picture',
      )
    const conversation = chats.of(memberId, params.id)
    // Throws 404 if the answered message is not in this conversation. The photo is not checked
    // here but in send, after the search for a repeat: a repeated message finds its photo already
    // taken and would be refused.
    if (replyToId) chats.message(conversation, replyToId)
    if (postId) posts.seenBy(memberId, postId)
    if (liveId) streams.seenBy(memberId, liveId)
    const message = chats.send(conversation, memberId, clientMessageId, { kind: kindOf(content), ...content })
    return chats.messageView(conversation, message, memberId)
  })
  v1.get<ForMessage>('/chats/:id/messages/:messageId', async ({ memberId, params }) => {
    const conversation = chats.of(memberId, params.id)
    return chats.messageView(conversation, chats.message(conversation, params.messageId), memberId)
  })
  v1.patch<ForMessage>('/chats/:id/messages/:messageId', async ({ memberId, params, body }) => {
    const { text: corrected } = expect(object({ text: textCheck() }), body)
    const conversation = chats.of(memberId, params.id)
    const message = chats.edit(conversation, memberId, params.messageId, corrected)
    return chats.messageView(conversation, message, memberId)
  })
  v1.delete<ForMessage>('/chats/:id/messages/:messageId', async ({ memberId, params }) => {
    chats.delete(chats.of(memberId, params.id), memberId, params.messageId)
    return {}
  })
  v1.post<ForChat>('/chats/:id/read', async ({ memberId, params, body }) => {
    chats.read(chats.of(memberId, params.id), memberId, expect(readChecks, body).messageId)
    return {}
  })
  v1.post<ForChat>('/chats/:id/typing', async ({ memberId, params }) => {
    chats.type(chats.of(memberId, params.id), memberId)
    return {}
  })
}
