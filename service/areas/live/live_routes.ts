/*
 * Connects the HTTP routes and realtime messages of live streams to the parts that do the work. A
 * request first finds its stream, through `seen` for whoever may know of it or through `own` for
 * the host alone, then has its body checked, and then calls `Broadcasts`, `Audience`, `LiveChat`
 * or another part. Streams leave through `streams.view`, never as they are kept. Realtime lines
 * enter and leave the audience to which chat and microphone events are sent, and the control
 * routes set timings and playback on the same shared parts.
 */
import type { FastifyInstance } from 'fastify'
import { expect, flag, integer, nullable, object, oneOf, optional, text, uuid } from '../../kit/checks'
import { datedId } from '../../kit/random'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Uploads } from '../media/uploads'
import { Staff } from '../moderation/staff'
import { Audience } from './audience'
import { Broadcasts } from './broadcasts'
import { LiveChat } from './live_chat'
import { Order } from './order'
import { Playlists } from './playlists'
import { StageInvitations } from './stage_invitations'
import { Stages } from './stages'
import { StreamGifts } from './stream_gifts'
import { type Stream, Streams, visibilities } from './streams'
import { Visits } from './visits'

interface ForStream {
  Params: { id: string }
}

const pageSize = 200
const protocol = oneOf('presence-v1')
const connectionChecks = object({ connectionId: uuid })
const maybeConnectionChecks = object({ connectionId: nullable(uuid) })
const visitChecks = object({ playedMs: integer(0) })
const previewChecks = object({ mediaId: uuid, expectedRevision: integer(0), connectionId: uuid })
const audienceChecks = object({ userId: uuid })
const microphoneChecks = object({ on: flag, connectionId: nullable(uuid) })

