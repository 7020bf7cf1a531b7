/*
 * Maps the HTTP routes for posts onto Posts, which decides what a member may see and refuses by
 * throwing. The paged lists come from Posts newest first and go through one helper that cuts the
 * page and builds the views. A route meant for the author alone fetches its post with ownedBy, so
 * the change after it is not reached by others.
 */
import type { FastifyInstance } from 'fastify'
import { uuidPattern } from '../../kit/checks'
import { cursorAt, pageAfter, pageBefore } from '../../kit/paging'
import type { Post, Posts } from './posts'

interface ForPost {
  Params: { id: string }
}
interface ForList extends ForPost {
  Querystring: { cursor?: string; videosOnly?: string; direction?: string; tag?: string }
}

const idOf = (post: Post) => post.id

export function postRoutes(v1: FastifyInstance, posts: Posts) {
  function page(all: Post[], viewerId: string, { cursor, videosOnly, direction }: ForList['Querystring']) {
    // Nothing but the exact text 'true' filters. hasVideo can be handed over bare because it is an
    // arrow function that keeps its this.
    const wanted = videosOnly === 'true' ? all.filter(posts.hasVideo) : all
    // A list can also begin at a post, whose id is then the cursor.
    const from = cursor !== undefined && uuidPattern.test(cursor) ? cursorAt(cursor) : cursor
    // 'newer' needs a starting point; without a cursor the list begins at its newest post as
    // usual. With one, the nearest newer posts come first.
    const found =
      direction === 'newer' && from !== undefined
        ? pageBefore(wanted, from, idOf)
        : pageAfter(wanted, from, idOf)
    return { ...found, items: found.items.map(each => posts.view(each, viewerId)) }
  }

  v1.get<ForList>('/users/:id/posts', async ({ memberId, params, query }) =>
    page(posts.publishedBy(params.id, memberId), memberId, query),
  )
  v1.get<ForList>('/users/:id/tagged', async ({ memberId, params, query }) =>
    page(posts.taggedIn(params.id, memberId), memberId, query),
  )
  v1.get<ForPost>('/users/:id/pinned-posts', async ({ memberId, params }) =>
    posts.pinnedBy(params.id, memberId).map(each => posts.view(each, memberId)),
  )
  v1.get<ForList>('/posts/saved', async ({ memberId, query }) =>
    page(posts.savedBy(memberId), memberId, query),
  )

  v1.get<ForList>('/posts/hashtag', async ({ memberId, query }) =>
    page(posts.withHashtag(query.tag ?? '', memberId), memberId, query),
  )
  v1.get<ForList>('/posts/hashtags', async ({ memberId, query: { tag } }) => ({
    items: tag ? posts.hashtagsLike(tag, memberId) : [],
  }))

  // Fastify prefers fixed paths to parameters, so /posts/saved and /posts/hashtag do not land here
  // as ids.
  v1.get<ForPost>('/posts/:id', async ({ memberId, params }) =>
    posts.view(posts.seenBy(memberId, params.id), memberId),
  )
  v1.delete<ForPost>('/posts/:id', async ({ memberId, params }) => {
    // ownedBy throws 404 for a post the member cannot see and 403 for a visible one of somebody
    // else.
    posts.remove(posts.ownedBy(memberId, params.id))
    return {}
  })

  const saved = (memberId: string, { saves }: Post) => ({
    saved: saves.has(memberId),
    savesCount: saves.size,
  })
  v1.get<ForPost>('/posts/:id/saved', async ({ memberId, params }) =>
    saved(memberId, posts.seenBy(memberId, params.id)),
  )
  v1.put<ForPost>('/posts/:id/saved', async ({ memberId, params }) => {
    const post = posts.seenBy(memberId, params.id)
    post.saves.add(memberId)
    return saved(memberId, post)
  })
  v1.delete<ForPost>('/posts/:id/saved', async ({ memberId, params }) => {
    // Uses find and not seenBy, so a member can take back a save even when the author's account
    // has closed to them. A removed post gives a null count, not a refusal.
    const post = posts.find(params.id)
    post?.saves.delete(memberId)
    return post ? saved(memberId, post) : { saved: false, savesCount: null }
  })

  v1.post<ForPost>('/posts/:id/like', async ({ memberId, params }) => {
    posts.like(posts.seenBy(memberId, params.id), memberId)
    return {}
  })
  v1.delete<ForPost>('/posts/:id/like', async ({ memberId, params }) => {
    posts.unlike(posts.seenBy(memberId, params.id), memberId)
    return {}
  })
  v1.delete<ForPost>('/posts/:id/tags/me', async ({ memberId, params }) => {
    const post = posts.seenBy(memberId, params.id)
    // The id is that of the asking member, so nobody can take off another's tag here.
    posts.untag(post, memberId)
    return {}
  })
  v1.put<ForPost>('/posts/:id/pin', async ({ memberId, params }) => {
    // Throws 409 when three other posts are pinned; pinning a pinned post again changes nothing.
    posts.pin(posts.ownedBy(memberId, params.id))
    return {}
  })
  v1.delete<ForPost>('/posts/:id/pin', async ({ memberId, params }) => {
    posts.unpin(posts.ownedBy(memberId, params.id))
    return {}
  })
}
