import type { FastifyInstance } from 'fastify'
import { pageAfter } from '../../kit/paging'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'

export interface Stream {
  /** Sorts by the time at which it was made. */
  id: string
  hostId: string
  guestIds: string[]
  title: string
  previewId: string | null
  visibility: 'PUBLIC' | 'INVITE_ONLY'
  banner: string | null
  viewers: number
  giftLevel: number
  createdAt: number
  /** Absent while it is on air. */
  endedAt?: number
}

const pageSize = 3

export class Streams {
  /** Newest first. */
  #all: Stream[] = []

  constructor(private readonly world: World) {
    world.news.on('leaving', ({ id }) => this.#forget(id))
  }

  add(...streams: Stream[]) {
    this.#all = [...this.#all, ...streams].sort((a, b) => (a.id < b.id ? 1 : -1))
  }

  #forget(memberId: string) {
    this.#all = this.#all.filter(each => each.hostId !== memberId)
    for (const stream of this.#all) stream.guestIds = stream.guestIds.filter(each => each !== memberId)
  }

  openTo(memberId: string) {
    const { relations } = this.world
    return this.#all.filter(
      each => !each.endedAt && each.visibility === 'PUBLIC' && !relations.isBlocked(memberId, each.hostId),
    )
  }

  /** Also one that has ended. */
  seenBy(viewerId: string, id: string): Stream {
    const stream = this.#all.find(each => each.id === id)
    if (!stream || this.world.relations.isBlocked(viewerId, stream.hostId))
      throw new Refusal(404, 'not_found')
    return stream
  }

  view(stream: Stream) {
    const { members, storage } = this.world
    const { id, title, visibility, banner, viewers, giftLevel, endedAt } = stream
    const startedAt = new Date(stream.createdAt).toISOString()
    return {
      id,
      host: members.summary(members.get(stream.hostId)),
      guests: stream.guestIds.map(each => members.summary(members.get(each))),
      title,
      titleRevision: 1,
      preview: stream.previewId && storage.record(stream.previewId),
      previewRevision: 1,
      previewUpdatedAt: startedAt,
      visibility,
      banner,
      bannerRevision: 1,
      status: endedAt ? 'ENDED' : 'LIVE',
      viewers,
      peakViewers: Math.ceil(viewers * 1.3),
      giftLevel,
      createdAt: startedAt,
      startedAt,
      endedAt: endedAt ? new Date(endedAt).toISOString() : null,
    }
  }
}

export function streamRoutes(v1: FastifyInstance, streams: Streams) {
  v1.get<{ Querystring: { cursor?: string } }>('/live', async ({ memberId, query }) => {
    const page = pageAfter(streams.openTo(memberId), query.cursor, each => each.id, pageSize)
    return { ...page, items: page.items.map(each => streams.view(each)) }
  })
}
