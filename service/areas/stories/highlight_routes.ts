/*
 * Lets the app read and change highlights. Each route takes the signed-in member from the request
 * and leaves the decision on what they may see or change to Highlights and Stories. Whole
 * highlights and stories are answered as records, while deleting and moving stories answer with an
 * empty object.
 */
import type { FastifyInstance } from 'fastify'
import { expect, object, text, uuid } from '../../kit/checks'
import type { World } from '../../world'
import { Highlights } from './highlights'
import { Stories } from './stories'

interface ForOne {
  Params: { id: string }
}
interface ForStory {
  Params: { id: string; storyId: string }
}

export function highlightRoutes(v1: FastifyInstance, world: World) {
  const highlights = world.part(Highlights)
  const stories = world.part(Stories)
  // A function, so that the longest title is read from the rules at each request. The pattern
  // turns down titles of nothing but blanks.
  const title = () => text({ min: 1, max: world.config.rules.stories.highlightTitleMax, pattern: /\S/ })

  v1.get<ForOne>('/users/:id/highlights', async ({ memberId, params }) =>
    highlights.of(memberId, params.id).map(each => highlights.record(each)),
  )
  v1.get<ForOne>('/highlights/:id/stories', async ({ memberId, params }) =>
    highlights.stories(memberId, params.id).map(each => stories.record(each, memberId)),
  )
  v1.post('/highlights', async ({ memberId, body }) => {
    const asked = expect(object({ title: title(), storyId: uuid }), body)
    // The story is looked up as the member's own before anything is created, because the highlight
    // takes its owner from the story.
    return highlights.record(highlights.create(asked.title, stories.ownedBy(memberId, asked.storyId)))
  })
  v1.patch<ForOne>('/highlights/:id', async ({ memberId, params, body }) =>
    highlights.record(highlights.rename(memberId, params.id, expect(object({ title: title() }), body).title)),
  )
  v1.delete<ForOne>('/highlights/:id', async ({ memberId, params }) => {
    highlights.delete(memberId, params.id)
    return {}
  })
  v1.put<ForStory>('/highlights/:id/stories/:storyId', async ({ memberId, params }) => {
    highlights.put(memberId, params.id, params.storyId)
    return {}
  })
  v1.delete<ForStory>('/highlights/:id/stories/:storyId', async ({ memberId, params }) => {
    highlights.takeOut(memberId, params.id, params.storyId)
    return {}
  })
}
