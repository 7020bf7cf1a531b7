/*
 * Remembers for each member which kinds of news are switched on and until when all of it is
 * paused. Changes are stored in two maps, and every question is answered through `of`, which puts
 * the defaults in for members who have never changed anything.
 */
import { expect, flag, integer, object, optional } from '../../kit/checks'
import type { World } from '../../world'

const allOn = {
  likes: true,
  comments: true,
  tags: true,
  people: true,
  messages: true,
  calls: true,
  live: true,
}
const maybe = optional(flag)
export const switchChecks = {
  likes: maybe,
  comments: maybe,
  tags: maybe,
  people: maybe,
  messages: maybe,
  calls: maybe,
  live: maybe,
}

/** What may notify a member, and until when nothing does. */
export class NotificationSettings {
  readonly #switches = new Map<string, typeof allOn>()
  readonly #pauses = new Map<string, number>()

  constructor(private readonly world: World) {}

  of(memberId: string) {
    // A pause that has run out stays in the map but reads as null, just like none at all.
    const until = this.#pauses.get(memberId) ?? 0
    return {
      ...(this.#switches.get(memberId) ?? allOn),
      pausedUntil: until > Date.now() ? new Date(until).toISOString() : null,
    }
  }

  /** Without a name: news that has no switch of its own, and stops only during a pause. */
  isOn(memberId: string, name?: keyof typeof allOn) {
    const settings = this.of(memberId)
    return settings.pausedUntil === null && (name === undefined || settings[name])
  }

  change(memberId: string, body: unknown) {
    const longest = this.world.config.rules.notifications.maxPauseMinutes
    const checks = object({ ...switchChecks, pauseMinutes: optional(integer(0, longest)) })
    const { pauseMinutes, ...switches } = expect(checks, body)
    this.#switches.set(memberId, { ...(this.#switches.get(memberId) ?? allOn), ...switches })
    // The pause counts from now and replaces an earlier one; 0 ends it, as the end must lie after
    // the present moment to count.
    if (pauseMinutes !== undefined) this.#pauses.set(memberId, Date.now() + pauseMinutes * 60_000)
  }
}
