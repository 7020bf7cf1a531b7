import type { FastifyInstance } from 'fastify'
import { expect, integer, list, object, oneOf, optional, text, uuid } from '../../kit/checks'
import { pageAfter } from '../../kit/paging'
import { Chance, datedId } from '../../kit/random'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Chats } from '../chats/chats'
import { Album } from '../media/album'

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
const day = 24 * 3600 * 1000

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

  /** Those that still last, the oldest first. */
  of(viewerId: string, authorId: string) {
    const { members, relations } = this.world
    const author = members.find(authorId)
    if (!author || relations.isBlocked(viewerId, author.id)) throw new Refusal(404, 'not_found')
    if (!relations.canSee(viewerId, author)) throw new Refusal(403, 'private_account')
    return this.#all
      .filter(each => each.authorId === author.id && each.expiresAt > Date.now())
      .sort((a, b) => a.createdAt - b.createdAt)
  }

  find(viewerId: string, id: string): Story {
    const story = this.#all.find(each => each.id === id && each.expiresAt > Date.now())
    const author = story && this.world.members.get(story.authorId)
    if (!author || !this.world.relations.canSee(viewerId, author)) throw new Refusal(404, 'not_found')
    return story
  }

  /** Each member counts once, the author never. */
  view(viewerId: string, id: string) {
    const { authorId, seenBy } = this.find(viewerId, id)
    if (authorId !== viewerId) seenBy.add(viewerId)
  }

  delete(memberId: string, id: string) {
    const story = this.find(memberId, id)
    if (story.authorId !== memberId) throw new Refusal(403, 'forbidden')
    this.#all = this.#all.filter(each => each !== story)
  }

  record({ id, authorId, mediaId, caption, tagIds, seenBy, createdAt, expiresAt }: Story, viewerId: string) {
    const { members, storage } = this.world
    const isOwn = authorId === viewerId
    return {
      id,
      author: members.summary(members.get(authorId)),
      media: storage.record(mediaId),
      caption,
      tags: tagIds.map(each => members.summary(members.get(each))),
      seen: isOwn || seenBy.has(viewerId),
      createdAt: new Date(createdAt).toISOString(),
      expiresAt: new Date(expiresAt).toISOString(),
      isOwn,
      ...(isOwn && { viewsCount: seenBy.size, highlightIds: [] }),
    }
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
        const hasUnseen = authorId !== memberId && stories.some(each => !each.seenBy.has(memberId))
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

interface ForStory {
  Params: { id: string }
}

const answerChecks = object({
  clientMessageId: text({ min: 1, max: 100 }),
  storyId: uuid,
  text: text({ min: 1, max: 4000 }),
})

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
  v1.get<ForStory>('/users/:id/stories', async ({ memberId, params }) =>
    stories.of(memberId, params.id).map(each => stories.record(each, memberId)),
  )
  v1.post<ForStory>('/stories/:id/view', async ({ memberId, params }) => {
    stories.view(memberId, params.id)
    return {}
  })
  v1.delete<ForStory>('/stories/:id', async ({ memberId, params }) => {
    stories.delete(memberId, params.id)
    return {}
  })
  v1.post('/chats/story-answers', async ({ memberId, body }) => {
    const { clientMessageId, storyId, text } = expect(answerChecks, body)
    const { authorId } = stories.find(memberId, storyId)
    if (authorId === memberId) throw new Refusal(403, 'cannot_message')
    const chats = world.part(Chats)
    chats.send(chats.open(memberId, authorId), memberId, clientMessageId, { kind: 'STORY_REPLY', text })
    return {}
  })
}

const storyChecks = object({
  authorId: uuid,
  count: optional(integer(1, 100)),
  kind: optional(oneOf('photo', 'video')),
  caption: optional(text({ min: 1 })),
  tagged: optional(list(uuid)),
  lifetimeMs: optional(integer(1)),
})

export function storyControls(control: FastifyInstance, world: World) {
  const album = new Album(world.storage, new Chance('stories that a control asked for'))
  control.post('/stories', async ({ body }) => {
    const asked = expect(storyChecks, body)
    const { authorId, count = 1, kind = 'photo', caption = null, tagged = [], lifetimeMs = day } = asked
    return Array.from({ length: count }, (_, i) => {
      const id = datedId(Date.now() + i)
      const mediaId = (kind === 'photo' ? album.photo() : album.clip())?.mediaId ?? ''
      const createdAt = Date.now() + i
      const times = { createdAt, expiresAt: createdAt + lifetimeMs }
      const story = { id, authorId: world.members.get(authorId).id, mediaId, caption, tagIds: tagged }
      world.part(Stories).add({ ...story, ...times, seenBy: new Set() })
      return id
    })
  })
}
