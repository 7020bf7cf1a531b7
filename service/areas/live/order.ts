/*
 * Keeps the moderators of each stream in memory and applies what they and the host decide:
 * warnings, mutes, bans and deleted chat lines. Mutes and bans are stored in Restrictions. A
 * decision is checked and stored first; then the member hears of it by a realtime event, an inbox
 * notice or both, and most decisions are added to the audit log. The methods that act for a host
 * or moderator do not check the caller's role, so callers must do that before. The exception is
 * letBack, which protects a host's ban from moderators.
 */
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { AuditLog, aboutMember, type NewEntry } from '../moderation/audit_log'
import { Inbox } from '../notifications/inbox'
import { Audience } from './audience'
import { LiveChat } from './live_chat'
import { type Place, Restrictions } from './restrictions'
import { type Stream, Streams, timeOf } from './streams'

const mostModerators = 10

/** Hosts, and those whom they trust with it, decide who may write in a chat and who may watch. */
export class Order {
  /** By stream. */
  readonly #moderators = new Map<string, Set<string>>()
  readonly #restrictions: Restrictions
  readonly #streams: Streams

  constructor(private readonly world: World) {
    this.#restrictions = world.part(Restrictions)
    this.#streams = world.part(Streams)
    // A member who leaves loses the role in every stream, while one who is turned out loses it in
    // that stream only. Without this, an old entry would give the role back to a member who is let
    // in again.
    world.news.on('leaving', ({ id }) => {
      for (const each of this.#moderators.values()) each.delete(id)
    })
    this.#streams.news.on('turnedOut', ({ id }, memberId) => void this.#moderators.get(id)?.delete(memberId))
  }

  moderatorsOf({ id }: Stream): readonly string[] {
    // A copy, so callers cannot change the set; a stream without moderators gives an empty list.
    return [...(this.#moderators.get(id) ?? [])]
  }

  isKeptBy(memberId: string, stream: Stream) {
    return stream.hostId === memberId || this.moderatorsOf(stream).includes(memberId)
  }

  /** Makes a member a moderator, which lifts whatever was imposed on them here. */
  appoint(stream: Stream, memberId: string) {
    // Appointing the host or a present moderator does nothing, so no second notice is sent.
    if (this.isKeptBy(memberId, stream)) return
    // Called for its refusal only. This lookup, the next one and the limit all come before the
    // first change, so a refused appointment leaves mutes and bans as they were.
    this.world.members.get(memberId)
    this.#streams.knownTo(memberId, stream.id)
    const moderators = this.moderatorsOf(stream)
    // With nine moderators a tenth is accepted; with ten the next one is refused.
    if (moderators.length >= mostModerators) throw new Refusal(409, 'too_many_moderators')
    // The host is named as the actor, which lets letBack lift a ban from all their streams, too.
    this.unmute(stream, stream.hostId, memberId)
    this.letBack(stream, stream.hostId, memberId)
    this.#moderators.set(stream.id, new Set([...moderators, memberId]))
    this.#tell(stream, memberId, 'live:moderator', { moderator: true })
    this.#note(stream, memberId, 'LIVE_MODERATOR_GRANTED')
  }

  dismiss(stream: Stream, memberId: string) {
    // False or undefined means that the member was no moderator here, so there is nothing to tell.
    if (!this.#moderators.get(stream.id)?.delete(memberId)) return
    this.#tell(stream, memberId, 'live:moderator', { moderator: false })
    this.#note(stream, memberId, 'LIVE_MODERATOR_REVOKED')
  }

  restrictionsOf(stream: Stream) {
    const { members } = this.world
    // A ban has a scope and no end, a mute an end and no scope. Any ban not placed on this very
    // stream is the host's.
    return this.#restrictions.in(stream).map(({ kind, memberId, placeId, until }) => ({
      user: members.summary(members.get(memberId)),
      kind,
      ...(kind === 'BAN' ? { scope: placeId === stream.id ? 'stream' : 'host' } : { until: timeOf(until) }),
    }))
  }

  warn(stream: Stream, memberId: string) {
    this.#checkRestrictable(stream, memberId)
    this.#tell(stream, memberId, 'live:warned', { note: null })
    this.#note(stream, memberId, 'LIVE_WARNING')
  }

  /** `minutes`: null for the rest of the stream. */
  mute(stream: Stream, actorId: string, memberId: string, minutes: number | null) {
    this.#checkRestrictable(stream, memberId)
    // Ten minutes become 600,000 milliseconds from now; null stays null.
    const end = minutes === null ? null : Date.now() + minutes * 60_000
    // Stored before anything is told, because #tellMute reads back what is in force. The notice
    // below carries the end of this mute itself, which may differ.
    this.#restrictions.put({ kind: 'MUTE', memberId, placeId: stream.id, until: end })
    this.#tellMute(stream, memberId)
    this.#note(stream, memberId, 'LIVE_MUTE', { until: timeOf(end) })
    this.#log('live.mute', actorId, aboutMember(memberId), { minutes })
  }

  unmute(stream: Stream, actorId: string, memberId: string) {
    const lifted = this.#restrictions.find(stream, memberId, 'MUTE')
    if (!lifted) return
    this.#restrictions.lift(lifted)
    this.#tellMute(stream, memberId)
    this.#note(stream, memberId, 'LIVE_UNMUTE')
    this.#log('live.unmute', actorId, aboutMember(memberId))
  }

  /** A host bans somebody from all their streams, a moderator only from this one. */
  ban(stream: Stream, actorId: string, memberId: string) {
    this.#checkRestrictable(stream, memberId)
    const before = this.#restrictions.find(stream, memberId, 'BAN')
    const placeId = actorId === stream.hostId ? stream.hostId : stream.id
    // Nothing to do if the same ban exists, or if a moderator bans somebody whom the host has
    // already shut out: the wider ban must not shrink.
    if (before && (before.placeId === placeId || placeId === stream.id)) return
    // Only a host gets here with an earlier ban, one on this stream, which gives way to the ban
    // from all streams.
    if (before) this.#restrictions.lift(before)
    this.#restrictions.put({ kind: 'BAN', memberId, placeId, until: null })
    this.#tell(stream, memberId, 'live:banned')
    this.#note(stream, memberId, 'LIVE_BAN')
    this.#log('live.ban', actorId, aboutMember(memberId))
    // Comes last, so whatever this sets off already finds the ban in place.
    this.world.part(Audience).turnOut(stream, memberId)
  }

  letBack(place: Place, actorId: string, memberId: string) {
    const ban = this.#restrictions.find(place, memberId, 'BAN')
    if (!ban) return
    const { id, hostId } = place
    // A moderator may undo a ban from the stream, but not one the host has imposed.
    if (ban.placeId === hostId && actorId !== hostId) throw new Refusal(403, 'forbidden')
    this.#restrictions.lift(ban)
    // A place whose id is the host's own stands for all their streams, so the notice names no
    // stream.
    this.#note({ id: id === hostId ? null : id }, memberId, 'LIVE_UNBAN')
    this.#log('live.unban', actorId, aboutMember(memberId))
    // Being let back takes effect at once: if the host is on air, that stream is opened to the
    // member.
    const running = this.#streams.runningOf(hostId)
    if (running) this.#streams.open(running, memberId)
  }

  deleteLine(stream: Stream, actorId: string, id: string) {
    const chat = this.world.part(LiveChat)
    const line = chat.of(stream).find(each => each.id === id)
    // An unknown or already deleted line is passed over without an error, so deleting may be
    // repeated.
    if (!line) return
    chat.remove(stream, line)
    const about = { target: { type: 'live_chat_message', id }, subjectId: line.authorId }
    this.#log('live_chat.delete', actorId, about)
  }

  /** Only the staff may do this, as well as `stop`. */
  warnHost(stream: Stream, actorId: string, note: string | null) {
    // Skips #checkRestrictable, which would refuse any host.
    this.#tell(stream, stream.hostId, 'live:warned', { note })
    this.#note(stream, stream.hostId, 'LIVE_WARNING', { note })
    this.#log('live.host.warn', actorId, aboutStream(stream), note === null ? {} : { note })
  }

  stop(stream: Stream, actorId: string) {
    // Ending twice would otherwise send the host a second notice.
    if (stream.endedAt) return
    this.#streams.end(stream)
    this.#note(stream, stream.hostId, 'LIVE_STOPPED')
    this.#log('stream.stop', actorId, aboutStream(stream))
  }

  #checkRestrictable(stream: Stream, memberId: string) {
    // Refuses unknown members; the result is not needed.
    this.world.members.get(memberId)
    if (this.isKeptBy(memberId, stream)) throw new Refusal(409, 'live_moderates')
  }

  /** Tells what holds now, since the staff may have muted the member, too, and for longer. */
  #tellMute(stream: Stream, memberId: string) {
    const mute = this.world.part(LiveChat).muteOf(stream, memberId)
    this.#tell(stream, memberId, mute ? 'live:muted' : 'live:unmuted', mute ?? {})
  }

  #tell({ id: streamId }: Stream, memberId: string, event: string, payload: object = {}) {
    this.world.realtime.emit(memberId, event, { streamId, ...payload })
  }

  /** Leaves an entry in the member's inbox, to be read later. */
  #note({ id: streamId }: { id: string | null }, memberId: string, kind: string, more: object = {}) {
    // The defaults come first, so a mute can fill in its end and a staff warning its note.
    this.world.part(Inbox).notify(memberId, { kind, streamId, note: null, until: null, ...more })
  }

  #log(action: string, actorId: string, about: Pick<NewEntry, 'target' | 'subjectId'>, meta: object = {}) {
    this.world.part(AuditLog).add({ action, actorId, ...about, meta })
  }
}

const aboutStream = ({ id, hostId }: Stream) => ({ target: { type: 'live_stream', id }, subjectId: hostId })
