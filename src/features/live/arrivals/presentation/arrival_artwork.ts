/*
 * Paints one moment of the artwork behind an arriving member, on a canvas that the caller has
 * already scaled. paintArrival lays down a rounded background, draws the figure of the chosen
 * effect and the sparkles clipped to it, and strokes the edge last. It keeps no state between
 * calls: the whole picture follows from the effect and the sheet, so the caller animates by
 * calling it again with a higher progress.
 */
import type { LiveArrivalEffect } from '@/features/people/domain/live_arrival_effect'

type Pen = CanvasRenderingContext2D

/** What is painted on, as wide and high as it is seen. */
interface Sheet {
  readonly width: number
  readonly height: number
  /** From 0 to 1. */
  readonly progress: number
  /**
   * Six hex digits after "#", because seeThrough appends two more for the opacity.
   */
  readonly glow: string
}

const bases: Record<LiveArrivalEffect, string> = {
  goldRibbon: '#382411',
  velvet: '#481628',
  moonRing: '#2d2b49',
  aurora: '#103835',
}

const figures: Record<LiveArrivalEffect, (pen: Pen, sheet: Sheet) => void> = {
  goldRibbon(pen, sheet) {
    ribbon(pen, sheet, { from: 0.84, to: 0.39, opacity: 0.72, width: 1.3 })
    ribbon(pen, sheet, { from: 1, to: 0.59, opacity: 0.34, width: 1.3 })
  },
  aurora(pen, sheet) {
    // A height above 1 lies below the bottom edge: this ribbon rises into the picture from
    // outside, and the clip hides the rest.
    ribbon(pen, sheet, { from: 1.12, to: 0.25, opacity: 0.67, width: 9 })
    ribbon(pen, sheet, { from: 1.23, to: 0.48, opacity: 0.46, width: 5 })
  },
  velvet(pen, { width, height, progress, glow }) {
    for (let i = 0; i < 4; i++) {
      // The four lines stand 0.13 of the width apart and drift right together, by 0.15 of it in
      // all. The first is the broad, bright one.
      const x = width * (0.5 + 0.13 * i + 0.15 * progress)
      pen.beginPath()
      pen.moveTo(x + 0.45 * height, 0)
      pen.quadraticCurveTo(x, 0.42 * height, x + 0.1 * height, height)
      stroke(pen, seeThrough(glow, i === 0 ? 0.38 : 0.17), i === 0 ? 6 : 2.2)
    }
  },
  moonRing(pen, { height, progress, glow }) {
    // In radians: the arcs turn clockwise from -2.4 to -0.6 while their length stays 2.9. Their
    // radii grow by 8 meanwhile, the innermost from 15 to 23.
    const start = 1.8 * progress - 2.4
    for (let i = 0; i < 3; i++) {
      pen.beginPath()
      pen.arc(28, height / 2, 15 + 6 * i + 8 * progress, start, start + 2.9)
      stroke(pen, seeThrough(glow, 0.62 - 0.18 * i), i === 0 ? 1.9 : 1.1)
    }
  },
}

const sparkles = [
  { right: 17, top: 0.23, size: 3.2 },
  { right: 29, top: 0.72, size: 2 },
  { right: 8, top: 0.54, size: 1.4 },
]

/** What lies behind a member of Tavo+ who comes to a stream, at one moment. */
export function paintArrival(pen: Pen, effect: LiveArrivalEffect, sheet: Sheet) {
  const { width, height, glow } = sheet
  // The same canvas is used for each frame, and the see-through parts would otherwise pile up.
  pen.clearRect(0, 0, width, height)
  const shape = new Path2D()
  // The inset of 0.7 leaves room for the outer half of the edge, which is 1.25 wide.
  shape.roundRect(0.7, 0.7, width - 1.4, height - 1.4, 19)
  const fill = pen.createLinearGradient(0, 0, width, height)
  fill.addColorStop(0, bases[effect])
  fill.addColorStop(0.57, '#0e0e12')
  fill.addColorStop(1, seeThrough(bases[effect], 0.97))
  pen.fillStyle = fill
  pen.fill(shape)

  // The clip must be undone before the edge is drawn, or it would cut off the outer half of that
  // line.
  pen.save()
  pen.clip(shape)
  figures[effect](pen, sheet)
  for (const each of sparkles) sparkle(pen, sheet, each)
  pen.restore()

  const edge = pen.createLinearGradient(0, 0, width, 0)
  edge.addColorStop(0, glow)
  edge.addColorStop(0.5, seeThrough(glow, 0.28))
  edge.addColorStop(1, seeThrough(glow, 0.94))
  pen.strokeStyle = edge
  pen.lineWidth = 1.25
  pen.stroke(shape)
}

interface Ribbon {
  /** The heights of the ribbon at the left and the right edge. */
  readonly from: number
  readonly to: number
  readonly opacity: number
  readonly width: number
}

function ribbon(pen: Pen, { width, height, progress, glow }: Sheet, line: Ribbon) {
  const { from, to, opacity } = line
  // Zero at progress 0 and 1 and 0.19 halfway, so a ribbon swells and comes to rest in the shape
  // it began with.
  const wave = 0.19 * Math.sin(Math.PI * progress)
  const shade = pen.createLinearGradient(0, 0, width, 0)
  shade.addColorStop(0, seeThrough(glow, 0))
  shade.addColorStop(0.45, seeThrough(glow, 0.14 * opacity))
  shade.addColorStop(1, seeThrough(glow, opacity))
  pen.beginPath()
  pen.moveTo(0, from * height)
  const [first, second] = [(from - wave) * height, (to + 0.5 - wave) * height]
  // Ends 12 beyond the right edge, so the end of the line is never seen.
  pen.bezierCurveTo(0.36 * width, first, 0.64 * width, second, width + 12, to * height)
  stroke(pen, shade, line.width)
}

/** A star of four points. */
function sparkle(pen: Pen, { width, height, progress, glow }: Sheet, star: (typeof sparkles)[number]) {
  // Grows quickly at first and then slower: 0.68 of the size at the start, 0.92 halfway, 1 at the
  // end.
  const radius = star.size * (0.68 + 0.32 * (1 - (1 - progress) ** 2))
  pen.beginPath()
  for (let corner = 0; corner < 8; corner++) {
    // Even corners are the points and odd ones the notches between them. Corner 0 points straight
    // up.
    const reach = radius * (corner % 2 ? 0.36 : 1)
    const angle = (corner * Math.PI) / 4
    pen.lineTo(width - star.right + reach * Math.sin(angle), star.top * height - reach * Math.cos(angle))
  }
  pen.fillStyle = seeThrough(glow, 0.85)
  pen.fill()
}

function stroke(pen: Pen, style: string | CanvasGradient, width: number) {
  pen.strokeStyle = style
  pen.lineWidth = width
  pen.stroke()
}

/** `colour`: as in "#e9c891". */
const seeThrough = (colour: string, opacity: number) =>
  colour +
  Math.round(opacity * 255)
    .toString(16)
    .padStart(2, '0')
