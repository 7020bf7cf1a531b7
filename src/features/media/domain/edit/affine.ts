import type { Held } from '@/platform/touch/hands'

export interface Point {
  readonly x: number
  readonly y: number
}

/** Moves, turns, mirrors and scales: in the order that `setTransform` of a canvas takes. */
export type Affine = readonly [a: number, b: number, c: number, d: number, e: number, f: number]

export const apply = ([a, b, c, d, e, f]: Affine, { x, y }: Point): Point => ({
  x: a * x + c * y + e,
  y: b * x + d * y + f,
})

const then = (first: Affine, next: Affine): Affine => {
  const [a, b, c, d] = next
  const move = apply(next, { x: first[4], y: first[5] })
  return [
    a * first[0] + c * first[1],
    b * first[0] + d * first[1],
    a * first[2] + c * first[3],
    b * first[2] + d * first[3],
    move.x,
    move.y,
  ]
}

/** Several steps, one after the other, as one. */
export const inTurn = (...steps: readonly [Affine, ...Affine[]]): Affine => steps.reduce(then)

export function inverse([a, b, c, d, e, f]: Affine): Affine {
  const area = a * d - b * c
  return [d / area, -b / area, -c / area, a / area, (c * f - d * e) / area, (b * e - a * f) / area]
}

export const move = (x: number, y: number): Affine => [1, 0, 0, 1, x, y]
export const scale = (x: number, y = x): Affine => [x, 0, 0, y, 0, 0]

/** Clockwise, in degrees. */
export function rotate(degrees: number): Affine {
  const angle = (degrees * Math.PI) / 180
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  return [cos, sin, -sin, cos, 0, 0]
}

/** How many times as long everything has become. */
export const growthOf = ([a, b]: Affine) => Math.hypot(a, b)

export const turnOf = ([a, b]: Affine) => (Math.atan2(b, a) * 180) / Math.PI

/** What one finger or two do to what they hold. */
export function heldBy([a, b]: Held, [c, d]: Held): Affine {
  if (!b || !d) return move(c.x - a.x, c.y - a.y)
  const before = { x: b.x - a.x, y: b.y - a.y }
  const now = { x: d.x - c.x, y: d.y - c.y }
  const turn = Math.atan2(now.y, now.x) - Math.atan2(before.y, before.x)
  return inTurn(
    move(-(a.x + b.x) / 2, -(a.y + b.y) / 2),
    rotate((turn * 180) / Math.PI),
    scale(Math.hypot(now.x, now.y) / Math.max(1, Math.hypot(before.x, before.y))),
    move((c.x + d.x) / 2, (c.y + d.y) / 2),
  )
}
