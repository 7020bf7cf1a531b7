import type { FastifyInstance } from 'fastify'
import type { Socket } from 'socket.io'
import { expect, flag, nullable, object, optional, text, uuid } from '../../kit/checks'
import type { World } from '../../world'

interface Activity {
  online: boolean
  lastSeenAt: string | null
}

const memberChecks = object({ userId: uuid })
const activeChecks = object({ active: flag })

/** Who is there now, told to those who look at them. */
export class Presence {
  readonly #activities = new Map<string, Activity>()
  readonly #active = new Set<Socket>()
  readonly #watchers = new Map<string, Set<Socket>>()

  constructor(private readonly world: World) {
    const { realtime, news } = world
    news.on('changed', ({ id, showActivity }, before) => {
      if (showActivity !== before.showActivity) this.#tell(id)
    })
    realtime.on('presence:watch', (viewerId, payload, socket) => {
      const { userId } = expect(memberChecks, payload)
      if (!this.#watchers.has(userId)) this.#watchers.set(userId, new Set())
      this.#watchers.get(userId)!.add(socket)
      return { presence: this.of(userId, viewerId) }
    })
    realtime.on('presence:unwatch', (_, payload, socket) => {
      this.#watchers.get(expect(memberChecks, payload).userId)?.delete(socket)
    })
    realtime.on('presence:active', (memberId, payload, socket) => {
      if (expect(activeChecks, payload).active) this.#active.add(socket)
      else this.#active.delete(socket)
      this.#settle(memberId)
    })
    // A page that was frozen or closed has no time to say that its member left.
    realtime.on('disconnect', (memberId, _, socket) => {
      for (const watchers of this.#watchers.values()) watchers.delete(socket)
      if (this.#active.delete(socket)) this.#settle(memberId)
    })
  }

  #settle(memberId: string) {
    const online = [...this.#active].some(each => each.data.memberId === memberId)
    if (online === this.#activities.get(memberId)?.online) return
    this.set(memberId, { online, lastSeenAt: new Date().toISOString() })
  }

  set(memberId: string, activity: Activity) {
    this.#activities.set(memberId, activity)
    this.#tell(memberId)
  }

  /** Who hides their activity sees nobody else's. */
  of(memberId: string, viewerId: string) {
    const { members, relations } = this.world
    const isShown = members.get(memberId).showActivity && members.get(viewerId).showActivity
    if (!isShown || relations.isBlocked(memberId, viewerId)) return { hidden: true }
    const { online, lastSeenAt } = this.#activities.get(memberId) ?? { online: false, lastSeenAt: null }
    return online ? { online } : { lastSeenAt }
  }

  #tell(memberId: string) {
    for (const socket of this.#watchers.get(memberId) ?? [])
      socket.emit('presence:changed', { userId: memberId, ...this.of(memberId, socket.data.memberId) })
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
    const { memberId, online = false, lastSeenAt = null } = expect(presenceChecks, request.body)
    presence.set(world.members.get(memberId).id, { online, lastSeenAt })
    return {}
  })
}