export function liveRoutes(v1: FastifyInstance, world: World) {
  const { config } = world
  const [streams, broadcasts, audience] = [world.part(Streams), world.part(Broadcasts), world.part(Audience)]
  const [chat, visits] = [world.part(LiveChat), world.part(Visits)]
  const [stages, invitations] = [world.part(Stages), world.part(StageInvitations)]
  // Nearly all routes that name a stream go through this or `own`, so whatever `seenBy` refuses is
  // refused alike in all of them.
  const seen = ({ memberId, params }: { memberId: string; params: { id: string } }) =>
    streams.seenBy(memberId, params.id)
  /** The host's own stream. For anybody else, these locations do not exist. */
  const own = ({ memberId, params }: { memberId: string; params: { id: string } }) => {
    const stream = streams.seenBy(memberId, params.id)
    if (stream.hostId !== memberId) throw new Refusal(404, 'not_found')
    return stream
  }
  // Call this after the change that a route makes, since it reads the status of that moment. That
  // is how `ready` can answer `CREATED` while no camera is published yet.
  const statusOf = (stream: Stream) => streams.view(stream).status

  for (const path of ['/live', '/live/discover'])
    v1.get(path, async ({ memberId }) => streams.openTo(memberId).map(each => streams.view(each)))

  v1.post('/live', async request => {
    // The checks are built for each request, so they follow the limit that the configuration holds
    // at that time.
    const { titleMax: max } = config.rules.live
    const checks = object({
      title: text({ min: 1, max, pattern: /\S/ }),
      protocol,
      visibility: oneOf(...visibilities),
    })
    const { title, visibility } = expect(checks, request.body)
    // The stream is taken out of the session because it has to pass through `view`, while the rest
    // goes to the phone as it is.
    const { stream, ...session } = broadcasts.start(request, title, visibility)
    return { stream: streams.view(stream), ...session }
  })
  v1.post<ForStream>('/live/:id/ready', async request => {
    const stream = own(request)
    broadcasts.ready(stream, expect(connectionChecks, request.body).connectionId)
    return { status: statusOf(stream) }
  })
  v1.post<ForStream>('/live/:id/heartbeat', async request => {
    const stream = own(request)
    const { connectionId } = expect(maybeConnectionChecks, request.body)
    // The heartbeat comes before the status is read, so the answer tells what the heartbeat has
    // led to. After the end this is `ENDED` with no sources.
    const publishedSources = broadcasts.heartbeat(stream, connectionId)
    return { status: statusOf(stream), publishedSources }
  })
  v1.post<ForStream>('/live/:id/end', async request => {
    // This uses `seen` and not `own`, since staff may also stop a stream that is not theirs.
    const stream = seen(request)
    const { connectionId } = expect(maybeConnectionChecks, request.body)
    // The host ends by connection, so a phone that has been replaced leaves the stream on air.
    if (stream.hostId === request.memberId) broadcasts.end(stream, connectionId)
    else {
      // The result is not used: the check can bar the way only by throwing, so it must stand
      // before the stop.
      world.part(Staff).check(request.memberId, 'streams.stop')
      world.part(Order).stop(stream, request.memberId)
    }
    return {}
  })
  v1.post<ForStream>('/live/:id/abandon', async request => {
    broadcasts.abandon(own(request), expect(connectionChecks, request.body).connectionId)
    return {}
  })
  v1.put<ForStream>('/live/:id/microphone', async request => {
    const stream = own(request)
    const { on } = expect(microphoneChecks, request.body)
    // The value is kept for those who open the stream later and read it from its details. The
    // event tells those who are already watching.
    stream.microphoneOn = on
    streams.audienceOf(stream).emit('live:microphone', { streamId: stream.id, on })
    return {}
  })

  v1.put<ForStream>('/live/:id/preview', async request => {
    const stream = own(request)
    const { mediaId, expectedRevision, connectionId } = expect(previewChecks, request.body)
    // The picture is looked up under the asking member's id, and before the preview is touched, so
    // a refusal here leaves the old one in place.
    const photo = world.part(Uploads).photo(request.memberId, mediaId)
    broadcasts.setPreview(stream, connectionId, photo, expectedRevision)
    return {}
  })

  // Fastify prefers a fixed path to a parameter, so `invitations` is not taken for an id by
  // `/live/:id`, whichever is registered first.
  v1.get('/live/invitations', async ({ memberId }) =>
    streams
      .openTo(memberId)
      .filter(({ hostId, visibility }) => visibility === 'INVITE_ONLY' && hostId !== memberId)
      .map(each => streams.view(each)),
  )
  v1.put<ForStream>('/live/:id/audience-invitations', async request => {
    const { userId } = expect(audienceChecks, request.body)
    // `own` runs before the invited member is looked up, so somebody who is not the host gets the
    // same 404 whomever they name.
    streams.invite(own(request), world.members.get(userId).id)
    return {}
  })

  v1.get<ForStream>('/live/:id', async request => {
    const stream = seen(request)
    const { microphoneOn } = stream
    // `chatAfter` is the id of the newest line, or one dated to the creation of the stream if
    // nothing has been said. Asking the chat for what follows it gives only lines written later.
    // An open invitation to the stage comes before any other standing there.
    return {
      ...streams.view(stream),
      chatAfter: chat.of(stream)[0]?.id ?? datedId(stream.createdAt),
      mute: chat.muteOf(stream, request.memberId),
      canModerateChat: world.part(Order).isKeptBy(request.memberId, stream),
      ...{ microphoneOn, mutedGuestIds: stages.mutedGuests(stream) },
      guestStanding: invitations.of(stream).includes(request.memberId)
        ? 'INVITED'
        : stages.standingOf(stream, request),
      mayAskToJoin: stages.mayAsk(stream, request.memberId),
    }
  })
  v1.post<ForStream & { Querystring: { connectionId?: string; back?: string } }>(
    '/live/:id/join',
    async request => {
      const stream = seen(request)
      const { connectionId, back } = request.query
      // The host does not become a viewer of their own stream but gets a connection for it back.
      // For others, only the exact text `true` counts as coming back; any other value joins anew.
      const joined =
        stream.hostId === request.memberId
          ? {
              playback: { kind: 'webrtc', connection: broadcasts.rejoin(request, stream, connectionId) },
              onAir: false,
            }
          : audience.join(request, stream, { back: back === 'true' })
      return { stream: streams.view(stream), ...joined }
    },
  )
  v1.put<{ Params: { id: string; visitId: string } }>('/live/:id/visits/:visitId', async request => {
    const stream = seen(request)
    const visitId = expect(uuid, request.params.visitId)
    // `playedMs` is the total of the visit so far, so sending 3 twice still means 3 and a phone
    // may repeat a report.
    visits.report(stream, request.memberId, visitId, expect(visitChecks, request.body).playedMs)
    return {}
  })
  v1.get<ForStream & { Querystring: { after?: string } }>('/live/:id/chat', async request => {
    const stream = seen(request)
    const { after = '' } = request.query
    // Ids are compared as text. This follows the order of writing because `put` dates each line
    // later than the one before, even within one millisecond.
    const lines = chat.of(stream).filter(each => each.id > after)
    // Lines are kept newest first, so the cut keeps the newest 200.
    return { items: lines.slice(0, pageSize).map(each => chat.view(stream, each)), nextCursor: null }
  })
  v1.post<ForStream>('/live/:id/chat', async request => {
    const { chatMax: max } = config.rules.live
    const { text: said } = expect(object({ text: text({ min: 1, max, pattern: /\S/ }) }), request.body)
    // The text has been checked by now, so a malformed line is refused before the stream is looked
    // up. Mutes, haste and repeats are left to `say`.
    return chat.say(seen(request), request.memberId, said)
  })
}

