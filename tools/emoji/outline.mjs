// Turns the body of a flat SVG picture into layers: { colour: 'rrggbbaa', contours: [[[x, y, isOnCurve], …], …] } in font units.

const tolerance = 0.5 // in font units: how far a curve may lie from the picture's

const times = (m, n) => [
  m[0] * n[0] + m[2] * n[1],
  m[1] * n[0] + m[3] * n[1],
  m[0] * n[2] + m[2] * n[3],
  m[1] * n[2] + m[3] * n[3],
  m[0] * n[4] + m[2] * n[5] + m[4],
  m[1] * n[4] + m[3] * n[5] + m[5],
]

function matrixOf(text) {
  let matrix = [1, 0, 0, 1, 0, 0]
  for (const [, name, list] of text.matchAll(/(\w+)\(([^)]*)\)/g)) {
    const n = list.match(/-?[\d.]+(?:e-?\d+)?/g).map(Number)
    const turn = (n[0] * Math.PI) / 180
    const next = {
      matrix: () => n,
      translate: () => [1, 0, 0, 1, n[0], n[1] ?? 0],
      scale: () => [n[0], 0, 0, n[1] ?? n[0], 0, 0],
      rotate: () =>
        times(
          times(
            [1, 0, 0, 1, n[1] ?? 0, n[2] ?? 0],
            [Math.cos(turn), Math.sin(turn), -Math.sin(turn), Math.cos(turn), 0, 0],
          ),
          [1, 0, 0, 1, -(n[1] ?? 0), -(n[2] ?? 0)],
        ),
    }[name]
    matrix = times(matrix, next())
  }
  return matrix
}

const words = { azure: 'f0ffff', green: '008000', navy: '000080', red: 'ff0000' }

function colourOf({ fill = '#000', opacity = 1 }) {
  let hex = (words[fill] ?? fill).replace('#', '').toLowerCase()
  if (hex.length === 3) hex = [...hex].map(each => each + each).join('')
  if (!/^[\da-f]{6}$/.test(hex)) throw new Error(`Which colour is ${fill}?`)
  return (
    hex +
    Math.round(opacity * 255)
      .toString(16)
      .padStart(2, '0')
  )
}

