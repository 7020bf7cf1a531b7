/*
 * Reads posts through `Json` as a feature would, and checks what comes out or which error names
 * which place. Most cases change one member of a valid post and go through `posts` and `read`; the
 * last two tests turn to the cleaning of texts and to `parseJson`.
 */
import { expect, test } from 'vitest'
import { FormatError, Json, parseJson, present } from './json'
import { UnknownApiValue } from './network/api_enum'

interface Post {
  id: string
  likes: number
  at: Date
  place?: string
  kind: 'photo' | 'shortVideo'
  tags: string[]
}

const readPost = (json: Json): Post =>
  present({
    id: json.text('id'),
    likes: json.integer('likes'),
    at: json.time('at'),
    place: json.optional.text('place'),
    kind: json.enum('kind', ['photo', 'shortVideo']),
    tags: json.texts('tags'),
  })

const post = { id: 'p1', likes: 2, at: '2026-01-02T03:04:05Z', kind: 'SHORT_VIDEO', tags: ['sea'] }
/**
 * The change goes into the second post, behind an intact one, so a path in an error must carry the
 * right index: `posts[1]`.
 */
const posts = (change: object) => Json.of({ posts: [post, { ...post, ...change }] })
const read = (change: object) => posts(change).wholeList('posts', readPost)[1]

// `toStrictEqual` matters here: `toEqual` would also accept a `place` that is there but undefined,
// which `present` has to remove.
test('a record is read whole, absent and null members are left out', () => {
  const expected = {
    id: 'p1',
    likes: 2,
    at: new Date(Date.UTC(2026, 0, 2, 3, 4, 5)),
    kind: 'shortVideo',
    tags: ['sea'],
  }
  expect(read({})).toStrictEqual(expected)
  expect(read({ place: null })).toStrictEqual(expected)
  expect(read({ place: 'Bay' })).toStrictEqual({ ...expected, place: 'Bay' })
})

test.each([
  [{ id: 7 }, 'posts[1].id: expected text'],
  [{ id: null }, 'posts[1].id: expected text'],
  [{ likes: 1.5 }, 'posts[1].likes: expected integer'],
  [{ at: 'yesterday' }, 'posts[1].at: expected date and time'],
  [{ place: 5 }, 'posts[1].place: expected text'],
  [{ tags: ['sea', 1] }, 'posts[1].tags: expected list of texts'],
  [{ kind: 3 }, 'posts[1].kind: expected text'],
])('%j fails by its place', (change, message) => {
  expect(() => read(change)).toThrow(new FormatError(message))
})

// A plain lookup of "constructor" in the members would find what every object inherits, and take
// it for a known name.
test('an unknown name is told apart from a wrong form, also one that every object has', () => {
  expect(() => read({ kind: 'PANORAMA' })).toThrow(new UnknownApiValue('posts[1].kind', 'PANORAMA'))
  expect(() => Json.of({ kind: 'constructor' }).enum('kind', { staff: 'staff' })).toThrow(UnknownApiValue)
})

// Only `UnknownApiValue` costs a single item. A `kind` of 3 is a wrong form, so even the lenient
// `list` fails as a whole.
test('a list lacks only what newer apps know, and a whole one fails by it', () => {
  const ids = (change: object) =>
    posts({ id: 'p2', ...change })
      .list('posts', readPost)
      .map(({ id }) => id)
  expect(ids({})).toEqual(['p1', 'p2'])
  expect(ids({ kind: 'PANORAMA' })).toEqual(['p1'])
  expect(() => ids({ kind: 3 })).toThrow(FormatError)
  expect(() => read({ kind: 'PANORAMA' })).toThrow(UnknownApiValue)
})

// At most eight signs in a row stay, whatever their mix: four pairs of accent and joiner make
// eight. The limit is per run, so twenty letters with one accent each pass unchanged, as does the
// flag with its six invisible signs. In the last three, an open direction is closed at the end,
// one inside a closed isolate needs nothing more, and closing signs without an opening one go.
test.each([
  ['а\u0301'.repeat(20), 'а\u0301'.repeat(20)],
  ['👋🏽 👩🏽‍🚀 🏴󠁧󠁢󠁥󠁮󠁧󠁿', '👋🏽 👩🏽‍🚀 🏴󠁧󠁢󠁥󠁮󠁧󠁿'],
  [`Z${'\u0301'.repeat(100_000)}o`, `Z${'\u0301'.repeat(8)}o`],
  [`👋${'\u{1f3fb}'.repeat(1000)}`, `👋${'\u{1f3fb}'.repeat(8)}`],
  [`Z${'\u0301\u200c'.repeat(1000)}`, `Z${'\u0301\u200c'.repeat(4)}`],
  [`น${'\u0e33'.repeat(1000)}`, `น${'\u0e33'.repeat(8)}`],
  ['\u202eanna', '\u202eanna\u202c'],
  ['\u2067\u202eanna\u2069', '\u2067\u202eanna\u2069'],
  ['anna\u202c\u2069', 'anna'],
])('no letter is buried under its marks', (sent, shown) => {
  expect(Json.of({ text: sent }).text('text')).toBe(shown)
  expect(Json.of({ texts: [sent] }).texts('texts')).toEqual([shown])
})

// `FormatError` has a fixed message here, so the text cannot reach a report through it.
test('text that is no JSON is never quoted', () => {
  expect(() => parseJson('secret token')).toThrow(new FormatError('not JSON'))
})
