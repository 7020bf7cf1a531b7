/*
 * Tests the chats from outside, through requests to a running service. Most of the work starts in
 * talk, which joins two members and opens a conversation between them, so that a test counts its
 * own messages alone. Requests under /control prepare what a member could not do directly, such as
 * writing many messages at once or changing someone's settings.
 */
import { expect, test } from 'vitest'
import { type Member, testService } from '../../testing'

const { ask, join, uploadPhoto } = testService()

interface Message {
  id: string
  text?: string
  updatedAt: string
}

async function talk() {
  const [anna, boris] = [await join(), await join()]
  const { id } = (await ask('POST', '/v1/chats/direct', anna, { userId: boris.id })).body
  // Without a given key each call is a new message; a test passes the same key twice to send a
  // repeat.
  const write = (as: Member, text: string, clientMessageId: string = crypto.randomUUID()) =>
    ask('POST', `/v1/chats/${id}/messages`, as, { text, clientMessageId })
  const see = async (as: Member) => (await ask('GET', `/v1/chats/${id}`, as)).body
  return { anna, boris, path: `/v1/chats/${id}`, write, see }
}

test('a repeated message is one, whatever its key, and ids and versions grow within a millisecond', async () => {
  const { anna, boris, path, write } = await talk()
  const again = crypto.randomUUID()
  const first = await write(anna, 'once', again)
  expect((await write(anna, 'once', again)).body).toEqual(first.body)
  // With the one message written above, the conversation holds 100, provided the repeat added
  // none.
  await ask('POST', '/control/messages', undefined, { from: boris.id, to: anna.id, count: 99 })
  const all: Message[] = []
  // The empty string asks for the first page without a cursor, and null ends the loop. At 30 a
  // page, 100 messages take four rounds, the last with 10.
  for (let before: string | null = ''; before !== null; ) {
    const page = await ask('GET', `${path}/messages${before && `?before=${before}`}`, boris)
    all.push(...page.body.items)
    before = page.body.nextCursor
  }
  expect(all).toHaveLength(100)
  // Newest first means falling ids, even where many messages were written within one millisecond.
  expect([...all].sort((a, b) => (a.id < b.id ? 1 : -1))).toEqual(all)
  expect(new Set(all.map(each => each.updatedAt)).size).toBe(100)
})

test('changes go on behind the last one that is known, corrected and deleted ones too', async () => {
  const { anna, boris, path, write } = await talk()
  const ids: string[] = await ask('POST', '/control/messages', undefined, {
    from: boris.id,
    to: anna.id,
    count: 150,
  }).then(({ body }) => body)
  const { id, updatedAt }: Message = (await write(anna, 'first')).body
  // Deleting gives the message a later updatedAt, which moves it behind the 150 others in the list
  // of changes.
  await ask('DELETE', `${path}/messages/${id}`, anna)
  const from = async (since: string, after = '') =>
    (await ask('GET', `${path}/messages/changes?since=${since}&after=${after}`, anna)).body
  const start = await from('2026-01-01T00:00:00Z')
  expect(start.items.map((each: Message) => each.id)).toEqual(ids.slice(0, 100))
  const last: Message = start.items.at(-1)
  // There are 151 changes: the first page took 100, so 51 are left, the deleted message among
  // them.
  const rest = await from(last.updatedAt, last.id)
  expect(rest).toMatchObject({ hasMore: false, items: { length: 51 } })
  // Asked from the moment of its writing, the deleted message comes alone: the 150 are older, and
  // its own update is later.
  expect((await from(updatedAt)).items).toMatchObject([{ id, deletedAt: expect.any(String) }])
})

test('the read mark only moves forward, and the other side sees it', async () => {
  const { anna, boris, path, write, see } = await talk()
  const ids = [(await write(anna, 'one')).body.id, (await write(anna, 'two')).body.id]
  expect(await see(boris)).toMatchObject({ unreadCount: 2, unreadRevision: 2 })
  // The newer message is marked first. The older one must then change nothing, so the revision
  // goes from 2 to 3 and not to 4.
  for (const messageId of [ids[1], ids[0]]) await ask('POST', `${path}/read`, boris, { messageId })
  expect(await see(boris)).toMatchObject({ unreadCount: 0, unreadRevision: 3 })
  expect(await see(anna)).toMatchObject({ peerLastReadMessageId: ids[1] })
})

