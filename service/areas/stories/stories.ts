import type { FastifyInstance } from 'fastify'
import { pageAfter } from '../../kit/paging'
import type { World } from '../../world'

export interface Story {
  id: string
  authorId: string
  mediaId: string
  caption: string | null
  tagIds: string[]
  seenBy: Set<string>
  createdAt: number
  expiresAt: number
}

const traySize = 12

export class Stories {
  #all: Story[] = []

  constructor(private readonly world: World) {
    world.news.on('leaving', ({ id }) => this.#forget(id))
  }

  add(...stories: Story[]) {
    this.#all.push(...stories)
  }

  #forget(memberId: string) {
    this.#all = this.#all.filter(each => each.authorId !== memberId)
    for (const story of this.#all) story.tagIds = story.tagIds.filter(each => each !== memberId)
  }

  /** One entry for each author: oneself, then those with something new, then the rest; the latest first. */
  tray(memberId: string) {
    const { relations } = this.world
    const shown = this.#all.filter(
      ({ authorId, expiresAt }) =>
        expiresAt > Date.now() && (authorId === memberId || relations.follows.has(memberId, authorId)),
    )
    return [...new Set(shown.map(each => each.authorId))]
      .map(authorId => {
        const stories = shown.filter(each => each.authorId === authorId)
        const hasUnseen = stories.some(each => !each.seenBy.has(memberId))
        const lastStoryAt = new Date(Math.max(...stories.map(each => each.createdAt))).toISOString()
        const rank = authorId === memberId ? 2 : Number(hasUnseen)
        return {
          authorId,
          storiesCount: stories.length,
          hasUnseen,
          lastStoryAt,
          key: `${rank} ${lastStoryAt} ${authorId}`,
        }
      })
      .sort((a, b) => (a.key < b.key ? 1 : -1))
  }
}

export function storyRoutes(v1: FastifyInstance, world: World) {
  const { members } = world
  const stories = world.part(Stories)

  v1.get<{ Querystring: { cursor?: string } }>('/stories', async ({ memberId, query }) => {
    const page = pageAfter(stories.tray(memberId), query.cursor, each => each.key, traySize)
    const items = page.items.map(({ authorId, storiesCount, hasUnseen, lastStoryAt }) => ({
      author: members.summary(members.get(authorId)),
      storiesCount,
      hasUnseen,
      lastStoryAt,
    }))
    return { ...page, items }
  })
}
