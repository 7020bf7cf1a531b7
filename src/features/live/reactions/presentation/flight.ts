import type { LiveReaction } from '../domain/reaction'
import type { Burst } from './live_reactions'

/** In milliseconds. */
const flightTime = 2_600
const mostFlying = 96
const mostOfOthers = 64

/** In pixels: the side of the square in which a reaction is drawn, and how far it sways. */
export const reactionSize = 30
const swing = 12

const turn = 2 * Math.PI

interface Flying extends Burst {
  /** From 0 to 1. */
  readonly x: number
  readonly sway: number
  readonly phase: number
}

/** Where the middle of a reaction is, in pixels of the area, and how it looks there. */
interface Place {
  readonly reaction: LiveReaction
  readonly x: number
  readonly y: number
  readonly scale: number
  readonly opacity: number
}

/** Reactions in the air. The member's own always find room. */
export class Flight {
  #all: Flying[] = []

  constructor(private readonly isStill: boolean) {}

  /** False also while a reaction is yet to start. */
  get isEmpty() {
    return this.#all.length === 0
  }

  add(burst: Burst) {
    this.#land()
    const others = this.#all.filter(({ isOwn }) => !isOwn)
    const isFull = this.#all.length >= mostFlying
    if (!burst.isOwn && (isFull || others.length >= mostOfOthers)) return
    if (isFull) this.#all.splice(this.#all.indexOf(others[0] ?? this.#all[0]!), 1)
    const { random } = Math
    this.#all.push({ ...burst, x: random(), sway: 0.5 + random(), phase: turn * random() })
  }

  dropOthers() {
    this.#all = this.#all.filter(({ isOwn }) => isOwn)
  }

  /** Where all reactions are now. */
  look(width: number, height: number): Place[] {
    this.#land()
    return this.#all.flatMap(({ reaction, startsAt, x, sway, phase }) => {
      const way = (performance.now() - startsAt) / flightTime
      if (way < 0) return []
      const aside = this.isStill ? 0 : swing * sway * Math.sin(turn * way + phase)
      return {
        reaction,
        x: reactionSize / 2 + (width - reactionSize) * (0.25 + 0.5 * x) + aside,
        y: reactionSize / 2 + (height - reactionSize) * (1 - (this.isStill ? phase / turn : way)),
        scale: this.isStill ? 1 : 0.6 + 0.4 * Math.min(1, way / 0.15),
        opacity: Math.min(1, way / 0.1, (1 - way) / 0.3),
      }
    })
  }

  #land() {
    const now = performance.now()
    this.#all = this.#all.filter(({ startsAt }) => now - startsAt < flightTime)
  }
}
