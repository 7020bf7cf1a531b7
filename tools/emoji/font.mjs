// Writes a colour font (COLR version 0, which every engine draws) of pictures made of flat layers.

const tone = /^1f3f[b-f]$/
export const em = 640
const wide = 800 // 1.25 em, as the phones' own emoji
/** From a picture of 36 × 36 to the font: 1.125 em large, its middle at that of a capital letter. */
export const place = [20, 0, 0, -20, 40, 584]

const u8 = (...n) => Buffer.from(n.map(each => each & 255))
const u16 = (...n) => {
  const b = Buffer.alloc(n.length * 2)
  for (const [i, each] of n.entries()) b.writeUInt16BE(each & 65535, i * 2)
  return b
}
const u32 = (...n) => {
  const b = Buffer.alloc(n.length * 4)
  for (const [i, each] of n.entries()) b.writeUInt32BE(each >>> 0, i * 4)
  return b
}
const join = Buffer.concat
const numbered = (map, key, make) => {
  if (!map.has(key)) map.set(key, make())
  return map.get(key)
}
const box = [
  [
    [40, -136, 1],
    [760, 584, 1],
    [40, -136, 1],
  ],
] // draws nothing, and tells how large the picture is

/** `pictures`: a map from the code points of an emoji, without fe0f, to its layers. */
export function fontOf(pictures, { name, version, licence }) {
  const sequences = [...pictures.keys()].map(each => each.split('-'))
  const ignored = code => ['200d', 'fe0f', '20e3'].includes(code) || code.startsWith('e00')
  const codes = [...new Set(['fe0f', ...sequences.flat()])].sort(
    (a, b) => ignored(b) - ignored(a) || parseInt(a, 16) - parseInt(b, 16),
  )
  const narrow = codes.filter(ignored).length + 1
  const glyphs = [[], ...codes.map(each => (pictures.has(each) ? box : []))]
  const glyphOf = new Map(codes.map((each, i) => [each, i + 1]))
  const ligatures = sequences.filter(each => each.length > 1)
  for (const each of ligatures) {
    glyphOf.set(each.join('-'), glyphs.length)
    glyphs.push(box)
  }

  const shapes = new Map()
  const colours = new Map()
  const bases = []
  const layers = []
  for (const [key, picture] of [...pictures].sort((a, b) => glyphOf.get(a[0]) - glyphOf.get(b[0]))) {
    bases.push(u16(glyphOf.get(key), layers.length, picture.length))
    for (const { colour, contours } of picture) {
      const shape = numbered(shapes, JSON.stringify(contours), () => glyphs.push(contours) - 1)
      layers.push(
        u16(
          shape,
          numbered(colours, colour, () => colours.size),
        ),
      )
    }
  }
  if (glyphs.length > 65535 || layers.length > 65535) throw new Error('Too much for one font')

  const outlines = glyphs.map(outline)
  let end = 0
  const offsets = [0, ...outlines.map(each => (end += each.length))]
  const left = contours => (contours.length ? Math.min(...contours.flat().map(each => each[0])) : 0)
  const tables = {
    COLR: join([
      u16(0, bases.length),
      u32(14, 14 + bases.length * 6),
      u16(layers.length),
      ...bases,
      ...layers,
    ]),
    CPAL: join([
      u16(0, colours.size, 1, colours.size),
      u32(14),
      u16(0),
      ...[...colours.keys()].map(each => {
        const [r, g, b, a] = Buffer.from(each, 'hex')
        return u8(b, g, r, a)
      }),
    ]),
    GSUB: substitutions(codes, ligatures, glyphOf),
    'OS/2': join([
      u16(4, wide, 400, 5, 0, 416, 384, 0, 48, 416, 384, 0, 192, 32, 160, 0),
      Buffer.alloc(10),
      u32(0, 1 << 25, 0, 0),
      Buffer.from('TAVO'),
      u16(64, Math.min(65535, parseInt(codes.at(-1), 16)), 65535, 608, -160, 0, 608, 160),
      u32(1, 0),
      u16(330, 448, 0, 32, 6),
    ]),
    cmap: characters(codes, glyphOf),
    glyf: join(outlines),
    head: join([
      u32(0x10000, 0x10000, 0, 0x5f0f3cf5),
      u16(0, em),
      u32(0, 0, 0, 0),
      u16(0, -136, 760, 584, 0, 8, 2, 1, 0),
    ]),
    hhea: join([u32(0x10000), u16(608, -160, 0, wide, 0, 0, 760, 1, 0, 0, 0, 0, 0, 0, 0, narrow + 1)]),
    hmtx: join([
      ...glyphs.slice(0, narrow).map(() => u16(0, 0)),
      ...glyphs.slice(narrow).map((each, i) => (i ? u16(left(each)) : u16(wide, left(each)))),
    ]),
    loca: u32(...offsets),
    maxp: join([
      u32(0x10000),
      u16(
        glyphs.length,
        Math.max(...glyphs.map(each => each.flat().length)),
        Math.max(...glyphs.map(each => each.length)),
        0,
        0,
        1,
        0,
        0,
        0,
        0,
        0,
        0,
        0,
        0,
      ),
    ]),
    name: names({
      0: licence,
      1: name,
      2: 'Regular',
      3: `${name} ${version}`,
      4: name,
      5: `Version ${version}`,
      6: name.replaceAll(' ', ''),
      13: licence,
    }),
    post: join([u32(0x30000, 0), u16(-64, 32), u32(0, 0, 0, 0, 0)]),
  }
  return { font: file(tables), glyphs: glyphs.length, layers: layers.length, codes }
}

