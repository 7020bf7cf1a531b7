import type { FastifyInstance } from 'fastify'
import { ageOfCursor, pageAfter } from '../../kit/paging'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'

interface Comment {
  id: string
  authorId: string
  text: string
  createdAt: number
}

export interface Post {
  /** Sorts by the time of publication. */
  id: string
  authorId: string
  mediaIds: string[]
  caption: string | null
  hashtags: string[]
  location: string | null
  tagIds: string[]
  likes: Set<string>
  comments: Comment[]
  saves: Set<string>
  sharesCount: number
  viewsCount: number
  createdAt: number
}

const cursorLifeMs = 3600_000

export class Posts {
  /** Newest first. */
  #all: Post[] = []

  constructor(private readonly world: World) {
    world.news.on('leaving', ({ id }) => this.#forget(id))
    world.news.on('blocked', (byId, id) => this.#wipe(id, byId))
  }

  add(...posts: Post[]) {
    this.#all = [...this.#all, ...posts].sort((a, b) => (a.id < b.id ? 1 : -1))
  }

  of(authorId: string) {
    return this.#all.filter(each => each.authorId === authorId)
  }

  /** What one follows, and what one has published. */
  followedBy(memberId: string) {
    const { follows } = this.world.relations
    return this.#all.filter(each => each.authorId === memberId || follows.has(memberId, each.authorId))
  }

  /** Takes every trace of a member off another's posts. */
  #wipe(memberId: string, authorId: string) {
    for (const post of this.of(authorId)) {
      post.likes.delete(memberId)
      post.comments = post.comments.filter(each => each.authorId !== memberId)
      post.tagIds = post.tagIds.filter(each => each !== memberId)
    }
  }

  #forget(memberId: string) {
    this.#all = this.#all.filter(each => each.authorId !== memberId)
    for (const authorId of new Set(this.#all.map(each => each.authorId))) this.#wipe(memberId, authorId)
  }

  view(post: Post, viewerId: string) {
    const { members, storage } = this.world
    const { id, caption, hashtags, location, likes, comments, saves, sharesCount, viewsCount } = post
    return {
      id,
      author: members.summary(members.get(post.authorId)),
      media: post.mediaIds.map(each => storage.record(each)),
      caption,
      location,
      tags: post.tagIds.map(each => members.summary(members.get(each))),
      hashtags,
      likesCount: likes.size,
      commentsCount: comments.length,
      sharesCount,
      savesCount: saves.size,
      liked: likes.has(viewerId),
      createdAt: new Date(post.createdAt).toISOString(),
      isOwn: post.authorId === viewerId,
      viewsCount,
    }
  }
}

export function feedRoutes(v1: FastifyInstance, posts: Posts) {
  v1.get<{ Querystring: { cursor?: string } }>('/feed/following', async ({ memberId, query }) => {
    if (query.cursor !== undefined && ageOfCursor(query.cursor) > cursorLifeMs)
      throw new Refusal(410, 'feed_cursor_expired')
    const page = pageAfter(posts.followedBy(memberId), query.cursor, each => each.id)
    return { ...page, items: page.items.map(each => posts.view(each, memberId)) }
  })
}
