/*
 * Turns HTTP requests about comments and likes into calls on Comments and Posts, which hold the
 * rules about who may see, write or remove what. The member routes take memberId from the request
 * and pass it on as the viewer or the writer. The likers of posts and of comments share one paging
 * helper. The control route writes comments in bulk through the same write method, but without the
 * visibility and mute checks.
 */
import type { FastifyInstance } from 'fastify'
import { expect, integer, object, optional, text } from '../../kit/checks'
import { pageAfter } from '../../kit/paging'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Sanctions } from '../moderation/sanctions'
import { Comments } from './comments'
import { Posts } from './posts'

interface ForOne {
  Params: { id: string }
}
interface ForList extends ForOne {
  Querystring: { cursor?: string }
}

export function commentRoutes(v1: FastifyInstance, world: World) {
  const posts = world.part(Posts)
  const comments = world.part(Comments)

  v1.get<ForList>('/posts/:id/comments', async ({ memberId, params, query }) =>
    comments.page(memberId, params.id, query.cursor),
  )
  v1.get<ForList>('/comments/:id/replies', async ({ memberId, params, query }) =>
    comments.replies(memberId, params.id, query.cursor),
  )
  v1.post<ForOne>('/posts/:id/comments', async ({ memberId, params, body }) => {
    const { commentMax } = world.config.rules.posts
    const checks = object({ text: text({ min: 1, max: commentMax }), replyTo: optional(text()) })
    // The order decides which refusal wins: a post that is not open to the member is a 404 before
    // the body is checked, and the text is checked before the mute.
    const post = posts.seenBy(memberId, params.id)
    const written = expect(checks, body)
    world.part(Sanctions).check(memberId, 'MUTE')
    const comment = comments.write(post, memberId, written.text, written.replyTo)
    return { ...comments.view(post, comment, memberId), ...comments.counts(post, comment) }
  })
  v1.delete<ForOne>('/comments/:id', async ({ memberId, params }) => comments.remove(memberId, params.id))

  // The answer repeats the wished state, with the count after the change. Liking twice changes
  // nothing more, as Comments.like leaves the set alone then.
  const like = (liked: boolean) => (memberId: string, id: string) => ({
    likesCount: comments.like(memberId, id, liked),
    liked,
  })
  v1.put<ForOne>('/comments/:id/like', async ({ memberId, params }) => like(true)(memberId, params.id))
  v1.delete<ForOne>('/comments/:id/like', async ({ memberId, params }) => like(false)(memberId, params.id))

  function likers(viewerId: string, likes: ReadonlySet<string>, cursor?: string) {
    const { members, relations } = world
    // Sorted by member id, descending, and not by the time of the like: the cursor is an id, so
    // the order has to follow ids.
    const shown = [...likes]
      .filter(id => !relations.blocks.has(id, viewerId))
      .sort()
      .reverse()
    const page = pageAfter(shown, cursor, id => id)
    const items = page.items.map(id => ({
      user: members.summary(members.get(id)),
      relationship: relations.between(viewerId, id),
    }))
    return { ...page, items }
  }
  v1.get<ForList>('/posts/:id/likes', async ({ memberId, params, query }) =>
    likers(memberId, posts.seenBy(memberId, params.id).likes, query.cursor),
  )
  v1.get<ForList>('/comments/:id/likes', async ({ memberId, params, query }) =>
    likers(memberId, comments.find(memberId, params.id).comment.likes, query.cursor),
  )
}

const controlChecks = object({
  postId: text(),
  count: integer(1, 10_000),
  repliesEach: optional(integer(0, 1000)),
  authorId: optional(text()),
})

export function commentControls(control: FastifyInstance, world: World) {
  control.post('/comments', async request => {
    const { postId, count, repliesEach = 0, authorId } = expect(controlChecks, request.body)
    const comments = world.part(Comments)
    const post = world.part(Posts).find(postId)
    if (!post) throw new Refusal(404, 'post_not_found')
    const writer = authorId ?? post.authorId
    // Replies are written right after their top comment, and the answer holds top ids alone: count
    // 2 with repliesEach 3 writes 8 comments and returns 2 ids.
    return Array.from({ length: count }, (_, i) => {
      const { id } = comments.write(post, writer, `Comment ${i + 1}`)
      for (let reply = 1; reply <= repliesEach; reply++) comments.write(post, writer, `Reply ${reply}`, id)
      return id
    })
  })
}