function outline(contours) {
  if (!contours.length) return Buffer.alloc(0)
  const points = contours.flat()
  const [xs, ys] = [points.map(each => each[0]), points.map(each => each[1])]
  const ends = contours.map(
    (
      sum => each =>
        (sum += each.length) - 1
    )(0),
  )
  const flags = []
  const moves = [[], []]
  points.forEach((point, i) => {
    let flag = point[2]
    for (const axis of [0, 1]) {
      const step = point[axis] - (i ? points[i - 1][axis] : 0)
      const [short, same] = [2 << axis, 16 << axis]
      if (!step) flag |= same
      else if (Math.abs(step) < 256) {
        flag |= short | (step > 0 ? same : 0)
        moves[axis].push(u8(Math.abs(step)))
      } else moves[axis].push(u16(step))
    }
    flags.push(flag)
  })
  const bytes = join([
    u16(contours.length, Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys), ...ends, 0),
    u8(...flags),
    ...moves.flat(),
  ])
  return join([bytes, Buffer.alloc(-bytes.length & 3)])
}

function characters(codes, glyphOf) {
  const all = codes.map(each => [parseInt(each, 16), glyphOf.get(each)]).sort((a, b) => a[0] - b[0])
  const runs = []
  for (const [code, glyph] of all) {
    const last = runs.at(-1)
    if (last && last[1] + 1 === code && last[2] + code - last[0] === glyph) last[1] = code
    else runs.push([code, code, glyph])
  }
  const small = [...runs.filter(each => each[1] < 65535), [65535, 65535, 0]]
  const power = 2 ** Math.floor(Math.log2(small.length))
  const four = join([
    u16(small.length * 2, power * 2, Math.log2(power), (small.length - power) * 2),
    u16(...small.map(each => each[1])),
    u16(0),
    u16(...small.map(each => each[0])),
    u16(...small.map(each => each[2] - each[0])),
    u16(...small.map(() => 0)),
  ])
  const twelve = join([
    u16(12, 0),
    u32(16 + runs.length * 12, 0, runs.length),
    ...runs.map(each => u32(...each)),
  ])
  return join([
    u16(0, 2, 3, 1),
    u32(20),
    u16(3, 10),
    u32(20 + 6 + four.length),
    u16(4, four.length + 6, 0),
    four,
    twelve,
  ])
}

