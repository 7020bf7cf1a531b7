/*
 * Checks when seen pictures are given up to make room. One picture and one file of the app are
 * stored, then withRoom runs a store that fails or succeeds as scripted; the picture may go, the
 * app's file must stay.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { memoryCaches } from '../builds/memory_caches'
import { albumOf, withRoom } from './seen_pictures'

beforeEach(() => void vi.stubGlobal('caches', memoryCaches('https://tavo.test')))

const pictures = async () => (await (await caches.open(albumOf('anna'))).keys()).length
const full = new DOMException('no', 'QuotaExceededError')

test.each<[string, answers: (Error | undefined)[], result: string, left: number]>([
  ['nothing goes while there is room', [undefined], 'stored', 1],
  ['on a full phone, seen pictures go', [new Error('told on', { cause: full }), undefined], 'stored', 0],
  ['what needs more than that is not stored', [full, full], 'QuotaExceededError', 0],
  ['another fault has nothing to do with them', [new TypeError()], 'TypeError', 1],
])('%s', async (_, answers, result, left) => {
  await (await caches.open(albumOf('anna'))).put('/face.jpg', new Response('a face'))
  await (await caches.open('build 1')).put('/index.html', new Response('the app'))
  const store = async () => {
    // Each call takes the next answer: an error is thrown, undefined lets the store succeed.
    const error = answers.shift()
    if (error) throw error
    return 'stored'
  }
  expect(await withRoom(store).catch(error => error.name)).toBe(result)
  // No answer left over shows that a full phone led to a second try.
  expect([await pictures(), answers.length]).toEqual([left, 0])
  expect(await caches.match('/index.html', { cacheName: 'build 1' })).toBeDefined()
})
