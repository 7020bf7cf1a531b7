/*
 * Connects the HTTP routes for stories with the Stories part. Each handler checks its input, asks
 * sanctions and uploads where something is published, and leaves questions of access to Stories,
 * whose refusals end the request. Answering a story is the exception in its target: it goes out as
 * a chat message to the author.
 */
import type { FastifyInstance } from 'fastify'
import { expect, list, object, optional, text, uuid } from '../../kit/checks'
import { pageAfter } from '../../kit/paging'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Chats } from '../chats/chats'
import { Uploads } from '../media/uploads'
import { Sanctions } from '../moderation/sanctions'
import { checkTags } from '../people/tags'
import { Stories } from './stories'

interface ForStory {
  Params: { id: string }
}
interface ForList extends ForStory {
  Querystring: { cursor?: string }
}
interface ForComment {
  Params: { id: string; commentId: string }
}

/**
 * Authors on one page of the tray.
 */
const traySize = 12

const answerChecks = object({
  clientMessageId: text({ min: 1, max: 100 }),
  storyId: uuid,
  text: text({ min: 1, max: 4000 }),
})

export function storyRoutes(v1: FastifyInstance, world: World) {
  const { members } = world
  const stories = world.part(Stories)
  const uploads = world.part(Uploads)
  const sanctions = world.part(Sanctions)
  // A function, so that the rules are read at each request and not fixed when the routes are set
  // up.
  const limits = () => world.config.rules.stories

  v1.get<{ Querystring: { cursor?: string } }>('/stories', async ({ memberId, query }) => {
    // The tray arrives sorted by key in descending order, and that key serves as the cursor. It is
    // left out of the items below.
    const page = pageAfter(stories.tray(memberId), query.cursor, each => each.key, traySize)
    const items = page.items.map(({ authorId, storiesCount, hasUnseen, lastStoryAt }) => ({
      author: members.summary(members.get(authorId)),
      storiesCount,
      hasUnseen,
      lastStoryAt,
    }))
    return { ...page, items }
  })
  v1.get<ForStory>('/users/:id/stories', async ({ memberId, params }) =>
    stories.of(memberId, params.id).map(each => stories.record(each, memberId)),
  )
  // Everything that can refuse comes before publish, because publish stores the story and notifies
  // the tagged members at once.
  v1.post('/stories', async ({ memberId, body }) => {
    const { captionMax, maxTags, maxVideoMs } = limits()
    const caption = optional(text({ min: 1, max: captionMax }))
    // The limit on tags counts the list as sent, before duplicates are dropped: with a limit of 2,
    // the same id three times is refused.
    const draft = expect(object({ mediaId: uuid, caption, taggedUserIds: list(uuid, maxTags) }), body)
    sanctions.check(memberId, 'MUTE')
    // Without this a member tagged twice would be notified twice, since publish emits once per
    // entry.
    const tagIds = [...new Set(draft.taggedUserIds)]
    uploads.shareable(memberId, draft.mediaId, maxVideoMs)
    checkTags(world, memberId, tagIds)
    const { mediaId } = draft
    const story = stories.publish({ authorId: memberId, mediaId, caption: draft.caption ?? null, tagIds })
    return stories.record(story, memberId)
  })
  v1.post<ForStory>('/stories/:id/view', async ({ memberId, params }) => {
    stories.view(memberId, params.id)
    return {}
  })
  v1.delete<ForStory>('/stories/:id', async ({ memberId, params }) => {
    stories.delete(memberId, params.id)
    return {}
  })

  v1.get<ForList>('/stories/:id/viewers', async ({ memberId, params, query }) =>
    stories.viewers(memberId, params.id, query.cursor),
  )
  v1.get<ForList>('/stories/:id/comments', async ({ memberId, params, query }) =>
    stories.comments(memberId, params.id, query.cursor),
  )
  v1.post<ForStory>('/stories/:id/comments', async ({ memberId, params, body }) => {
    // The pattern asks for at least one character that is not white space, so a text of blanks is
    // refused although it meets the minimum length.
    const checks = object({ id: uuid, text: text({ min: 1, max: limits().commentMax, pattern: /\S/ }) })
    const comment = expect(checks, body)
    sanctions.check(memberId, 'MUTE')
    // The author is set after the spread, so it is always the signed-in member. A comment that was
    // sent before gets the same empty answer as a new one.
    stories.comment(params.id, { ...comment, authorId: memberId })
    return {}
  })
  v1.delete<ForComment>('/stories/:id/comments/:commentId', async ({ memberId, params }) => {
    stories.deleteComment(memberId, params.id, params.commentId)
    return {}
  })

  v1.post('/chats/story-answers', async ({ memberId, body }) => {
    const { clientMessageId, storyId, text } = expect(answerChecks, body)
    // Uses find, so a story that has ended can be answered only while a highlight keeps it.
    const { authorId } = stories.find(memberId, storyId)
    if (authorId === memberId) throw new Refusal(403, 'cannot_message')
    const chats = world.part(Chats)
    // Opens the chat between the two, then sends with the app's own message id. The message
    // carries the story's id, not a copy of the story.
    chats.send(chats.open(memberId, authorId), memberId, clientMessageId, {
      kind: 'STORY_REPLY',
      storyId,
      text,
    })
    return {}
  })
}