/** `place`: the matrix from the picture's coordinates to those of the font. */
export function layersOf(body, place) {
  const layers = []
  const named = {}
  const stack = [{ matrix: place, opacity: 1 }]
  for (const [, closing, tag, attributes, isAlone] of body.matchAll(
    /<(\/?)(\w+)((?:\s+[\w:-]+="[^"]*")*)\s*(\/?)>/g,
  )) {
    if (closing) {
      stack.pop()
      continue
    }
    const own = Object.fromEntries(
      [...attributes.matchAll(/([\w:-]+)="([^"]*)"/g)].map(([, name, value]) => [name, value]),
    )
    const outer = stack.at(-1)
    const here = {
      hidden: outer.hidden || tag === 'defs' || tag === 'clipPath',
      fill: own.fill ?? outer.fill,
      rule: own['fill-rule'] ?? outer.rule,
      opacity: outer.opacity * (own.opacity ?? 1) * (own['fill-opacity'] ?? 1),
      matrix: own.transform ? times(outer.matrix, matrixOf(own.transform)) : outer.matrix,
    }
    if (!isAlone) stack.push(here)
    const draw = ({ tag, own }, look) => {
      if (look.fill === 'none') return
      const contours = contoursOf(tag, own, look.matrix)
      if (contours.length)
        layers.push({
          colour: colourOf(look),
          contours: look.rule === 'evenodd' ? turned(contours) : contours,
        })
    }
    if (own.id) named[own.id] = { tag, own }
    if (tag === 'use') {
      const meant = named[own.href.slice(1)]
      draw(meant, { ...here, fill: meant.own.fill ?? here.fill })
    } else if (!here.hidden && !['g', 'defs', 'clipPath'].includes(tag)) draw({ tag, own }, here)
  }
  return layers
}

function contoursOf(tag, own, matrix) {
  const pen = penOf(matrix)
  if (tag === 'path') draw(own.d, pen)
  else if (tag === 'circle' || tag === 'ellipse') {
    const [cx, cy, rx, ry] = [+(own.cx ?? 0), +(own.cy ?? 0), +(own.rx ?? own.r), +(own.ry ?? own.r)]
    pen.move(cx + rx, cy)
    pen.arc(cx, cy, rx, ry, 0, 0, 2 * Math.PI)
    pen.close()
  } else throw new Error(`What is a ${tag}?`)
  return pen.contours()
}

function penOf([a, b, c, d, e, f]) {
  const done = []
  let points = []
  const at = (x, y) => [a * x + c * y + e, b * x + d * y + f]
  const quad = (control, end) => points.push([...control, 0], [...end, 1])
  const scale = Math.sqrt(Math.abs(a * d - b * c))
  return {
    move(x, y) {
      this.close()
      points = [[...at(x, y), 1]]
    },
    line(x, y) {
      points.push([...at(x, y), 1])
    },
    quad(x1, y1, x, y) {
      quad(at(x1, y1), at(x, y))
    },
    cubic(...n) {
      const p = [points.at(-1), at(n[0], n[1]), at(n[2], n[3]), at(n[4], n[5])]
      const bend = Math.hypot(...[0, 1].map(i => p[3][i] - 3 * p[2][i] + 3 * p[1][i] - p[0][i]))
      const parts = Math.max(1, Math.ceil((((Math.sqrt(3) / 36) * bend) / tolerance) ** (1 / 3)))
      const on = t =>
        [0, 1].map(
          i =>
            (1 - t) ** 3 * p[0][i] +
            3 * t * (1 - t) ** 2 * p[1][i] +
            3 * t * t * (1 - t) * p[2][i] +
            t ** 3 * p[3][i],
        )
      const slope = t =>
        [0, 1].map(
          i =>
            3 *
            ((1 - t) ** 2 * (p[1][i] - p[0][i]) +
              2 * t * (1 - t) * (p[2][i] - p[1][i]) +
              t * t * (p[3][i] - p[2][i])),
        )
      for (let k = 0; k < parts; k++) {
        const [from, to] = [k / parts, (k + 1) / parts]
        const [start, end, s, z] = [on(from), on(to), slope(from), slope(to)]
        const h = (to - from) / 3
        quad(
          [0, 1].map(i => (3 * (start[i] + h * s[i] + end[i] - h * z[i]) - start[i] - end[i]) / 4),
          end,
        )
      }
    },
    /** Around a centre, from an angle on by `sweep`. */
    arc(cx, cy, rx, ry, turn, from, sweep) {
      const most = Math.max(rx, ry) * scale > 120 ? Math.PI / 6 : Math.PI / 4
      const parts = Math.max(1, Math.ceil(Math.abs(sweep) / most - 1e-6))
      const step = sweep / parts
      const on = (angle, far = 1) => {
        const [x, y] = [far * rx * Math.cos(angle), far * ry * Math.sin(angle)]
        return at(cx + x * Math.cos(turn) - y * Math.sin(turn), cy + x * Math.sin(turn) + y * Math.cos(turn))
      }
      for (let k = 0; k < parts; k++)
        quad(on(from + (k + 0.5) * step, 1 / Math.cos(step / 2)), on(from + (k + 1) * step))
    },
    close() {
      if (points.length > 2) done.push(points)
      points = []
    },
    contours() {
      this.close()
      return done.map(tidy).filter(each => each.length > 2)
    },
  }
}

/** Whole numbers, and no point that follows from its neighbours. */
function tidy(points) {
  const all = points.map(([x, y, on]) => [Math.round(x), Math.round(y), on])
  if (all.length > 1 && all[0][0] === all.at(-1)[0] && all[0][1] === all.at(-1)[1] && all.at(-1)[2]) all.pop()
  const kept = all.filter((each, i) => {
    const before = all[(i || all.length) - 1]
    return !(each[2] && before[2] && each[0] === before[0] && each[1] === before[1])
  })
  return kept.filter(([x, y, on], i) => {
    if (!i) return true // some engines want the first point on the line
    const [before, after] = [kept[(i || kept.length) - 1], kept[(i + 1) % kept.length]]
    return (
      !on ||
      before[2] ||
      after[2] ||
      Math.abs(before[0] + after[0] - 2 * x) > 1 ||
      Math.abs(before[1] + after[1] - 2 * y) > 1
    )
  })
}

/** Fonts fill by direction: a hole runs against what is around it. */
function turned(contours) {
  const area = points =>
    points.reduce((sum, [x, y], i) => {
      const [u, v] = points[(i + 1) % points.length]
      return sum + x * v - u * y
    }, 0)
  const isInside = ([x, y], points) =>
    points.reduce((inside, [u, v], i) => {
      const [s, t] = points[(i + 1) % points.length]
      return v > y !== t > y && x < ((s - u) * (y - v)) / (t - v) + u ? !inside : inside
    }, false)
  return contours.map(each => {
    const depth = contours.filter(other => other !== each && isInside(each[0], other)).length
    return area(each) > 0 === (depth % 2 === 0) ? each : each.toReversed()
  })
}

function draw(d, pen) {
  const parts = d.match(/[a-z]|[-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?/gi)
  let [x, y, startX, startY, controlX, controlY, command, before] = [0, 0, 0, 0, 0, 0, '', '']
  // The flags of an arc may stand without spaces.
  let i = 0
  const number = () => Number(parts[i++])
  const flag = () => {
    const text = parts[i]
    if (text.length > 1) parts[i] = text.slice(1)
    else i++
    return +text[0]
  }
  let isOpen = false
  while (i < parts.length) {
    if (/[a-z]/i.test(parts[i])) command = parts[i++]
    else if (command === 'M') command = 'L'
    else if (command === 'm') command = 'l'
    const kind = command.toUpperCase()
    const [ox, oy] = command === kind ? [0, 0] : [x, y]
    if (kind !== 'M' && kind !== 'Z' && !isOpen) {
      pen.move(x, y)
      isOpen = true
    }
    if (kind === 'M') {
      x = ox + number()
      y = oy + number()
      startX = x
      startY = y
      pen.move(x, y)
      isOpen = true
    } else if (kind === 'Z') {
      pen.close()
      x = startX
      y = startY
      isOpen = false
    } else if (kind === 'L') {
      x = ox + number()
      y = oy + number()
      pen.line(x, y)
    } else if (kind === 'H') {
      x = ox + number()
      pen.line(x, y)
    } else if (kind === 'V') {
      y = oy + number()
      pen.line(x, y)
    } else if (kind === 'C' || kind === 'S') {
      const [x1, y1] =
        kind === 'C'
          ? [ox + number(), oy + number()]
          : /[CS]/.test(before)
            ? [2 * x - controlX, 2 * y - controlY]
            : [x, y]
      controlX = ox + number()
      controlY = oy + number()
      x = ox + number()
      y = oy + number()
      pen.cubic(x1, y1, controlX, controlY, x, y)
    } else if (kind === 'Q' || kind === 'T') {
      const [x1, y1] =
        kind === 'Q'
          ? [ox + number(), oy + number()]
          : /[QT]/.test(before)
            ? [2 * x - controlX, 2 * y - controlY]
            : [x, y]
      controlX = x1
      controlY = y1
      x = ox + number()
      y = oy + number()
      pen.quad(x1, y1, x, y)
    } else if (kind === 'A') {
      let [rx, ry, turn, isLarge, isSwept] = [
        Math.abs(number()),
        Math.abs(number()),
        (number() * Math.PI) / 180,
        flag(),
        flag(),
      ]
      const [toX, toY] = [ox + number(), oy + number()]
      const [dx, dy] = [(x - toX) / 2, (y - toY) / 2]
      const [u, v] = [Math.cos(turn) * dx + Math.sin(turn) * dy, -Math.sin(turn) * dx + Math.cos(turn) * dy]
      const grow = Math.sqrt(Math.max(1, (u / rx) ** 2 + (v / ry) ** 2))
      rx *= grow
      ry *= grow
      const rest = Math.max(0, (rx * ry) ** 2 / ((rx * v) ** 2 + (ry * u) ** 2) - 1)
      const side = (isLarge === isSwept ? -1 : 1) * Math.sqrt(rest)
      const [p, q] = [(side * rx * v) / ry, (-side * ry * u) / rx]
      const from = Math.atan2((v - q) / ry, (u - p) / rx)
      let sweep = Math.atan2((-v - q) / ry, (-u - p) / rx) - from
      if (isSwept && sweep < 0) sweep += 2 * Math.PI
      if (!isSwept && sweep > 0) sweep -= 2 * Math.PI
      if (dx || dy)
        pen.arc(
          Math.cos(turn) * p - Math.sin(turn) * q + (x + toX) / 2,
          Math.sin(turn) * p + Math.cos(turn) * q + (y + toY) / 2,
          rx,
          ry,
          turn,
          from,
          sweep,
        )
      x = toX
      y = toY
    } else throw new Error(`What is ${command}?`)
    before = kind
  }
}
