/*
 * Holds the last known activity of members and tells changes to the socket lines that watch them.
 * A change from the control path or from the room of active members goes through set, which stores
 * it and then informs the watchers. What a watcher learns is worked out by of for that viewer,
 * both in the answer to a watch and in later events, so the rules on hiding hold on either road.
 */
import type { FastifyInstance } from 'fastify'
import { expect, flag, nullable, object, optional, text, uuid } from '../../kit/checks'
import type { World } from '../../world'
import { Room } from '../realtime/room'

interface Activity {
  online: boolean
  lastSeenAt: string | null
}

const memberChecks = object({ userId: uuid })
const activeChecks = object({ active: flag })

/** Which members are online, told to those who look at them. */
export class Presence {
  readonly #activities = new Map<string, Activity>()
  /** A frozen or closed page has no time to say that its member has left: the end of its line says it. */
  readonly #active = new Room((memberId, online) =>
    this.set(memberId, { online, lastSeenAt: new Date().toISOString() }),
  )
  /**
   * Keyed by the member who is watched, not by the one who watches.
   */
  readonly #watchers = new Map<string, Room>()

  constructor(private readonly world: World) {
    const { realtime, news } = world
    news.on('changed', ({ id, showActivity }, before) => {
      // Turning the switch alters what watchers may see without any new activity, so they are told
      // at once. Other changes to a member are ignored.
      if (showActivity !== before.showActivity) this.#tell(id)
    })
    realtime.on('presence:watch', (line, payload) => {
      const { userId } = expect(memberChecks, payload)
      if (!this.#watchers.has(userId)) this.#watchers.set(userId, new Room())
      this.#watchers.get(userId)!.enter(line)
      // Events come only with changes, so the present state has to travel in the answer.
      return { presence: this.of(userId, line.memberId) }
    })
    realtime.on('presence:unwatch', (line, payload) => {
      this.#watchers.get(expect(memberChecks, payload).userId)?.leave(line)
    })
    realtime.on('presence:active', (line, payload) => {
      if (expect(activeChecks, payload).active) this.#active.enter(line)
      else this.#active.leave(line)
    })
  }

  set(memberId: string, activity: Activity) {
    // Stored first, because #tell reads it back through activityOf.
    this.#activities.set(memberId, activity)
    this.#tell(memberId)
  }

  activityOf(memberId: string): Activity {
    return this.#activities.get(memberId) ?? { online: false, lastSeenAt: null }
  }

  /** Whoever hides their activity sees nobody else's. */
  of(memberId: string, viewerId: string) {
    const { members, relations } = this.world
    const isShown = members.get(memberId).showActivity && members.get(viewerId).showActivity
    // Hiding by either side and a block give the same answer, so the viewer cannot tell which of
    // them it was.
    if (!isShown || relations.isBlocked(memberId, viewerId)) return { hidden: true }
    const { online, lastSeenAt } = this.activityOf(memberId)
    return online ? { online } : { lastSeenAt }
  }

  #tell(memberId: string) {
    // Worked out for each line, since two watchers of one member may be allowed to see different
    // things.
    for (const line of this.#watchers.get(memberId)?.lines ?? [])
      line.emit('presence:changed', { userId: memberId, ...this.of(memberId, line.memberId) })
  }
}

const presenceChecks = object({
  memberId: uuid,
  online: optional(flag),
  lastSeenAt: optional(nullable(text({ pattern: /^\d{4}-\d\d-\d\dT/ }))),
})

export function presenceControls(control: FastifyInstance, world: World) {
  const presence = world.part(Presence)
  control.post('/presence', async request => {
    // What the body leaves out is reset, not kept: a memberId alone makes the member offline with
    // no last time.
    const { memberId, online = false, lastSeenAt = null } = expect(presenceChecks, request.body)
    presence.set(world.members.get(memberId).id, { online, lastSeenAt })
    return {}
  })
}
