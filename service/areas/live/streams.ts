import type { FastifyInstance } from 'fastify'
import { pageAfter } from '../../kit/paging'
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
}

const pageSize = 3

export class Streams {
  /** Newest first. */
  #onAir: Stream[] = []

  constructor(private readonly world: World) {
    world.news.on('leaving', ({ id }) => this.#forget(id))
  }

  add(...streams: Stream[]) {
    this.#onAir = [...this.#onAir, ...streams].sort((a, b) => (a.id < b.id ? 1 : -1))
  }

  #forget(memberId: string) {
    this.#onAir = this.#onAir.filter(each => each.hostId !== memberId)
    for (const stream of this.#onAir) stream.guestIds = stream.guestIds.filter(each => each !== memberId)
  }

  openTo(memberId: string) {
    const { relations } = this.world
    return this.#onAir.filter(
      each => each.visibility === 'PUBLIC' && !relations.isBlocked(memberId, each.hostId),
    )
  }

  view(stream: Stream) {
    const { members, storage } = this.world
    const { id, title, visibility, banner, viewers, giftLevel } = stream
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
      status: 'LIVE',
      viewers,
      peakViewers: Math.ceil(viewers * 1.3),
      giftLevel,
      createdAt: startedAt,
      startedAt,
      endedAt: null,
    }
  }
}

export function streamRoutes(v1: FastifyInstance, streams: Streams) {
  v1.get<{ Querystring: { cursor?: string } }>('/live', async ({ memberId, query }) => {
    const page = pageAfter(streams.openTo(memberId), query.cursor, each => each.id, pageSize)
    return { ...page, items: page.items.map(each => streams.view(each)) }
  })
}
