/*
 * Checks that a cut and the sound under it stay within the video, the sound and the longest length
 * allowed. The tables are in seconds and are multiplied by `second`, because the code counts in
 * whole microseconds.
 */
import { expect, test } from 'vitest'
import { type AudioEdit, fitTo, movedTo, resized } from './audio_edit'
import { firstCut, laidAt, surroundingsOf, trimmed, withSpan } from './film_cut'

const second = 1_000_000
const source = new Blob()
/** In seconds: the excerpt, and where it lies. */
const song = (start: number, end: number, offset: number): AudioEdit => ({
  source,
  title: 'Song',
  duration: 100 * second,
  start: Math.round(start * second),
  end: Math.round(end * second),
  volume: 1,
  offset: Math.round(offset * second),
})

// When the start edge moves, excerpt and offset shift together. From 5 s to 6 s both gain 1 s, so
// `song(4, 10, 5)` becomes `song(5, 10, 6)`. Backwards, the smaller of start and offset is the
// limit: with 1 s and 5 s, only 1 s is left.
test.each<[string, AudioEdit, AudioEdit]>([
  ['longer than the video, it loses its end', fitTo(song(5, 95, 0), 30 * second), song(5, 35, 0)],
  ['beyond the end, it begins earlier', fitTo(song(0, 10, 25), 30 * second), song(0, 10, 20)],
  ['what fits stays', fitTo(song(0, 10, 5), 30 * second), song(0, 10, 5)],
  [
    'moved too far, it ends with the video',
    movedTo(song(0, 10, 5), 40 * second, 30 * second),
    song(0, 10, 20),
  ],
  [
    'its end close to its start leaves a moment',
    resized(song(0, 10, 5), 'end', 5.05 * second, 30 * second),
    song(0, 0.1, 5),
  ],
  [
    'its end goes no further than the video',
    resized(song(0, 10, 5), 'end', 90 * second, 30 * second),
    song(0, 25, 5),
  ],
  [
    'its start brings the sound along',
    resized(song(4, 10, 5), 'start', 6 * second, 30 * second),
    song(5, 10, 6),
  ],
  [
    'its start stops where the sound begins',
    resized(song(1, 10, 5), 'start', 0, 30 * second),
    song(0, 10, 4),
  ],
  [
    'its start stops where the video begins',
    resized(song(8, 10, 5), 'start', 0, 30 * second),
    song(3, 10, 0),
  ],
])('a sound under a video: %s', (_, edit, expected) => expect(edit).toEqual(expected))

test('nothing can be laid under nothing', () => expect(() => fitTo(song(0, 1, 0), 0)).toThrow('duration'))

// The sound has 100 s to offer, but `fitTo` only ever shortens: the second call keeps the smaller
// of 10 s and 20 s.
test('a sound that was cut with its video does not grow back', () => {
  const cut = withSpan({ ...firstCut(30 * second), audio: song(0, 30, 0) }, 0, 10 * second)
  expect(withSpan(cut, 0, 20 * second).audio).toEqual(song(0, 10, 0))
})

const film = { duration: 90 * second, most: 60 * second, places: [] as number[] }
const keyFrames = { ...film, places: [0, 7, 14, 21, 80].map(place => place * second) }

// In the last row the end goes to 80 s, and the start would then have to lie at 50 s or later. No
// place lies between there and the end, so the span comes back unchanged. With 60 s allowed, the
// row before finds 80 s for its start, as the end of the film counts as a place too.
test.each<[string, 'start' | 'end', number, typeof film, [start: number, end: number]]>([
  ['anywhere', 'end', 33.5, film, [10, 33.5]],
  ['no longer than allowed: its start follows', 'end', 90, film, [30, 90]],
  ['no longer than allowed: its end follows', 'start', 0, { ...film, most: 25 * second }, [0, 25]],
  ['no shorter than nothing', 'start', 50, film, [39.999, 40]],
  ['only between pictures that stand alone', 'start', 12, keyFrames, [14, 40]],
  ['there as well when the other edge follows', 'end', 90, keyFrames, [80, 90]],
  ['not at all where those are too far apart', 'end', 80, { ...keyFrames, most: 30 * second }, [10, 40]],
])('a video is cut %s', (_, edge, place, limits, [start, end]) =>
  expect(trimmed({ start: 10 * second, end: 40 * second }, edge, place * second, limits)).toEqual({
    start: start * second,
    end: end * second,
  }),
)

// In the last row 14 s is the place nearest to 12 s. The end may then lie no later than 44 s, and
// 21 s is the only place left before that.
test.each<[string, number, typeof film, [start: number, end: number]]>([
  ['as long as it was', 33.5, film, [33.5, 63.5]],
  ['and ends with the video', 80, film, [60, 90]],
  ['about as long between pictures that stand alone', 12, { ...keyFrames, most: 30 * second }, [14, 21]],
])('what is kept is laid elsewhere, %s', (_, place, limits, [start, end]) =>
  expect(laidAt({ start: 10 * second, end: 40 * second }, place * second, limits)).toEqual({
    start: start * second,
    end: end * second,
  }),
)

test.each([
  ['as much on both sides', [100, 120], [90, 130]],
  ['of a moment some seconds', [100, 101], [95.5, 105.5]],
  ['at the end only what there is', [3590, 3600], [3580, 3600]],
])('of an hour one sees around what is kept %s', (_, [start, end], [from, to]) =>
  expect(surroundingsOf({ start: start! * second, end: end! * second }, 3600 * second)).toEqual({
    start: from! * second,
    end: to! * second,
  }),
)
