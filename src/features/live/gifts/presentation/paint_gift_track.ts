/**
 * Draws one frame of the gift track on a canvas. `paintGiftTrack` lays down rim, groove and filled
 * part, picks a look by level, and lets that look paint its moving light inside a clip. The
 * painters keep nothing between frames: all movement follows from `phase`, so the same phase gives
 * the same picture. Since the phase jumps from 1 back to 0, every movement must end where it began
 * or be out of sight at that moment; whole multiples of the phase and fades at the edges see to
 * that.
 */
type Pen = CanvasRenderingContext2D

interface Box {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

interface Look {
  /** From top to bottom. */
  readonly tones: readonly [string, string, string]
  /** Paints what moves on the track. `phase` goes from 0 to 1, over and over. */
  readonly paint: (pen: Pen, box: Box, phase: number) => void
}

/** The phase that is shown to who asked for less movement. */
const still = 0.24
const turn = 2 * Math.PI

/**
 * Adds the opacity as two hex digits, so `hex` must have the form #rrggbb. An opacity of 0.5
 * becomes 80, and 0.02 becomes 05: without the padding the single digit would make an invalid
 * colour. Values outside 0 to 1 are limited.
 */
const colour = (hex: string, opacity: number) =>
  `${hex}${Math.round(255 * Math.min(1, Math.max(0, opacity)))
    .toString(16)
    .padStart(2, '0')}`

/**
 * Only sets the path; the caller fills it or clips to it. The radius is half the shorter side, so
 * a part narrower than it is high is still rounded.
 */
function pill(pen: Pen, { x, y, width, height }: Box) {
  pen.beginPath()
  pen.roundRect(x, y, width, height, Math.min(width, height) / 2)
}

/**
 * The stops run from the top of the box to its bottom. A single stop gives one even colour, which
 * is how the rim is painted.
 */
function fill(pen: Pen, box: Box, ...stops: readonly [at: number, colour: string][]) {
  const ground = pen.createLinearGradient(0, box.y, 0, box.y + box.height)
  for (const [at, tone] of stops) ground.addColorStop(at, tone)
  pen.fillStyle = ground
  pill(pen, box)
  pen.fill()
}

/** A light that passes from left to right. */
function shine(pen: Pen, { x, y, width, height }: Box, phase: number, tone: string, opacity: number) {
  const band = 0.28 * width
  // Starts just outside the left edge and ends just past the right one, so the jump back is not
  // seen. For a width of 100 the band is 28 wide and goes from -28 to 100.
  const left = x + (width + band) * phase - band
  const light = pen.createLinearGradient(left, 0, left + band, 0)
  light.addColorStop(0, colour(tone, 0))
  light.addColorStop(0.5, colour(tone, opacity))
  light.addColorStop(1, colour(tone, 0))
  pen.fillStyle = light
  pen.fillRect(left, y, band, height)
}

/** Strokes a line, and a wider one below it that glows. */
function glow(pen: Pen, draw: () => void, outer: string, inner: string, width: number) {
  pen.lineCap = 'round'
  pen.lineJoin = 'round'
  // The wider line comes first, so that the thin one lies on top. `draw` runs once for each, since
  // `beginPath` drops the path before; it must therefore give the same line both times.
  for (const [tone, more] of [
    [outer, 1.6],
    [inner, 0],
  ] as const) {
    pen.beginPath()
    draw()
    pen.strokeStyle = tone
    pen.lineWidth = width + more
    pen.stroke()
  }
}

interface Wave {
  readonly phase: number
  readonly base: number
  readonly cycles: number
  readonly offset: number
}

/**
 * Adds 61 points to the path that `glow` has begun; the first `lineTo` on an empty path acts as a
 * `moveTo`. Swell and ripple together move at most 0.32 of the height from `base`: 0.62 stays
 * between 0.30 and 0.94.
 */
function wave(pen: Pen, { x, y, width, height }: Box, { phase, base, cycles, offset }: Wave) {
  for (let i = 0; i <= 60; i++) {
    const place = i / 60
    const swell = 0.23 * Math.sin(turn * (place * cycles - phase + offset))
    const ripple = 0.09 * Math.sin(turn * (place * 6.4 + phase))
    pen.lineTo(x + width * place, y + height * (base + swell + ripple))
  }
}

function bolts(pen: Pen, { x, y, width, height }: Box, phase: number) {
  const bottom = y + height
  for (const n of [0, 1, 2]) {
    // Three bolts, a third of the way apart, each crossing twice in a phase. At phase 0.5 the
    // second one is at 0.33.
    const place = (2 * phase + n / 3) % 1
    // Dark at both ends and brightest in the middle, which hides the jump from the right edge to
    // the left.
    const brightness = Math.sin(Math.PI * place)
    const length = 0.19 * width
    // Joint 12 is the head of the bolt, and joint 0 lies one `length` behind it. The phase is
    // multiplied by whole numbers, so the zigzag closes with the loop.
    const at = (j: number): [number, number] => [
      x + width * place - length + (length * j) / 12,
      y +
        height / 2 +
        height *
          (0.24 * Math.sin(turn * (0.81 * j + 6 * phase + 0.3 * n)) +
            0.09 * Math.sin(turn * (0.39 * j - 9 * phase))),
    ]
    const draw = () => {
      for (let j = 0; j <= 12; j++) pen.lineTo(...at(j))
      // The fork leaves the bolt at its ninth joint and runs down to the lower edge. `height` here
      // is the joint's and hides that of the box, so `bottom` is worked out beforehand.
      const [branch, height] = at(8)
      pen.moveTo(branch, height)
      pen.lineTo(branch + 0.13 * length, bottom - 1.5)
      pen.lineTo(branch + 0.26 * length, bottom - 0.55)
    }
    glow(pen, draw, colour('#459dff', 0.55 * brightness), colour('#d5f3ff', brightness), 0.55)
  }
}

/** Spread evenly, and the same for everybody: each a step further by an irrational share. */
const stars = Array.from({ length: 18 }, (_, i) => ({
  x: (i * 0.618034) % 1,
  y: 0.19 + 0.62 * ((i * 0.754878) % 1),
  phase: (i * 0.56984) % 1,
}))

function dust(pen: Pen, { x, y, width, height }: Box, phase: number) {
  for (const [i, star] of stars.entries()) {
    // Every fifth star goes twice as fast. Whole speeds bring each star back to its start when the
    // phase ends.
    const place = (star.x + phase * (i % 5 === 0 ? 2 : 1)) % 1
    const twinkle = Math.sin(turn * (phase * ((i % 3) + 2) + star.phase))
    // The last factor fades a star within a twentieth of either edge, so that none pops in or out:
    // at place 0.02 it is 0.4.
    const opacity = (0.5 * twinkle + 0.5) ** 2 * Math.min(1, 20 * Math.min(place, 1 - place))
    const tone = i % 3 === 0 ? '#ffdba1' : '#efd7ff'
    const [left, top] = [x + width * place, y + height * star.y]
    pen.beginPath()
    pen.arc(left, top, 0.48 * opacity + 0.35, 0, turn)
    pen.fillStyle = colour(tone, opacity)
    pen.fill()
    // Only stars 0, 7 and 14 get the small cross as well.
    if (i % 7 !== 0) continue
    pen.beginPath()
    pen.moveTo(left - 1.6 * opacity, top)
    pen.lineTo(left + 1.6 * opacity, top)
    pen.moveTo(left, top - 1.45 * opacity)
    pen.lineTo(left, top + 1.45 * opacity)
    pen.strokeStyle = colour(tone, 0.85 * opacity)
    pen.lineWidth = 0.42
    pen.stroke()
  }
}

/**
 * For level 0, and for any level that has no look of its own.
 */
const plain: Look = {
  tones: ['#ffe5ae', '#d2aa6e', '#9f7040'],
  paint: (pen, box, phase) => shine(pen, box, phase, '#ffe2aa', 0.74),
}

/** For levels 1 to 4. */
const looks: readonly Look[] = [
  {
    tones: ['#84bafa', '#345da5', '#182851'],
    paint(pen, box, phase) {
      // Passes twice in a phase. The remainder keeps it within 0 to 1: 0.7 becomes 0.4.
      shine(pen, box, (2 * phase) % 1, '#65b9ff', 0.62)
      bolts(pen, box, phase)
    },
  },
  {
    tones: ['#b385e7', '#7046a1', '#422556'],
    paint(pen, box, phase) {
      shine(pen, box, phase, '#a16ef0', 0.73)
      dust(pen, box, phase)
    },
  },
  {
    tones: ['#539884', '#153e45', '#2b2248'],
    paint(pen, box, phase) {
      const low = { phase, base: 0.62, cycles: 2.5, offset: 0.18 }
      glow(pen, () => wave(pen, box, low), '#9445ccb4', '#d795ffdf', 0.72)
      const high = { phase, base: 0.4, cycles: 2.5, offset: 0 }
      glow(pen, () => wave(pen, box, high), '#4fffb2b2', '#a5ffdadc', 0.65)
    },
  },
  {
    tones: ['#ffcd80', '#bb6d37', '#6f2e17'],
    paint(pen, box, phase) {
      shine(pen, box, phase, '#ffd17b', 0.6)
      const low = { phase: 2 * phase, base: 0.62, cycles: 4.4, offset: 0.36 }
      glow(pen, () => wave(pen, box, low), '#ff972c75', '#ffc168d9', 0.66)
      const high = { phase: 2 * phase, base: 0.46, cycles: 3.7, offset: 0 }
      glow(pen, () => wave(pen, box, high), '#ffa541ce', '#ffe8a7', 0.93)
    },
  },
]

interface TrackPicture {
  readonly width: number
  readonly height: number
  readonly level: number
  /** From 0 to 1. */
  readonly filled: number
  /** Undefined when nothing is to move. */
  readonly phase: number | undefined
}

/** A rimmed groove, filled as far as a stream has come, in the light of its level. */
export function paintGiftTrack(pen: Pen, { width, height, level, filled, phase }: TrackPicture) {
  pen.clearRect(0, 0, width, height)
  // Leaves one pixel of the rim showing on each side.
  const groove = { x: 1, y: 1, width: width - 2, height: height - 2 }
  if (groove.width <= 0 || groove.height <= 0) return
  fill(pen, { x: 0, y: 0, width, height }, [0, '#82643e'])
  fill(pen, groove, [0, '#130d11'], [1, '#4d3626'])
  const look = looks[level - 1] ?? plain
  // `filled` is not limited here: more than 1 would run over the rim.
  const content = { ...groove, width: groove.width * filled }
  const [top, middle, bottom] = look.tones
  if (content.width > 0) fill(pen, content, [0, top], [0.46, middle], [1, bottom])
  // A light without movement would be a stain.
  if (look === plain ? phase === undefined : content.width <= 0) return
  // The plain light crosses the whole groove, even an empty one; that of a level stays on the
  // filled part.
  const ground = look === plain ? groove : content
  // The clip has to be undone by `restore`, or it would also cut off the clearing and the rim of
  // the next frame.
  pen.save()
  pill(pen, ground)
  pen.clip()
  // Only the look of a level gets here without a phase, as the plain one has returned above.
  look.paint(pen, ground, phase ?? still)
  pen.restore()
}
