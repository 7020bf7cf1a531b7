/*
 * Tests ReelPlace in two ways. A property test applies random steps to a plain list of numbers and
 * to a ReelPlace, and after each step compares the story and index of the two. Two tables then
 * check where a reel begins, with a current list and with an old one.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import type { Story } from '../../domain/story'
import { ReelPlace } from './reel_place'

const storyOf = (n: number) => ({ id: `${n}`, seen: false }) as Story

/**
 * By weight, three steps in six end a story, so lists often run short or empty.
 */
const step = fc.oneof(
  fc.record({ do: fc.constant('share' as const) }),
  { weight: 3, arbitrary: fc.record({ do: fc.constant('end' as const), which: fc.nat() }) },
  fc.record({ do: fc.constantFrom('on' as const, 'back' as const) }),
  fc.record({ do: fc.constantFrom('type' as const, 'rest' as const) }),
)

test('whatever ends or comes, the story that is seen stays until its end, and the one after it follows', () => {
  fc.assert(
    fc.property(fc.array(step, { maxLength: 40, size: 'max' }), steps => {
      // The stories of the day are numbers, in the order in which they came.
      let day = [1, 2, 3]
      let last = 3
      let seen = 1
      let isTyping = false
      let place = ReelPlace.before({ isHighlight: false })
      const look = () => {
        place = place.among(day.map(storyOf), isTyping)
      }
      look()
      for (const happening of steps) {
        if (happening.do === 'share') day = [...day, ++last]
        else if (happening.do === 'end') day = day.filter((_, i) => i !== happening.which % day.length)
        else if (happening.do === 'type') isTyping = day.includes(seen)
        else if (happening.do === 'rest') isTyping = false
        else if (!isTyping) {
          const way = happening.do === 'on' ? 1 : -1
          const next = day[day.indexOf(seen) + way]
          const moved = day.length > 0 ? place.step(way) : undefined
          expect(moved?.story?.id).toBe(day.length > 0 ? next?.toString() : undefined)
          if (moved && next) [place, seen] = [moved, next]
        }
        look()
        // The rule in plain numbers: in 1, 2, 3 the end of 2 leads to 3, and the end of 3 leads
        // back to 2. When the day is empty, the last story seen remains.
        if (!isTyping && !day.includes(seen)) seen = day.find(each => each > seen) ?? day.at(-1) ?? seen
        expect(place.story?.id).toBe(`${seen}`)
        // A held story that is over keeps its place in order: with 1 and 3 left and 2 held, the
        // index is 1. Without a hold, an empty day gives -1.
        expect(place.index).toBe(
          (isTyping ? [...new Set([...day, seen])].sort((a, b) => a - b) : day).indexOf(seen),
        )
      }
    }),
    { numRuns: 2000 },
  )
})

test.each([
  [{ isHighlight: false }, '2'],
  [{ isHighlight: true }, '1'],
  [{ isHighlight: false, storyId: '3' }, '3'],
  [{ isHighlight: false, storyId: 'gone' }, undefined],
])('with %o it begins at %s', (beginning, id) => {
  const stories = [{ ...storyOf(1), seen: true }, storyOf(2), storyOf(3)]
  expect(ReelPlace.before(beginning).among(stories, false).story?.id).toBe(id)
})

// An old list decides only if newer stories can't change the answer. When all in it are seen, an
// unseen one may still come, so there is no story yet; a highlight begins with its first
// regardless.
test.each([
  [{ isHighlight: false }, '(1) (2)', undefined],
  [{ isHighlight: false }, '(1) 2', '2'],
  [{ isHighlight: false, storyId: '3' }, '1 2', undefined],
  [{ isHighlight: true }, '(1) (2)', '1'],
])('with %o and an old list of %s it begins at once at %s', (beginning, old, id) => {
  // Parentheses mark a story as seen: `(1) 2` is a seen 1 and a new 2.
  const read = (text: string) => ({ id: text.replace(/\D/g, ''), seen: text.startsWith('(') }) as Story
  const place = ReelPlace.before(beginning).among(old.split(' ').map(read), false, false)
  expect(place.story?.id).toBe(id)
})
