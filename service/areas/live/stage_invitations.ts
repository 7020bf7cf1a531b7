/*
 * Keeps the open invitations to the stage and tells both sides how each one ends. An invitation
 * opens in invite, with a timer and a push, and every end goes through #close, which removes it,
 * stops the timer and takes the push back. Acceptance is noticed through the cameOnStage news of
 * Streams. Refusal, withdrawal, expiry, being turned out, the end of the stream and a member's
 * leaving all go through cancel.
 */
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import type { Holder } from '../accounts/logins'
import { Pushes } from '../pushes/pushes'
import { Restrictions } from './restrictions'
import { Stages } from './stages'
import { type Stream, Streams } from './streams'

interface Invitation {
  readonly invitedAt: number
  readonly end: NodeJS.Timeout
}

/** In milliseconds: how long an invitation stands, and how soon somebody who has refused can be asked again. */
const lifetime = 5 * 60_000
const pause = 60_000

/** The members whom hosts have invited to come on stage. */
export class StageInvitations {
  /**
   * The key is the Stream object itself and not its id, so callers must pass the same object each
   * time.
   */
  readonly #open = new Map<Stream, Map<string, Invitation>>()
  /** By stream and member: when they said no. */
  readonly #refusals = new Map<string, number>()
  readonly #streams: Streams
  readonly #stages: Stages

  constructor(private readonly world: World) {
    this.#streams = world.part(Streams)
    this.#stages = world.part(Stages)
    // The host hears of an acceptance only if an invitation was open. A member who came on stage
    // by asking has none, and nothing is sent.
    this.#streams.news.on('cameOnStage', (stream, memberId) => {
      if (this.#close(stream, memberId)) this.#tellHost(stream, memberId, true)
    })
    this.#streams.news.on('turnedOut', (stream, memberId) => this.cancel(stream, memberId))
    this.#streams.news.on('ended', stream => {
      // The ids come as a copy, so cancel can delete from the map while this loop runs.
      for (const memberId of this.of(stream)) this.cancel(stream, memberId)
      this.#open.delete(stream)
    })
    world.news.on('leaving', ({ id }) => {
      for (const stream of this.#open.keys()) this.cancel(stream, id)
    })
  }

  of(stream: Stream) {
    return [...(this.#open.get(stream)?.keys() ?? [])]
  }

  /** Members who follow the host and are followed back can be invited from anywhere, others while they watch. */
  mayInvite(stream: Stream, memberId: string) {
    // Being the host, a block or a ban rules somebody out, even if they are watching or the two
    // follow each other.
    const { relations } = this.world
    if (memberId === stream.hostId || relations.isBlocked(memberId, stream.hostId)) return false
    if (this.#isBanned(stream, memberId)) return false
    const { follow, followsYou } = relations.between(stream.hostId, memberId)
    const isThere = this.#streams.audienceOf(stream).members.includes(memberId)
    return isThere || (follow === 'following' && followsYou)
  }

  #isBanned(stream: Stream, memberId: string) {
    return this.world.part(Restrictions).find(stream, memberId, 'BAN') !== undefined
  }

  invite(stream: Stream, memberId: string) {
    // A second invitation changes nothing: no new push, and the five minutes do not start again.
    if (this.of(stream).includes(memberId) || stream.guestIds.includes(memberId)) return
    this.#stages.requireSeat(stream)
    // mayInvite would refuse a banned member too, but asking first gives the host the more exact
    // code.
    if (this.#isBanned(stream, memberId)) throw new Refusal(409, 'guest_banned')
    if (!this.mayInvite(stream, memberId)) throw new Refusal(409, 'invite_not_mutual')
    const refusedAt = this.#refusals.get(`${stream.id} ${memberId}`)
    // After a refusal at 12:00:00 an invitation at 12:00:59 still fails, and one at 12:01:00 goes
    // through.
    if (refusedAt && Date.now() - refusedAt < pause) throw new Refusal(409, 'invite_paused')
    this.#streams.invite(stream, memberId)
    // The member has asked for a place, too: only one of the two is to be answered.
    this.#stages.withdraw(stream, memberId)
    // Only the timer passes true here, which is how the host can tell an expired invitation from a
    // refused one.
    const end = setTimeout(() => this.cancel(stream, memberId, true), lifetime).unref()
    const invitedAt = Date.now()
    const open = this.#open.get(stream) ?? new Map<string, Invitation>()
    this.#open.set(stream, open.set(memberId, { invitedAt, end }))
    this.#tellInvited(stream, memberId, invitedAt)
  }

  /** The host has taken the invitation back, or nobody has answered it in time. */
  cancel(stream: Stream, memberId: string, expired?: true) {
    // Without an open invitation nobody is told anything, so this can be called for members who
    // were never invited.
    if (!this.#close(stream, memberId)) return
    this.world.realtime.emit(memberId, 'live:guest:invite-dropped', { streamId: stream.id })
    this.#tellHost(stream, memberId, false, expired)
  }

  answer(stream: Stream, invited: Holder, isAccepted: boolean) {
    const { memberId } = invited
    if (!this.of(stream).includes(memberId)) throw new Refusal(403, 'forbidden')
    // The invitation is not closed here but when cameOnStage is reported, which also tells the
    // host.
    if (isAccepted) return this.#stages.seat(stream, invited)
    // Only a refusal by the member starts the pause. One that the host took back or that ran out
    // can be followed by another at once.
    this.#refusals.set(`${stream.id} ${memberId}`, Date.now())
    this.cancel(stream, memberId)
  }

  /**
   * Returns whether there was an invitation to close. It is removed first, so whichever end comes
   * second finds nothing and the host is not told twice.
   */
  #close(stream: Stream, memberId: string) {
    const open = this.#open.get(stream)
    const invitation = open?.get(memberId)
    if (!invitation) return false
    open!.delete(memberId)
    clearTimeout(invitation.end)
    const { id: streamId } = stream
    const over = { kind: 'live_invite_over', recipientId: memberId, streamId }
    // Takes back the live_invite push of this stream only, and sends the same invitedAt along, so
    // that the two can be matched.
    this.world
      .part(Pushes)
      .takeBack(
        memberId,
        { ...over, invitedAt: `${invitation.invitedAt}` },
        sent => sent.kind === 'live_invite' && sent.streamId === streamId,
      )
    return true
  }

  #tellHost({ id: streamId, hostId }: Stream, userId: string, accepted: boolean, expired?: true) {
    const news = { streamId, userId, accepted, expired: expired ?? null }
    this.world.realtime.emit(hostId, 'live:guest:answered', news)
  }

  #tellInvited({ id: streamId, hostId, title }: Stream, recipientId: string, invitedAt: number) {
    const { members, realtime } = this.world
    const host = members.summary(members.get(hostId))
    // Goes to a member who has the app open, wherever they are in it. An empty title becomes null
    // here, while the push below carries it as it is.
    realtime.emit(recipientId, 'live:guest:invited', {
      ...{ streamId, host, title: title || null, expiresInMs: lifetime },
    })
    this.world.part(Pushes).push(recipientId, {
      ...{ kind: 'live_invite', recipientId, streamId, title, hostId, hostName: host.displayName },
      ...(host.avatarUrl && { hostAvatarUrl: host.avatarUrl }),
      ...{ invitedAt: `${invitedAt}`, expiresInMs: `${lifetime}` },
      alertId: crypto.randomUUID(),
      alertExpiresAt: new Date(invitedAt + lifetime).toISOString(),
    })
  }
}
