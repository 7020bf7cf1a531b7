import { EventEmitter } from 'node:events'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Room } from '../realtime/room'
import { Restrictions } from './restrictions'

export const visibilities = ['PUBLIC', 'INVITE_ONLY'] as const

export interface Stream {
  /** Sorts by the time at which it was made. */
  readonly id: string
  readonly hostId: string
  guestIds: string[]
  title: string
  titleRevision: number
  previewId: string | null
  previewRevision: number
  previewUpdatedAt?: number
  readonly visibility: (typeof visibilities)[number]
  /** Members who were invited to a stream that is not public. */
  readonly invitedIds: Set<string>
  banner: string | null
  bannerRevision: number
  /** Viewers whom nobody meets: the local world would be lonely without them. */
  crowd: number
  peakViewers: number
  /** What all gifts so far have brought. */
  giftPoints: number
  microphoneOn: boolean
  createdAt: number
  /** Absent until the picture of the host's camera has arrived. */
  startedAt?: number
  endedAt?: number
}

export const timeOf = (moment: number | null | undefined) =>
  moment == null ? null : new Date(moment).toISOString()

/** The streams of all members, and who looks at each. */
export class Streams {
  readonly news = new EventEmitter<{
    started: [Stream]
    ended: [Stream]
    came: [Stream, memberId: string]
    cameOnStage: [Stream, memberId: string]
    /** This member may not watch the stream any more. */
    turnedOut: [Stream, memberId: string]
  }>()
  /** Newest first. */
  #all: Stream[] = []
  readonly #audiences = new Map<string, Room>()

  constructor(private readonly world: World) {
    world.news.on('leaving', ({ id }) => {
      for (const each of this.#all) {
        if (each.hostId === id) this.end(each)
        each.guestIds = each.guestIds.filter(guestId => guestId !== id)
      }
      this.#all = this.#all.filter(each => each.hostId !== id)
    })
  }

  add(...streams: Stream[]) {
    this.#all = [...this.#all, ...streams].sort((a, b) => (a.id < b.id ? 1 : -1))
  }

  start(stream: Stream) {
    if (stream.startedAt) return
    stream.startedAt = Date.now()
    this.news.emit('started', stream)
  }

  end(stream: Stream) {
    if (stream.endedAt) return
    stream.endedAt = Date.now()
    this.news.emit('ended', stream)
  }

  /** On air, for this member. */
  openTo(memberId: string) {
    return this.#all.filter(each => each.startedAt && !each.endedAt && this.mayWatch(memberId, each))
  }

  mayWatch(memberId: string, stream: Stream) {
    return this.#mayKnow(memberId, stream) && !this.#isBanned(memberId, stream)
  }

  #mayKnow(memberId: string, { hostId, visibility, invitedIds }: Stream) {
    if (memberId === hostId) return true
    const isMeant = visibility === 'PUBLIC' || invitedIds.has(memberId)
    return isMeant && !this.world.relations.isBlocked(memberId, hostId)
  }

  #isBanned(memberId: string, stream: Stream) {
    return this.world.part(Restrictions).find(stream, memberId, 'BAN') !== undefined
  }

  /** Lets a member watch a stream that is not public. Whoever is invited while it runs hears that it has begun. */
  invite(stream: Stream, memberId: string) {
    if (this.world.relations.isBlocked(memberId, stream.hostId)) throw new Refusal(404, 'not_found')
    if (stream.invitedIds.has(memberId) || memberId === stream.hostId) return
    stream.invitedIds.add(memberId)
    this.open(stream, memberId)
  }

  /** Tells somebody who may watch the stream from now on that it is on air. */
  open(stream: Stream, memberId: string) {
    if (stream.startedAt && !stream.endedAt && this.mayWatch(memberId, stream))
      this.world.realtime.emit(memberId, 'live:started', { stream: this.view(stream) })
  }

  find(id: string) {
    return this.#all.find(each => each.id === id)
  }

  /** The stream, also when it has ended. Refuses whoever is banned from it. */
  seenBy(viewerId: string, id: string): Stream {
    const stream = this.knownTo(viewerId, id)
    if (this.#isBanned(viewerId, stream)) throw new Refusal(409, 'live_banned')
    return stream
  }

  /** The stream, also for those who are banned from it. */
  knownTo(memberId: string, id: string): Stream {
    const stream = this.find(id)
    if (!stream || !this.#mayKnow(memberId, stream)) throw new Refusal(404, 'not_found')
    return stream
  }

  runningOf(hostId: string) {
    return this.#all.find(each => each.hostId === hostId && !each.endedAt)
  }

  /** Who has the stream on their screen, the host included. */
  audienceOf(stream: Stream): Room {
    const known = this.#audiences.get(stream.id)
    if (known) return known
    const audience = new Room((memberId, isThere) => {
      this.count(stream)
      if (isThere && memberId !== stream.hostId) this.news.emit('came', stream, memberId)
    })
    this.#audiences.set(stream.id, audience)
    return audience
  }

  /** Tells everybody there how many watch, after somebody has come or gone. */
  count(stream: Stream) {
    const viewers = this.viewersOf(stream)
    stream.peakViewers = Math.max(stream.peakViewers, viewers)
    const { id: streamId, peakViewers } = stream
    this.audienceOf(stream).emit('live:viewers', { streamId, viewers, peakViewers })
  }

  viewersOf(stream: Stream) {
    const members = this.#audiences.get(stream.id)?.members ?? []
    return stream.crowd + members.filter(each => each !== stream.hostId).length
  }

  /** To which level its gifts have carried a stream. One that is not public stays on level 0. */
  levelOf({ visibility, giftPoints }: Stream) {
    if (visibility !== 'PUBLIC') return 0
    return this.world.config.rules.live.giftLevels.filter(({ points }) => points <= giftPoints).length
  }

  /** Shows a new picture of the host's camera, and removes the one before. */
  setPreview(stream: Stream, mediaId: string) {
    // The first preview may be a picture that came with the world and is used elsewhere, too: it stays.
    if (stream.previewId && stream.previewRevision > 1) this.world.storage.remove(stream.previewId)
    Object.assign(stream, {
      previewId: mediaId,
      previewRevision: stream.previewRevision + 1,
      previewUpdatedAt: Date.now(),
    })
  }

  view(stream: Stream) {
    const { members, storage } = this.world
    const { id, title, titleRevision, visibility, banner, bannerRevision, peakViewers } = stream
    const { previewRevision, previewUpdatedAt, createdAt, startedAt, endedAt } = stream
    return {
      id,
      host: members.summary(members.get(stream.hostId)),
      guests: members.summaries(stream.guestIds),
      ...{ title, titleRevision, visibility, banner, bannerRevision },
      preview: stream.previewId && storage.record(stream.previewId),
      previewRevision,
      previewUpdatedAt: timeOf(previewUpdatedAt ?? startedAt),
      status: endedAt ? 'ENDED' : startedAt ? 'LIVE' : 'CREATED',
      viewers: this.viewersOf(stream),
      ...{ peakViewers, giftLevel: this.levelOf(stream) },
      createdAt: timeOf(createdAt),
      startedAt: timeOf(startedAt),
      endedAt: timeOf(endedAt),
    }
  }
}
