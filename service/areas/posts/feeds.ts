/*
 * Serves the following, recommended and reels feeds, and takes in what members report about posts.
 * The three feeds share one handler and differ in how posts are chosen; the choice is made anew
 * for each request. The routes and the control share expiredBefore, through which the control can
 * end the cursors given out so far.
 */
import type { FastifyInstance } from 'fastify'
import { expect, integer, list, object, oneOf, optional, text } from '../../kit/checks'
import { ageOfCursor, pageAfter } from '../../kit/paging'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { type Post, Posts } from './posts'

const cursorLifeMs = 3600_000

const signalChecks = object({
  events: list(
    object({
      postId: text(),
      type: oneOf('IMPRESSION', 'DWELL', 'VIDEO_COMPLETE', 'NOT_INTERESTED'),
      valueMs: optional(integer(0)),
    }),
  ),
})

export function feeds(world: World) {
  const posts = world.part(Posts)
  let expiredBefore = 0

  function feed(v1: FastifyInstance, path: string, choose: (memberId: string) => Post[]) {
    v1.get<{ Querystring: { cursor?: string } }>(path, async ({ memberId, query: { cursor } }) => {
      const age = cursor === undefined ? 0 : ageOfCursor(cursor)
      // Date.now() - age is the moment the cursor was made. It is refused after an hour, or when
      // it was made before the last expiry by the control.
      if (cursor !== undefined && (age > cursorLifeMs || Date.now() - age < expiredBefore))
        throw new Refusal(410, 'feed_cursor_expired')
      const page = pageAfter(choose(memberId), cursor, each => each.id)
      return { ...page, items: page.items.map(each => posts.view(each, memberId)) }
    })
  }

  return {
    routes(v1: FastifyInstance) {
      feed(v1, '/feed/following', memberId => posts.followedBy(memberId))
      feed(v1, '/feed/recommended', memberId => posts.recommendedTo(memberId))
      feed(v1, '/feed/reels', memberId => posts.recommendedTo(memberId).filter(posts.hasVideo))
      v1.post('/feed/events', async ({ memberId, body }) => {
        for (const { postId, type, valueMs } of expect(signalChecks, body).events) {
          // A report of no interest counts no view. The other types go to look, where a missing
          // valueMs stands as 0.
          if (type === 'NOT_INTERESTED') posts.dismiss(memberId, postId)
          else posts.look(memberId, postId, valueMs)
        }
        return {}
      })
    },
    controls(control: FastifyInstance) {
      control.post('/feeds/expire', async () => {
        // One more than now, so that a cursor made in this same millisecond is refused too: 5000
        // is less than 5001.
        expiredBefore = Date.now() + 1
        return {}
      })
    },
  }
}