// A row holds the end of the title, the settings for the reading member, and a body if that member
// blocks the writer instead. Under 'FOLLOWING' the writer is shut out because the reader does not
// follow them.
test.each<[string, object, object | undefined]>([
  ['who blocks', {}, { block: true }],
  ['who reads nobody', { messagesFrom: 'NOBODY' }, undefined],
  ['who reads those they follow', { messagesFrom: 'FOLLOWING' }, undefined],
])('a talk with one %s stays readable', async (_, fields, deed) => {
  const { anna, boris, path, write, see } = await talk()
  await write(anna, 'hello')
  if (deed) await ask('PUT', `/v1/blocks/${anna.id}`, boris)
  else await ask('PATCH', `/control/members/${boris.id}`, undefined, fields)
  expect(await see(anna)).toMatchObject({ canMessage: false, lastMessage: { text: 'hello' } })
  expect(await write(anna, 'are you there?')).toMatchObject({ status: 403, body: { code: 'cannot_message' } })
  expect((await ask('GET', `${path}/messages`, anna)).body.items).toHaveLength(1)
})

test('a photo serves one message of its owner, and only those who talk see it until that is deleted', async () => {
  const { anna, boris, path } = await talk()
  // The third member has the paid feature as well, so the 404 below comes from not being in the
  // conversation.
  const other = await join({ hasTavoPlus: true })
  const send = (photoId: string, clientMessageId: string = crypto.randomUUID()) =>
    ask('POST', `${path}/messages`, anna, { photoId, clientMessageId })
  const photoId = await uploadPhoto(anna)
  // This refusal comes before the photo is bound to a message, so the same photo can still be sent
  // further down.
  expect(await send(photoId)).toMatchObject({ status: 403, body: { code: 'tavo_plus_required' } })
  await ask('PATCH', `/control/members/${anna.id}`, undefined, { hasTavoPlus: true })
  const taken = { status: 404, body: { code: 'chat_photo_unavailable' } }
  expect(await send(await uploadPhoto(boris))).toMatchObject(taken)

  const once = crypto.randomUUID()
  const sent = await send(photoId, once)
  expect(sent).toMatchObject({ status: 200, body: { photo: { id: photoId, kind: 'IMAGE' } } })
  // The same key returns the stored message; a new key with the same photo is a second message and
  // is refused.
  expect((await send(photoId, once)).body.id).toBe(sent.body.id)
  expect(await send(photoId)).toMatchObject(taken)
  const access = (as: Member) => ask('GET', `/v1/media/${photoId}/access`, as).then(({ status }) => status)
  expect([await access(anna), await access(boris), await access(other)]).toEqual([200, 200, 404])
  // Deleting leaves an entry without its photoId, and with that the right of both members to see
  // the photo ends.
  await ask('DELETE', `${path}/messages/${sent.body.id}`, anna)
  expect(await access(boris)).toBe(404)
})

test('what a message passes on is as its reader may see it now', async () => {
  const { anna, boris, path } = await talk()
  const make = async (what: string, body: object): Promise<string> =>
    (await ask('POST', `/control/${what}`, undefined, { authorId: anna.id, count: 1, ...body })).body[0]
  const postId = await make('posts', { kind: 'photo' })
  // A lifetime of one millisecond: the reply is expected to show its story although that has run
  // out.
  const storyId = await make('stories', { lifetimeMs: 1 })
  const seen = async (as: Member) => {
    const { items } = (await ask('GET', `${path}/messages`, as)).body
    return items.map(({ post, story }: { post?: object; story?: object }) => post ?? story ?? null)
  }
  for (const content of [{ postId }, { storyId }])
    await ask('POST', '/control/messages', undefined, { from: anna.id, to: boris.id, ...content })
  const story = { id: storyId, isOwn: true, viewsCount: 0 }
  // The story was sent second and comes first, as messages are listed newest first.
  expect(await seen(anna)).toMatchObject([story, { id: postId, isOwn: true }])
  expect(await seen(boris)).toMatchObject([
    { id: storyId, isOwn: false },
    { id: postId, isOwn: false },
  ])
  // Once the post and the story are deleted, their messages stay in the list but have nothing left
  // to show.
  for (const thing of [`posts/${postId}`, `stories/${storyId}`])
    expect(await ask('DELETE', `/v1/${thing}`, anna)).toMatchObject({ status: 200 })
  expect(await seen(boris)).toEqual([null, null])
})
