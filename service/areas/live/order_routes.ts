/*
 * Maps requests about order, viewers and speech in live streams to calls of the parts that do the
 * work. Most routes first pass the request through a guard, hosted, kept or onStage, which finds
 * the stream as the asking member sees it, checks their role and hands the stream on. The body is
 * checked against a schema where one is used, and then Order or Speech acts. Routes that only
 * change something answer with an empty object, also when there was nothing to change.
 */
import type { FastifyInstance } from 'fastify'
import { expect, flag, nullable, object, oneOf, optional, text } from '../../kit/checks'
import { pageAfter } from '../../kit/paging'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Staff } from '../moderation/staff'
import { LiveChat } from './live_chat'
import { Order } from './order'
import { allOf, Restrictions } from './restrictions'
import { Speech } from './speech'
import { Stages } from './stages'
import { type Stream, Streams, timeOf } from './streams'
import { Turnout } from './turnout'

interface ForStream {
  Params: { id: string }
  Querystring: { cursor?: string }
}
interface ForMember {
  Params: { id: string; userId: string }
}
/**
 * The part of a request that the guards read, so that routes with different parameters can share
 * them.
 */
interface Asking {
  readonly memberId: string
  readonly params: { readonly id: string }
}

/** In minutes; a mute may also last until the end of the stream. */
export const muteLengths = [1, 10, 60] as const
export const longestWarning = 200

/**
 * One of the lengths above or null; 5, for example, is refused.
 */
const muteChecks = object({ minutes: nullable(oneOf(...muteLengths)) })
/**
 * The note may be missing, but if present it needs at least one character that is not white space:
 * three blanks are refused.
 */
const warningChecks = object({ note: optional(text({ min: 1, max: longestWarning, pattern: /\S/ })) })
const speechChecks = object({ all: flag })

