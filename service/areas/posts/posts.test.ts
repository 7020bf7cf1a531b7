/*
 * Checks over HTTP how posts are paged, hidden, pinned, viewed and dismissed. Each test joins
 * members of its own and publishes through the control route, which returns ids from oldest to
 * newest, so the expectations reverse them where a list is newest first.
 */
import { expect, test } from 'vitest'
import { type Member, testService } from '../../testing'

const { ask, join } = testService()
const publish = async (author: Member, count: number, more: object = {}): Promise<string[]> =>
  (await ask('POST', '/control/posts', undefined, { authorId: author.id, count, kind: 'photo', ...more }))
    .body

test('a profile is read in both directions from any of its posts', async () => {
  const [author, reader] = [await join(), await join()]
  // After the reverse, ids[0] is the newest of the 45 and ids[44] the oldest.
  const ids = (await publish(author, 45)).reverse()
  const from = async (query: string) => {
    const { body } = await ask('GET', `/v1/users/${author.id}/posts?${query}`, reader)
    return { ids: body.items.map((each: Member) => each.id), next: body.nextCursor }
  }
  const older = await from(`cursor=${ids[22]}`)
  // A page holds 20 and leaves out the post it starts from: after 22 come 23 to 42, then 43 and 44
  // as the last page.
  expect(older).toEqual({ ids: ids.slice(23, 43), next: expect.any(String) })
  expect(await from(`cursor=${older.next}`)).toEqual({ ids: ids.slice(43), next: null })
  const newer = await from(`cursor=${ids[22]}&direction=newer`)
  // In the other direction the nearest comes first: 21 down to 2, then 1 and 0.
  expect(newer.ids).toEqual(ids.slice(2, 22).reverse())
  expect(await from(`cursor=${newer.next}&direction=newer`)).toEqual({ ids: [ids[1], ids[0]], next: null })
})

test('a private account shows its posts to nobody else', async () => {
  const [author, reader] = [await join({ isPrivate: true }), await join()]
  // Being tagged does not open a private account: the reader's own list of tagged posts stays
  // empty as well.
  const [id] = await publish(author, 1, { tagged: [reader.id] })
  expect((await ask('GET', `/v1/posts/${id}`, reader)).status).toBe(404)
  for (const path of [`users/${author.id}/posts`, `users/${reader.id}/tagged`])
    expect((await ask('GET', `/v1/${path}`, reader)).body.items).toEqual([])
  expect((await ask('GET', `/v1/posts/${id}`, author)).body).toMatchObject({ id, isOwn: true })
})

test('three pins, one view for each look, and what does not interest stays away', async () => {
  const [author, reader] = [await join(), await join()]
  const ids = await publish(author, 4, { kind: 'video' })
  // The four requests run at once, so which of them meets the limit is open; sorting the statuses
  // leaves that aside.
  const pins = await Promise.all(ids.map(id => ask('PUT', `/v1/posts/${id}/pin`, author)))
  expect(pins.map(each => each.status).sort()).toEqual([200, 200, 200, 409])
  const say = (type: string) => ({ events: [{ postId: ids[0], type }] })
  // The second impression by the same reader adds no view, and the last event takes ids[0] out of
  // the reader's reels.
  for (const type of ['IMPRESSION', 'IMPRESSION', 'NOT_INTERESTED'])
    await ask('POST', '/v1/feed/events', reader, say(type))
  expect((await ask('GET', `/v1/posts/${ids[0]}`, reader)).body.viewsCount).toBe(1)
  const reels = (await ask('GET', '/v1/feed/reels', reader)).body.items
  expect(reels.slice(0, 3).map((each: Member) => each.id)).toEqual(ids.slice(1).reverse())
})