const watchChecks = object({ streamId: uuid, playbackReports: flag, hls: optional(flag) })
const unwatchChecks = object({ streamId: uuid })

export function hearAudiences(world: World) {
  const streams = world.part(Streams)
  world.realtime.on('live:watch', (line, payload) => {
    const stream = streams.seenBy(line.memberId, expect(watchChecks, payload).streamId)
    // An ended stream can still be seen, for its summary, but has no audience to enter any more.
    if (stream.endedAt) return { ok: false }
    // The line enters before the viewers are counted, so the first to watch is told 1 and not 0. A
    // second line of the same member leaves the count at 1.
    streams.audienceOf(stream).enter(line)
    return { viewers: streams.viewersOf(stream) }
  })
  world.realtime.on('live:unwatch', (line, payload) => {
    const stream = streams.seenBy(line.memberId, expect(unwatchChecks, payload).streamId)
    // What leaves is the line, not the member, whose other devices have lines of their own.
    streams.audienceOf(stream).leave(line)
  })
}

/**
 * Each setting may be left out and then stays as it is. The times run from 0 to one hour.
 */
const controlChecks = object({
  hostAwayMs: optional(integer(0, 3_600_000)),
  preparationMs: optional(integer(0, 3_600_000)),
  playback: optional(oneOf('webrtc', 'hls')),
  hlsStopped: optional(flag),
  /** How many guests have room beside each host. */
  seats: optional(integer(2, 4)),
  announcedAfterMs: optional(integer(0, 3_600_000)),
})

export function liveControls(control: FastifyInstance, world: World) {
  control.put('/live', async ({ body }) => {
    // All fields are checked before the first is set, so one bad value leaves every setting
    // unchanged.
    const { hostAwayMs, preparationMs, playback, hlsStopped, seats, announcedAfterMs } = expect(
      controlChecks,
      body,
    )
    const broadcasts = world.part(Broadcasts)
    // The comparison is with `undefined` because 0 and `false` are real settings: a preparation
    // time of 0 makes each preparation expire at once, and `false` has to reach `setStopped`.
    if (hostAwayMs !== undefined) broadcasts.hostAwayMs = hostAwayMs
    if (preparationMs !== undefined) broadcasts.preparationMs = preparationMs
    if (playback !== undefined) world.part(Audience).playback = playback
    if (seats !== undefined) world.part(Stages).seats = seats
    if (announcedAfterMs !== undefined) world.part(StreamGifts).announcedAfterMs = announcedAfterMs
    if (hlsStopped !== undefined) world.part(Playlists).setStopped(hlsStopped)
    return {}
  })
  control.get<{ Querystring: { streamId: string; memberId: string } }>('/live/watched', async ({ query }) => {
    // The stream is looked up for the member in the query and not for the caller, so this fails
    // for a member who may not see the stream.
    const stream = world.part(Streams).seenBy(query.memberId, query.streamId)
    return { watchedMs: world.part(Visits).watchedMs(stream, query.memberId) }
  })
}