/** Who is there, who may say and watch what, and whose lines are read out. */
export function orderRoutes(v1: FastifyInstance, world: World) {
  const { members } = world
  const [streams, order, speech] = [world.part(Streams), world.part(Order), world.part(Speech)]
  const [restrictions, stages] = [world.part(Restrictions), world.part(Stages)]

  /** Reads the stream of a request, and refuses members who are not meant. */
  const openTo =
    (isMeant: (memberId: string, stream: Stream) => boolean) =>
    ({ memberId, params }: Asking) => {
      // Visibility comes before the role: whoever may not see the stream gets the refusal of
      // seenBy, such as that for a ban, and not the plain 403.
      const stream = streams.seenBy(memberId, params.id)
      if (!isMeant(memberId, stream)) throw new Refusal(403, 'forbidden')
      return stream
    }
  const hosted = openTo((memberId, { hostId }) => memberId === hostId)
  const kept = openTo((memberId, stream) => order.isKeptBy(memberId, stream))
  // Guests count here but moderators do not, the reverse of kept.
  const onStage = openTo((memberId, { hostId, guestIds }) => [hostId, ...guestIds].includes(memberId))

  v1.get<ForStream>('/live/:id/participants', async ({ memberId, params }) => {
    // No guard: whoever may see the stream may see who is on air.
    const stream = streams.seenBy(memberId, params.id)
    const onAir = [stream.hostId, ...stream.guestIds]
    return {
      ...{ streamId: stream.id, serverTime: timeOf(Date.now()) },
      participants: members.summaries(onAir).map(user => ({
        user,
        role: user.id === stream.hostId ? 'HOST' : 'GUEST',
        joinedAt: timeOf(stages.joinedAt(stream, user.id)),
      })),
    }
  })
  v1.get<ForStream>('/live/:id/viewers', async request => {
    const stream = kept(request)
    const { members: watching } = streams.audienceOf(stream)
    // Sorted by id, descending, because the cursor is an id too: pages need an order that does not
    // depend on who came first. Ids are unique, so the comparison needs no case for equals.
    const viewers = watching.filter(each => each !== stream.hostId).sort((a, b) => (a < b ? 1 : -1))
    const { items, nextCursor } = pageAfter(viewers, request.query.cursor, each => each)
    const said = world.part(LiveChat).of(stream)
    // Worked out for the members of this page only. The result is keyed by id, next to the list of
    // summaries: a viewer with one line in the chat gets messages: 1 under their id.
    const activity = items.map(id => [
      id,
      {
        messages: said.filter(each => each.authorId === id).length,
        reactions: world.part(Turnout).reactionsOf(stream, id),
      },
    ])
    return { items: members.summaries(items), nextCursor, activity: Object.fromEntries(activity) }
  })

  v1.get<ForStream>('/live/:id/moderators', async request =>
    members.summaries(order.moderatorsOf(kept(request))),
  )
  v1.put<ForMember>('/live/:id/moderators/:userId', async request => {
    // The guard runs while the arguments are evaluated, so a refusal comes before anything is
    // changed. The other routes rely on this as well.
    order.appoint(hosted(request), request.params.userId)
    return {}
  })
  v1.delete<ForMember>('/live/:id/moderators/:userId', async request => {
    order.dismiss(hosted(request), request.params.userId)
    return {}
  })

  v1.get<ForStream>('/live/:id/restrictions', async request => order.restrictionsOf(kept(request)))
  v1.post<ForMember>('/live/:id/viewers/:userId/warning', async request => {
    order.warn(kept(request), request.params.userId)
    return {}
  })
  v1.put<ForMember>('/live/:id/viewers/:userId/mute', async request => {
    // Read before the body is checked, so a member without the role gets 403 even if the body is
    // wrong.
    const stream = kept(request)
    order.mute(stream, request.memberId, request.params.userId, expect(muteChecks, request.body).minutes)
    return {}
  })
  v1.delete<ForMember>('/live/:id/viewers/:userId/mute', async request => {
    order.unmute(kept(request), request.memberId, request.params.userId)
    return {}
  })
  v1.put<ForMember>('/live/:id/viewers/:userId/ban', async request => {
    // The asking member is passed on because they decide the reach: all streams for the host, this
    // one for a moderator.
    order.ban(kept(request), request.memberId, request.params.userId)
    return {}
  })
  v1.delete<ForMember>('/live/:id/viewers/:userId/ban', async request => {
    // A moderator passes the guard, yet still gets 403 from letBack if the ban is the host's.
    order.letBack(kept(request), request.memberId, request.params.userId)
    return {}
  })
  v1.delete<{ Params: { id: string; messageId: string } }>('/live/:id/chat/:messageId', async request => {
    order.deleteLine(kept(request), request.memberId, request.params.messageId)
    return {}
  })

  // The asking member is the host here. No stream is looked up, so this also works while they are
  // off air, and a moderator's ban from one stream does not count.
  v1.get<{ Params: { userId: string } }>('/live/bans/:userId', async ({ memberId, params }) => ({
    banned: restrictions.find(allOf(memberId), params.userId, 'BAN') !== undefined,
  }))
  v1.delete<{ Params: { userId: string } }>('/live/bans/:userId', async ({ memberId, params }) => {
    // Host and actor are the same member, so the check in letBack cannot refuse them.
    order.letBack(allOf(memberId), memberId, params.userId)
    return {}
  })
  v1.get<{ Params: { userId: string } }>('/live/hosts/:userId', async ({ memberId, params }) => {
    // This openTo belongs to Streams and lists what the asking member may watch; it is not the
    // guard above. Somebody who is banned therefore gets null, just as if the host were off air.
    // Guests are found as well as hosts.
    const stream = streams
      .openTo(memberId)
      .find(({ hostId, guestIds }) => [hostId, ...guestIds].includes(params.userId))
    return { stream: stream ? streams.view(stream) : null }
  })

  v1.get<ForStream>('/live/:id/speech', async request => speech.of(onStage(request), request.memberId))
  v1.put<ForStream>('/live/:id/speech', async request => {
    speech.setAll(onStage(request), request.memberId, expect(speechChecks, request.body).all)
    return {}
  })
  v1.put<ForMember>('/live/:id/voiced/:userId', async request => {
    // The lookup comes before the guard, so an unknown member is refused first, whoever asks.
    const { id } = members.get(request.params.userId)
    speech.setVoiced(onStage(request), request.memberId, id, true)
    return {}
  })
  v1.delete<ForMember>('/live/:id/voiced/:userId', async request => {
    // Taking a voice away does without that lookup, so this route does not itself refuse an id
    // that is no longer known.
    speech.setVoiced(onStage(request), request.memberId, request.params.userId, false)
    return {}
  })

  // A permission of the staff guards this route instead of a role in the stream, so a host or
  // moderator without it is refused.
  const warnsHosts = world.part(Staff).needs('sanctions.temporary')
  v1.post<ForStream>('/live/:id/host/warning', warnsHosts, async ({ memberId, params, body }) => {
    // A missing note becomes null, the form warnHost expects for a warning without words.
    const { note = null } = expect(warningChecks, body)
    order.warnHost(streams.seenBy(memberId, params.id), memberId, note)
    return {}
  })
}
