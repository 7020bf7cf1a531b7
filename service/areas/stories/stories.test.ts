/*
 * Tests stories, highlights and comments through the routes that the app uses, with the controls
 * preparing stories that could not be had otherwise, such as short-lived or much viewed ones. Each
 * test joins fresh members and asks as an author, a friend or a stranger, since most rules differ
 * by who asks.
 */
import { expect, test, vi } from 'vitest'
import { type Member, testService } from '../../testing'

const { ask, join, uploadPhoto } = testService()

const share = async ({ id: authorId }: Member, fields: object = {}): Promise<string[]> =>
  (await ask('POST', '/control/stories', undefined, { authorId, ...fields })).body
const idsIn = async (path: string, as: Member): Promise<string[]> =>
  (await ask('GET', `/v1${path}`, as)).body.map(({ id }: { id: string }) => id)

test('a story outlives its day in highlights, and goes with the last of them', async () => {
  const [author, friend] = [await join(), await join()]
  const [old, other] = await share(author, { count: 2, lifetimeMs: 60_000 })
  const { body: first } = await ask('POST', '/v1/highlights', author, { title: 'Sea', storyId: old })
  const { body: second } = await ask('POST', '/v1/highlights', author, { title: 'Sun', storyId: other })
  // Now the old story is in both highlights, and the second one holds both stories.
  await ask('PUT', `/v1/highlights/${second.id}/stories/${old}`, author)
  const stories = (as = friend) => idsIn(`/users/${author.id}/stories`, as)
  expect(await stories()).toEqual([old, other])
  // Only Date is faked, so requests and their timers go on as usual. The clock moves 61 seconds
  // on, one past the lifetime of the stories.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 61_000 })
  expect(await stories()).toEqual([])
  // The old story was put in later, yet comes first: the order is not that of putting in.
  expect(await idsIn(`/highlights/${second.id}/stories`, friend)).toEqual([old, other])
  const highlights = (await ask('GET', `/v1/users/${author.id}/highlights`, friend)).body
  expect(highlights).toMatchObject([
    { title: 'Sun', storiesCount: 2 },
    { title: 'Sea', storiesCount: 1 },
  ])

  // The friend can see the highlight, so the answer is 403 and not 404.
  expect((await ask('DELETE', `/v1/highlights/${first.id}`, friend)).status).toBe(403)
  // This was the only story in Sea, so that highlight vanishes, while the story lives on in Sun.
  await ask('DELETE', `/v1/highlights/${first.id}/stories/${old}`, author)
  expect(await idsIn(`/users/${author.id}/highlights`, friend)).toEqual([second.id])
  expect((await ask('POST', `/v1/stories/${old}/view`, friend)).status).toBe(200)
  await ask('DELETE', `/v1/highlights/${second.id}`, author)
  // No highlight keeps the story any more and its time is over, so it is gone.
  expect((await ask('POST', `/v1/stories/${old}/view`, friend)).status).toBe(404)
})

test('a comment is written once, and its viewers are the author’s business', async () => {
  const [author, friend, stranger] = [await join(), await join(), await join()]
  const [id] = await share(author, { viewers: 30 })
  const comment = { id: crypto.randomUUID(), text: 'First' }
  const write = (body: object) => ask('POST', `/v1/stories/${id}/comments`, friend, body)
  await write(comment)
  // The same id with other words, as if sent again: the first text stays and no second comment
  // appears.
  await write({ ...comment, text: 'Other words' })
  await write({ id: crypto.randomUUID(), text: 'Second' })
  const { body: page } = await ask('GET', `/v1/stories/${id}/comments`, stranger)
  expect(page.items.map(({ text }: { text: string }) => text)).toEqual(['Second', 'First'])
  const remove = (as: Member) => ask('DELETE', `/v1/stories/${id}/comments/${comment.id}`, as)
  // The stranger wrote neither the comment nor the story. The author of the story may remove the
  // comment, though the friend wrote it.
  expect((await remove(stranger)).status).toBe(403)
  expect((await remove(author)).status).toBe(200)

  expect((await ask('GET', `/v1/stories/${id}/viewers`, friend)).status).toBe(403)
  const viewers = (await ask('GET', `/v1/stories/${id}/viewers`, author)).body
  // Goes on from the cursor of the first page; the two pages together must hold all 30 viewers.
  const rest = (await ask('GET', `/v1/stories/${id}/viewers?cursor=${viewers.nextCursor}`, author)).body
  expect(viewers.items.length + rest.items.length).toBe(30)
  const [story] = (await ask('GET', `/v1/users/${author.id}/stories`, author)).body
  expect(story.viewsCount).toBe(30)
})

test('a story shows what its author has uploaded, to whom they may tag', async () => {
  const [author, friend, stranger] = [await join(), await join(), await join()]
  // Because of this block the author cannot tag the stranger below.
  await ask('PUT', `/v1/blocks/${stranger.id}`, author)
  const mediaId = await uploadPhoto(author)
  const publish = (as: Member, draft: object = {}) =>
    ask('POST', '/v1/stories', as, { mediaId, taggedUserIds: [], ...draft })
  // The photo is the author's upload, and for anybody else it counts as not found.
  expect((await publish(friend)).body.code).toBe('not_found')
  expect((await publish(author, { taggedUserIds: [stranger.id] })).body.code).toBe('cannot_tag')
  expect((await publish(author, { caption: 'a'.repeat(201) })).body.code).toBe('invalid_request')
  const { body: story } = await publish(author, { caption: 'Sea', taggedUserIds: [friend.id] })
  expect(story).toMatchObject({ caption: 'Sea', isOwn: true, viewsCount: 0, highlightIds: [] })
  // The tag must also reach the tagged friend, as the newest of their notifications.
  const { items } = (await ask('GET', '/v1/notifications?protocol=inbox-v3', friend)).body
  expect(items[0]).toMatchObject({ type: 'STORY_TAG', storyId: story.id })
})
