/** Draws gifts on a canvas of the page that it runs in: all that it needs must be in it. `part` runs from 0 to 1. */
export type Draw = (gift: string, part: number, size: number) => string

/**
 * Prepares one canvas and leaves `drawGift` in the page. The helpers and gifts below share the
 * context `ink` and draw in units of their own: the middle is (0, 0), the edges are at -1 and 1,
 * and y grows downwards. `draw` sets up that space before it calls a gift.
 */
export function setUpDrawings(): void {
  const { PI, sin, cos, min, max, floor } = Math
  const canvas = document.createElement('canvas')
  const ink = canvas.getContext('2d')!
  const turn = 2 * PI
  const clamp = (x: number) => min(1, max(0, x))
  // Quick at first, then slower: half of the way in time is 0.875 of the way in distance. Values
  // outside 0 to 1 are held at the ends.
  const ease = (x: number) => 1 - (1 - clamp(x)) ** 3
  /** Goes a little too far before it comes to rest. */
  const spring = (x: number) => 1 - cos(clamp(x) * 2.5 * PI) * (1 - clamp(x)) ** 2.2
  // Looks random, from 0 up to 1, but the same seed always gives the same number. Each frame is
  // drawn on its own, so with Math.random the sparkles would jump about from frame to frame.
  const chance = (seed: number) => {
    const x = sin(seed * 127.1 + 311.7) * 43758.5453
    return x - floor(x)
  }

  // Spreads the colours evenly: three of them sit at 0, 0.5 and 1. It needs at least two, for with
  // one the division would be 0 / 0.
  function fade(x0: number, y0: number, x1: number, y1: number, ...stops: string[]) {
    const paint = ink.createLinearGradient(x0, y0, x1, y1)
    for (const [i, stop] of stops.entries()) paint.addColorStop(i / (stops.length - 1), stop)
    return paint
  }
  // The same from a middle outwards; beyond the radius the last colour goes on.
  function glow(x: number, y: number, radius: number, ...stops: string[]) {
    const paint = ink.createRadialGradient(x, y, 0, x, y, radius)
    for (const [i, stop] of stops.entries()) paint.addColorStop(i / (stops.length - 1), stop)
    return paint
  }
  function fill(paint: string | CanvasGradient, path: Path2D) {
    ink.fillStyle = paint
    ink.fill(path)
  }
  // Whatever `change` does to the transform, alpha, colours or clip ends with it. A clip in
  // particular can only be lifted by restoring.
  function within(change: () => void) {
    ink.save()
    change()
    ink.restore()
  }
  const ball = (x: number, y: number, radius: number) => {
    const path = new Path2D()
    path.arc(x, y, radius, 0, turn)
    return path
  }
  // Light behind a gift, around the middle; `strength` is its alpha.
  function halo(color: string, radius: number, strength: number) {
    within(() => {
      ink.globalAlpha = strength
      fill(glow(0, 0, radius, color, 'transparent'), ball(0, 0, radius))
    })
  }
  /** A star of four rays. */
  function sparkle(x: number, y: number, size: number, color: string) {
    // Too small to be seen. The diamond also passes 0 for a sparkle that is out at the moment.
    if (size <= 0.002) return
    const path = new Path2D()
    for (let i = 0; i < 8; i++) {
      // Eight points in turn far and near, beginning at the top; the near ones, at 0.16 of the
      // size, make the rays thin.
      const [r, a] = [i % 2 ? size * 0.16 : size, (i / 8) * turn]
      path.lineTo(x + r * sin(a), y - r * cos(a))
    }
    path.closePath()
    fill(glow(x, y, size, '#ffffff', color), path)
  }
  // Scatters sparkles that fly outwards and come again. Each has its own phase, direction, reach
  // and size from `chance`, with seeds 20 apart so that these do not depend on each other as long
  // as `count` is at most 20.
  function sparkles(part: number, count: number, color: string, reach = 0.9) {
    for (let i = 0; i < count; i++) {
      const life = (part * 1.6 + chance(i)) % 1
      const angle = chance(i + 20) * turn
      const way = 0.35 + reach * (0.25 + 0.4 * chance(i + 40)) * ease(life)
      // The sine is 0 at both ends of a life, so the jump back from the edge to the start is not
      // seen.
      const size = 0.075 * (0.5 + chance(i + 60)) * sin(life * PI)
      sparkle(way * sin(angle), -way * cos(angle) * 0.9, size, color)
    }
  }

  // Two halves, mirrored by `side`, that meet in the line x = 0. At scale 1 the tip is at y = 0.98
  // × 0.62, about 0.61, and the notch at -0.31.
  function heart(scale = 1) {
    const path = new Path2D()
    const s = 0.62 * scale
    for (const side of [-1, 1]) {
      path.moveTo(0, 0.98 * s)
      path.bezierCurveTo(side * 0.25 * s, 0.68 * s, side * 1.16 * s, 0.3 * s, side * 1.16 * s, -0.32 * s)
      path.bezierCurveTo(side * 1.16 * s, -0.98 * s, side * 0.28 * s, -1.08 * s, 0, -0.5 * s)
      path.closePath()
    }
    return path
  }

  // One function for each gift, found by its name. The order of the calls inside is the order of
  // the layers, from back to front.
  const gifts: Record<string, (part: number) => void> = {
    heart(part) {
      // The sine is above 0 three times while `part` goes from 0 to 1, which gives three beats.
      // The cube makes them short, with rests between them; the heart grows by 7 percent at most.
      const beat = 1 + 0.07 * max(0, sin(part * 6 * PI)) ** 3
      halo('rgba(229,36,59,0.9)', 0.98, 0.45 + 0.25 * (beat - 1) * 14)
      for (let i = 0; i < 9; i++) {
        // Small hearts rise from 0.75 to -0.8 and are transparent at both ends, so that they can
        // start again unseen.
        const life = (part * 1.3 + chance(i + 5)) % 1
        within(() => {
          ink.globalAlpha = sin(life * PI) * 0.9
          ink.translate((chance(i) - 0.5) * 1.5 + 0.08 * sin(life * 9 + i), 0.75 - 1.55 * life)
          ink.rotate(0.4 * sin(life * 6 + i))
          fill(fade(0, -0.1, 0, 0.1, '#ff9aa8', '#d31c3a'), heart(0.1 + 0.09 * chance(i + 9)))
        })
      }
      within(() => {
        ink.scale(beat, beat)
        fill(fade(-0.5, -0.6, 0.4, 0.7, '#ff8b98', '#e5243b', '#8d0c26'), heart())
        // Keeps the shine and the shade inside the heart, and the inner half of the rim too; it
        // holds until `within` ends.
        ink.clip(heart())
        fill(glow(-0.3, -0.3, 0.42, 'rgba(255,255,255,0.85)', 'rgba(255,255,255,0)'), ball(-0.3, -0.3, 0.42))
        fill(glow(0.25, 0.55, 0.7, 'rgba(60,0,20,0.55)', 'rgba(60,0,20,0)'), ball(0.25, 0.55, 0.7))
        ink.lineWidth = 0.03
        ink.strokeStyle = 'rgba(255,210,214,0.6)'
        ink.stroke(heart(0.965))
      })
      sparkles(part, 8, 'rgba(255,190,200,0)')
    },

    star(part) {
      halo('rgba(255,205,110,0.95)', 0.99, 0.5)
      within(() => {
        ink.rotate(part * 0.6)
        ink.globalAlpha = 0.32
        for (let i = 0; i < 12; i++) {
          // The turns add up: twelve times 30 degrees, with the same upright ray drawn after each.
          ink.rotate(turn / 12)
          const ray = new Path2D('M-0.05 -0.25L0.05 -0.25L0.015 -0.97L-0.015 -0.97Z')
          fill(fade(0, -0.25, 0, -0.97, '#ffe3a0', 'rgba(255,227,160,0)'), ray)
        }
      })
      // Below 0 the back of the star is in view. The drawing is squeezed by the absolute value, at
      // least 0.08 so that it never vanishes, and the sign decides below which facets are light.
      const width = cos(part * 2 * turn * 0.5) // once around
      within(() => {
        ink.scale(max(0.08, Math.abs(width)), 1)
        // Even numbers are the tips, odd ones the notches between them; point 10 falls on point 0
        // again, which closes the star.
        const point = (i: number) => {
          const [r, a] = [i % 2 ? 0.29 : 0.66, (i / 10) * turn]
          return [r * sin(a), -r * cos(a)] as const
        }
        for (let i = 0; i < 10; i++) {
          const facet = new Path2D()
          facet.moveTo(0, 0)
          facet.lineTo(...point(i))
          facet.lineTo(...point(i + 1))
          facet.closePath()
          // Light and dark change places on the back: facet 0 is light at width 0.9 and dark at
          // width -0.9, as if the light stayed where it is while the star turns.
          const isLight = (i % 2 === 0) === width > 0
          // The tip that belongs to this facet, so that both facets of a ray shade towards the
          // same point.
          const [x, y] = point(i % 2 ? i + 1 : i)
          fill(
            isLight ? fade(0, 0, x, y, '#fff3cf', '#e7b765') : fade(0, 0, x, y, '#d79b3f', '#8a5a1c'),
            facet,
          )
          ink.strokeStyle = 'rgba(255,240,200,0.35)'
          ink.lineWidth = 0.006
          ink.stroke(facet)
        }
      })
      sparkles(part, 14, 'rgba(255,215,130,0)', 1.05)
    },

    crown(part) {
      halo('rgba(210,170,110,0.9)', 0.98, 0.42)
      within(() => {
        // Floats up and down twice while `part` runs from 0 to 1.
        ink.translate(0, 0.06 + 0.03 * sin(part * 2 * turn))
        const body = new Path2D(
          'M-0.66 0.4L-0.74 -0.22Q-0.5 -0.02 -0.36 -0.06L0 -0.5L0.36 -0.06Q0.5 -0.02 0.74 -0.22L0.66 0.4Q0 0.56 -0.66 0.4Z',
        )
        fill(fade(-0.7, 0, 0.7, 0.1, '#8a5a1c', '#ffe9b5', '#d2a052', '#fff1cc', '#b57a2c'), body)
        within(() => {
          ink.clip(body)
          fill(fade(0, -0.4, 0, 0.5, 'rgba(255,255,255,0.35)', 'rgba(90,50,0,0.45)'), body)
          // A slanting strip of light passes from -1.2 to 1.6. The crown ends at about 0.74 on
          // either side, so the strip starts and ends out of sight, and its jump back is hidden by
          // the clip.
          const shine = -1.2 + 2.8 * ((part * 1.5) % 1)
          const light = new Path2D(
            `M${shine} -0.7L${shine + 0.16} -0.7L${shine - 0.14} 0.7L${shine - 0.3} 0.7Z`,
          )
          fill('rgba(255,255,255,0.5)', light)
        })
        const band = new Path2D('M-0.675 0.26Q0 0.42 0.675 0.26L0.66 0.4Q0 0.56 -0.66 0.4Z')
        fill(fade(-0.7, 0, 0.7, 0, '#6d4513', '#f0c97f', '#7d4f17', '#f0c97f', '#6d4513'), band)
        // Balls on the three points, then stones in the band. They come after the clip has ended,
        // since they stick out of the body.
        for (const [x, y, r, light, dark] of [
          [-0.74, -0.26, 0.065, '#fff6dc', '#d2a052'],
          [0, -0.55, 0.085, '#ffd6dc', '#b0102e'],
          [0.74, -0.26, 0.065, '#fff6dc', '#d2a052'],
          [-0.42, 0.38, 0.05, '#cfe8ff', '#1d5fae'],
          [0, 0.42, 0.06, '#ffd0d6', '#b0102e'],
          [0.42, 0.38, 0.05, '#cfe8ff', '#1d5fae'],
        ] as const)
          fill(glow(x - r * 0.3, y - r * 0.35, r * 1.5, '#ffffff', light, dark), ball(x, y, r))
      })
      sparkles(part, 11, 'rgba(255,225,160,0)')
    },

    diamond(part) {
      halo('rgba(140,200,255,0.9)', 0.98, 0.45)
      within(() => {
        ink.translate(0, 0.04 + 0.035 * sin(part * 2 * turn))
        const sides = 8
        // Half a turn in all. With eight equal sides the outline then looks as it did at the
        // start.
        const around = part * turn * 0.5
        // A point on a level ring around the axis: how far to the right, and how near to the
        // viewer. A half number lies between two corners, which sets the upper ring off against
        // the lower one.
        const corner = (i: number, radius: number) => {
          const angle = (i / sides) * turn + around
          return [radius * sin(angle), cos(angle)] as const
        }
        const facets: { depth: number; path: Path2D; light: number }[] = []
        const add = (points: readonly (readonly [number, number])[], depth: number, light: number) => {
          const path = new Path2D()
          for (const [x, y] of points) path.lineTo(x, y)
          path.closePath()
          facets.push({ path, depth, light })
        }
        for (let i = 0; i < sides; i++) {
          const [x0, z0] = corner(i, 0.64)
          const [x1, z1] = corner(i + 1, 0.64)
          const [t0, s0] = corner(i + 0.5, 0.38)
          const [t1, s1] = corner(i + 1.5, 0.38)
          // Shows the ring slightly from above: what is nearer (greater z) lies a little lower on
          // the picture.
          const up = (z: number, base: number, tilt: number) => base + z * tilt
          const depth = (z0 + z1) / 2
          const light = 0.5 + 0.5 * sin(i * 2.4 + around * 4)
          // From the widest ring down to the tip at the bottom.
          add(
            [
              [x0, up(z0, -0.16, 0.09)],
              [x1, up(z1, -0.16, 0.09)],
              [0, 0.68],
            ],
            depth,
            light,
          )
          // From the widest ring up to one corner of the upper ring; the next call fills the gap
          // between two of these. The small additions to the depth put the upper facets in front
          // of the lower one of the same side.
          add(
            [
              [x0, up(z0, -0.16, 0.09)],
              [x1, up(z1, -0.16, 0.09)],
              [t0, up(s0, -0.43, 0.06)],
            ],
            depth + 0.1,
            1 - light,
          )
          add(
            [
              [x1, up(z1, -0.16, 0.09)],
              [t0, up(s0, -0.43, 0.06)],
              [t1, up(s1, -0.43, 0.06)],
            ],
            depth + 0.2,
            light * 0.8 + 0.2,
          )
        }
        // The canvas knows no depth, so the farthest facets are painted first and the nearer ones
        // cover them, letting a little shine through.
        for (const { path, light, depth } of facets.sort((a, b) => a.depth - b.depth)) {
          ink.globalAlpha = depth > 0 ? 0.86 : 0.95
          const tone = (share: number) => `hsl(${205 + 20 * light} ${70 + 20 * light}% ${share}%)`
          fill(fade(-0.5, -0.5, 0.4, 0.6, tone(70 + 28 * light), tone(38 + 40 * light)), path)
          ink.globalAlpha = 0.75
          ink.strokeStyle = 'rgba(255,255,255,0.55)'
          ink.lineWidth = 0.007
          ink.stroke(path)
        }
        // The flat top goes through the same upper corners as the facets and comes last, because
        // it is seen from above and nothing hides it.
        const table = new Path2D()
        for (let i = 0; i < sides; i++) {
          const [x, z] = corner(i + 0.5, 0.38)
          table.lineTo(x, -0.43 + z * 0.06)
        }
        table.closePath()
        ink.globalAlpha = 0.9
        fill(fade(-0.4, -0.5, 0.4, -0.36, '#ffffff', '#9fd6ff', '#ffffff'), table)
      })
      // These two take turns: one follows the sine above 0, the other below it.
      sparkle(-0.36, -0.34, 0.2 * max(0, sin(part * 3 * turn)), 'rgba(200,235,255,0)')
      sparkle(0.42, -0.1, 0.16 * max(0, -sin(part * 3 * turn)), 'rgba(200,235,255,0)')
      sparkles(part, 12, 'rgba(170,220,255,0)')
    },

    butterfly(part) {
      halo('rgba(190,120,255,0.85)', 0.98, 0.36)
      within(() => {
        ink.translate(0.07 * sin(part * turn), 0.06 * sin(part * 2 * turn))
        ink.rotate(0.12 * sin(part * turn + 1))
        // Five beats of the wings: the width goes between 1 and 0.62, so they never close
        // entirely.
        const open = 0.62 + 0.38 * Math.abs(cos(part * 5 * PI))
        const upper = new Path2D(
          'M0 0.02C0.1 -0.5 0.5 -0.78 0.78 -0.66C0.98 -0.55 0.8 -0.1 0.5 0.06C0.3 0.14 0.1 0.12 0 0.08Z',
        )
        const lower = new Path2D(
          'M0 0.06C0.2 0.1 0.5 0.1 0.6 0.3C0.66 0.5 0.5 0.72 0.36 0.66C0.16 0.56 0.03 0.34 0 0.14Z',
        )
        for (const side of [-1, 1])
          within(() => {
            // The wings are drawn for the right side only; a negative width mirrors them to the
            // left.
            ink.scale(side * open, 1)
            // The lower wing comes first, so that the upper one overlaps it.
            for (const [wing, inner, outer] of [
              [lower, '#ffd2a0', '#a3348f'],
              [upper, '#ffe6b0', '#6a35c8'],
            ] as const) {
              fill(glow(0.12, 0, 0.95, inner, '#f08a6c', outer, '#2b1458'), wing)
              within(() => {
                // Veins and dots run beyond the wing and are cut off at its edge. The clip ends
                // before the outline is drawn, which would otherwise lose its outer half.
                ink.clip(wing)
                ink.strokeStyle = 'rgba(40,12,70,0.55)'
                ink.lineWidth = 0.014
                for (let i = 0; i < 7; i++) {
                  ink.beginPath()
                  ink.moveTo(0, 0.06)
                  ink.quadraticCurveTo(0.3, -0.25 + i * 0.12, 0.95, -0.85 + i * 0.3)
                  ink.stroke()
                }
                for (let i = 0; i < 8; i++)
                  fill(
                    'rgba(255,245,225,0.9)',
                    ball(0.36 + 0.42 * sin(i * 0.42 + 0.3), -0.6 + i * 0.165, 0.022),
                  )
              })
              ink.strokeStyle = '#2b1458'
              ink.lineWidth = 0.028
              ink.stroke(wing)
            }
          })
        const body = new Path2D()
        body.ellipse(0, 0.1, 0.042, 0.27, 0, 0, turn)
        // Comes after the wings, to cover the place where they meet.
        fill(fade(-0.04, 0, 0.04, 0, '#5b3a1e', '#e2b46b', '#4a2c12'), body)
        fill('#6b4320', ball(0, -0.19, 0.052))
        ink.strokeStyle = '#6b4320'
        ink.lineWidth = 0.013
        for (const side of [-1, 1]) {
          ink.beginPath()
          ink.moveTo(0, -0.22)
          ink.quadraticCurveTo(side * 0.06, -0.4, side * 0.18, -0.46)
          ink.stroke()
          fill('#e2b46b', ball(side * 0.18, -0.46, 0.02))
        }
      })
      sparkles(part, 13, 'rgba(230,190,255,0)')
    },

    balloons(part) {
      // The last of the three is the biggest and is painted in front of the others.
      for (const [i, [x, y, size, light, middle, dark]] of (
        [
          [-0.36, -0.12, 0.34, '#bfe3ff', '#3c8ee0', '#123d7a'],
          [0.38, -0.2, 0.33, '#ffc9d2', '#e5243b', '#6d0a20'],
          [0.02, -0.42, 0.4, '#fff3cf', '#e0ac55', '#85541a'],
        ] as const
      ).entries())
        within(() => {
          // Moves the string's upper end, the balloon and its tilt together, so that the string
          // stays tied. The number of the balloon shifts the phase, or all three would sway as
          // one.
          const sway = 0.05 * sin(part * turn + i * 2)
          ink.strokeStyle = 'rgba(245,242,236,0.7)'
          ink.lineWidth = 0.009
          ink.beginPath()
          ink.moveTo(x + sway, y + size * 1.15)
          // The strings are drawn before the balloon's own translation, so they can all end at the
          // same point, (0.02, 0.93).
          ink.quadraticCurveTo(x * 0.4 + 0.08 * sin(part * 2 * turn + i), 0.5, 0.02, 0.93)
          ink.stroke()
          ink.translate(x + sway, y + 0.03 * sin(part * 2 * turn + i))
          ink.rotate(sway * 1.2)
          const knot = new Path2D(
            `M0 ${size * 1.08}L${size * 0.12} ${size * 1.24}L${-size * 0.12} ${size * 1.24}Z`,
          )
          fill(dark, knot)
          const skin = new Path2D()
          skin.moveTo(0, size * 1.12)
          skin.bezierCurveTo(-size * 1.35, size * 0.5, -size * 1.1, -size * 1.08, 0, -size * 1.08)
          skin.bezierCurveTo(size * 1.1, -size * 1.08, size * 1.35, size * 0.5, 0, size * 1.12)
          fill(glow(-size * 0.35, -size * 0.45, size * 2, light, middle, dark), skin)
          // Keeps the highlight on the skin; the enclosing `within` lifts it before the next
          // balloon.
          ink.clip(skin)
          within(() => {
            ink.translate(-size * 0.42, -size * 0.5)
            ink.rotate(-0.6)
            ink.scale(0.5, 1)
            fill(
              glow(0, 0, size * 0.36, 'rgba(255,255,255,0.95)', 'rgba(255,255,255,0)'),
              ball(0, 0, size * 0.36),
            )
          })
        })
      // Confetti falls from -0.9 to 0.9, turning as it goes. As with the sparkles, it is
      // transparent at both ends of its way, where it jumps back to the top.
      for (let i = 0; i < 26; i++) {
        const life = (part * 1.2 + chance(i)) % 1
        within(() => {
          ink.globalAlpha = sin(life * PI)
          ink.translate((chance(i + 30) - 0.5) * 1.8, -0.9 + 1.8 * life)
          ink.rotate(life * 9 + i)
          ink.fillStyle = ['#d2aa6e', '#e5243b', '#2bb673', '#3c8ee0', '#f5f2ec'][i % 5]!
          ink.fillRect(-0.028, -0.012, 0.056, 0.024)
        })
      }
    },
  }

  // Draws one frame and returns it as a PNG data address, prefix included. A `part` below 0 asks
  // for the still cover, without the entrance and the exit.
  const draw: Draw = (gift, part, size) => {
    // Setting the size also empties the canvas and resets the context, so no frame inherits
    // anything from the one before.
    canvas.width = canvas.height = size
    // Maps the gifts' units to pixels: with size 512, -1 becomes 0, 0 becomes 256 and 1 becomes
    // 512.
    ink.setTransform(size / 2, 0, 0, size / 2, size / 2, size / 2)
    // Grows in over the first 16 percent, a little beyond full size and back.
    const come = spring(part / 0.16)
    // Stays 1 until `part` is 0.9 and falls to 0 at the end; the scale then shrinks by a tenth.
    const leave = 1 - ease((part - 0.9) / 0.1)
    // The cover shows it whole.
    const scale = part < 0 ? 1 : come * (0.9 + 0.1 * leave)
    ink.globalAlpha = part < 0 ? 1 : min(1, part / 0.05) * leave
    ink.scale(scale * 0.98, scale * 0.98)
    ink.lineJoin = 'round'
    // The cover is the moment 0.42 of the movement. An unknown name fails here, as nothing stands
    // in for a missing gift.
    gifts[gift]!(part < 0 ? 0.42 : part)
    return canvas.toDataURL('image/png')
  }
  Object.assign(globalThis, { drawGift: draw })
}