/** First fe0f melts into what is before it, then sequences become one picture each. */
function substitutions(codes, ligatures, glyphOf) {
  const melted = codes
    .filter(each => each !== 'fe0f' && each !== '200d' && !tone.test(each))
    .map(each => [[each, 'fe0f'], each])
  const lookups = [melted, ligatures.map(each => [each, each.join('-')])]
    .map(all => {
      const sets = new Map()
      for (const each of all) numbered(sets, glyphOf.get(each[0][0]), () => []).push(each)
      const parts = [[]]
      let size = 0
      for (const [first, set] of [...sets].sort((a, b) => a[0] - b[0])) {
        const bytes = set
          .toSorted((a, b) => b[0].length - a[0].length)
          .map(([from, to]) =>
            u16(glyphOf.get(to), from.length, ...from.slice(1).map(each => glyphOf.get(each))),
          )
        const length = bytes.reduce((sum, each) => sum + each.length + 2, 8)
        if (size + length > 60000) {
          parts.push([])
          size = 0
        }
        size += length
        parts.at(-1).push([
          first,
          join([
            u16(
              bytes.length,
              ...bytes.map(
                (
                  sum => each =>
                    (sum += each.length) - each.length
                )(2 + bytes.length * 2),
              ),
            ),
            ...bytes,
          ]),
        ])
      }
      return parts
        .filter(each => each.length)
        .map(part => {
          const head = 6 + part.length * 2
          const coverage = u16(1, part.length, ...part.map(each => each[0]))
          return join([
            u16(
              1,
              head,
              part.length,
              ...part.map(
                (
                  sum => each =>
                    (sum += each[1].length) - each[1].length
                )(head + coverage.length),
              ),
            ),
            coverage,
            ...part.map(each => each[1]),
          ])
        })
    })
    .filter(each => each.length)
  // Each part is far away behind a short record, for their offsets are short.
  const script = join([u16(1), Buffer.from('DFLT'), u16(8), u16(4, 0), u16(0, 65535, 1, 0)])
  const feature = join([u16(1), Buffer.from('ccmp'), u16(8), u16(0, lookups.length, ...lookups.keys())])
  const heads = lookups.map(parts => 6 + parts.length * 10)
  const starts = heads.map(
    (
      sum => each =>
        (sum += each) - each
    )(2 + lookups.length * 2),
  )
  const listLength = 2 + lookups.length * 2 + heads.reduce((a, b) => a + b)
  let far = listLength
  const list = [u16(lookups.length, ...starts)]
  lookups.forEach((parts, i) => {
    list.push(u16(7, 0, parts.length, ...parts.map((_, k) => 6 + parts.length * 2 + k * 8)))
    parts.forEach((part, k) => {
      list.push(u16(1, 4), u32(far - (starts[i] + 6 + parts.length * 2 + k * 8)))
      far += part.length
    })
  })
  return join([
    u16(1, 0, 10, 10 + script.length, 10 + script.length + feature.length),
    script,
    feature,
    ...list,
    ...lookups.flat(),
  ])
}

function names(all) {
  const texts = Object.entries(all).map(([id, text]) => [+id, Buffer.from(text, 'utf16le').swap16()])
  let at = 0
  return join([
    u16(0, texts.length, 6 + texts.length * 12),
    ...texts.map(([id, text]) => u16(3, 1, 0x409, id, text.length, (at += text.length) - text.length)),
    ...texts.map(each => each[1]),
  ])
}

function file(tables) {
  const sum = bytes => {
    let all = 0
    for (let i = 0; i < bytes.length; i += 4) all = (all + bytes.readUInt32BE(i)) >>> 0
    return all
  }
  const entries = Object.entries(tables).map(([tag, bytes]) => ({
    tag,
    length: bytes.length,
    bytes: join([bytes, Buffer.alloc(-bytes.length & 3)]),
  }))
  const power = 2 ** Math.floor(Math.log2(entries.length))
  let at = 12 + entries.length * 16
  const head = join([
    u32(0x10000),
    u16(entries.length, power * 16, Math.log2(power), (entries.length - power) * 16),
    ...entries.map(each =>
      join([
        Buffer.from(each.tag),
        u32(sum(each.bytes), (at += each.bytes.length) - each.bytes.length, each.length),
      ]),
    ),
  ])
  const all = join([head, ...entries.map(each => each.bytes)])
  const start =
    12 +
    entries.length * 16 +
    entries
      .slice(
        0,
        entries.findIndex(each => each.tag === 'head'),
      )
      .reduce((a, each) => a + each.bytes.length, 0)
  all.writeUInt32BE((0xb1b0afba - sum(all)) >>> 0, start + 8)
  return all
}
