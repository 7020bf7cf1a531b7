/*
 * Drives the service through its HTTP paths to check publishing, editing and hashtag search. The
 * first test sets up a private author, an accepted follower and an outsider, tries drafts that
 * must each fail with a given code, then publishes one that passes and edits it. The second seeds
 * posts over a control path and compares what the two hashtag searches give a reader.
 */
import { expect, test } from 'vitest'
import { type Member, testService } from '../../testing'

const { ask, join, uploadPhoto } = testService()

const words = { hashtags: [], taggedUserIds: [] }

test('a post takes what its author has uploaded, and only people who may see it', async () => {
  const [author, friend, stranger] = [await join({ isPrivate: true }), await join(), await join()]
  // The author is private, so the follow stays a request until it is approved. Without both steps
  // the friend would stand where the stranger does.
  await ask('PUT', `/v1/follows/${author.id}`, friend)
  await ask('POST', `/v1/follows/requests/${friend.id}/approve`, author)
  const mediaIds = [await uploadPhoto(author)]
  // The draft is spread last, so a refusal replaces just the field it names and the rest stays
  // valid.
  const publish = (draft: object) => ask('POST', '/v1/posts', author, { ...words, mediaIds, ...draft })
  // The lengths lie one past what the accepted post below reaches: 31 letters against 30, 2001
  // against 2000.
  const refusals: [draft: object, code: string][] = [
    [{ mediaIds: [] }, 'invalid_request'],
    [{ mediaIds: [await uploadPhoto(stranger)] }, 'not_found'],
    [{ mediaIds: [await uploadPhoto(author, { isWhole: false })] }, 'media_processing'],
    [{ hashtags: ['two words'] }, 'invalid_request'],
    [{ hashtags: ['я'.repeat(31)] }, 'invalid_request'],
    [{ caption: 'a'.repeat(2001) }, 'invalid_request'],
    [{ taggedUserIds: [stranger.id] }, 'tag_cannot_see'],
  ]
  for (const [draft, code] of refusals) expect((await publish(draft)).body.code).toBe(code)

  // Each of these is one letter to people.
  const caption = '👨‍👩‍👧'.repeat(2000)
  // Each family is 8 UTF-16 units, so this caption has a length of 16000 and passes only where
  // such a family counts as one.
  const { body: post } = await publish({ caption, hashtags: ['я'.repeat(30)], taggedUserIds: [friend.id] })
  expect(post).toMatchObject({ caption, tags: [{ id: friend.id }], isOwn: true })
  expect((await ask('GET', '/v1/feed/following', friend)).body.items[0].id).toBe(post.id)

  await ask('PUT', `/v1/blocks/${stranger.id}`, author)
  // An edit starts from empty lists and nulls, so one that names only hashtags also clears the
  // caption and the friend's tag.
  const edit = (change: object) =>
    ask('PATCH', `/v1/posts/${post.id}`, author, { ...words, caption: null, location: null, ...change })
  // The block changes the code: the same stranger gave tag_cannot_see before it.
  expect((await edit({ taggedUserIds: [stranger.id] })).body.code).toBe('cannot_tag')
  expect((await edit({ hashtags: ['sea'] })).body).toMatchObject({
    hashtags: ['sea'],
    caption: null,
    tags: [],
  })
})

test('hashtags are found by how they begin, in any case, the most used first', async () => {
  const [author, hidden, reader] = [await join(), await join({ isPrivate: true }), await join()]
  const publish = (by: Member, count: number, ...hashtags: string[]) =>
    ask('POST', '/control/posts', undefined, { authorId: by.id, count, kind: 'photo', hashtags })
  // Case must not split a tag: 1 post with the capital and 2 without make 3, ahead of the 2 of the
  // other tag.
  await publish(author, 1, 'Ёлка_1')
  await publish(author, 2, 'ёлки')
  await publish(author, 2, 'ёлка_1')
  // With 5 posts this tag would come first, but the reader does not follow its private author, so
  // it must be missing.
  await publish(hidden, 5, 'ёлочка')
  const find = async (path: string, tag: string) =>
    (await ask('GET', `/v1/posts/${path}?tag=${encodeURIComponent(tag)}`, reader)).body.items
  expect(await find('hashtags', 'ЁЛ')).toEqual([
    { tag: 'ёлка_1', postsCount: 3 },
    { tag: 'ёлки', postsCount: 2 },
  ])
  expect(await find('hashtag', 'ёлкА_1')).toHaveLength(3)
})
