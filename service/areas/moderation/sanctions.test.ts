/*
 * Tests what a sanction does to its member from outside, over HTTP and a socket. Sanctions are
 * imposed through a control route and lifted by an admin through the moderation route, and the
 * same request is repeated in between to see its answer change. The author and the admin are
 * shared by the tests, while whoever is sanctioned joins anew in each, so that no sanction carries
 * over.
 */
import { io } from 'socket.io-client'
import { beforeAll, expect, test, vi } from 'vitest'
import { type Member, testService } from '../../testing'

const { ask, join, uploadPhoto, address } = testService()

/**
 * Both are undefined until `beforeAll` has run, so they may be read only inside tests and what
 * these call.
 */
let [author, admin]: Member[] = []
beforeAll(async () => {
  author = await join()
  admin = (await ask('POST', '/control/logins', undefined, { username: 'viktor.yartsev' })).body
})

/**
 * Without `endsInMs` in `more` the sanction has no end. The id that comes back is what lifting it
 * takes.
 */
const sanction = async (member: Member, type: string, more: object = {}): Promise<string> =>
  (await ask('POST', '/control/sanctions', undefined, { memberId: member.id, type, reason: 'Spam', ...more }))
    .body.id

/** Everything that a member could write under, or in another way than before. */
async function places(as: Member) {
  const make = async (what: string, body: object) =>
    (await ask('POST', `/control/${what}`, undefined, body)).body
  const of = ({ id: authorId }: Member) => ({ authorId, count: 1 })
  // The row for a corrected message looks for `line` in this chat, so both must be between the
  // same two members.
  const chat = (await ask('POST', '/v1/chats/direct', as, { userId: author!.id })).body.id
  const [line] = await make('messages', { from: as.id, to: author!.id })
  const [story] = await make('stories', of(author!))
  const [post] = await make('posts', { ...of(author!), kind: 'photo' })
  // No stream is started here: the service must already have one live that this member can see.
  const [stream] = (await ask('GET', '/v1/live', as)).body
  const [own] = await make('posts', { ...of(as), kind: 'photo' })
  return {
    chat,
    line,
    story,
    post,
    own,
    live: stream.id,
    photo: await uploadPhoto(as),
    id: crypto.randomUUID(),
  }
}

type Places = Awaited<ReturnType<typeof places>>
const text = 'Sea'
const words = { hashtags: [], taggedUserIds: [] }

// `write` is a function because the ids in its path and body exist only once `places` has run for
// that row's member.
test.each<[what: string, method: string, write: (at: Places) => [path: string, body: object]]>([
  ['a message', 'POST', at => [`chats/${at.chat}/messages`, { text, clientMessageId: at.id }]],
  ['a corrected message', 'PATCH', at => [`chats/${at.chat}/messages/${at.line}`, { text }]],
  ['an answer', 'POST', at => ['chats/story-answers', { text, clientMessageId: at.id, storyId: at.story }]],
  ['a comment under a story', 'POST', at => [`stories/${at.story}/comments`, { text, id: at.id }]],
  ['a comment', 'POST', at => [`posts/${at.post}/comments`, { text }]],
  ['a line in a live chat', 'POST', at => [`live/${at.live}/chat`, { text }]],
  ['a post', 'POST', at => ['posts', { ...words, mediaIds: [at.photo] }]],
  ['a new caption', 'PATCH', at => [`posts/${at.own}`, { ...words, caption: text, location: null }]],
  ['a story', 'POST', at => ['stories', { mediaId: at.photo, taggedUserIds: [] }]],
])('nobody sends %s while muted', async (_, method, write) => {
  const member = await join()
  // The places are made before the first mute, because chat and photo are created in the member's
  // own name.
  const [path, body] = write(await places(member))
  // The same body goes out three times, ids included, so a refused attempt must not use anything
  // up.
  const send = () => ask(method, `/v1/${path}`, member, body)
  // Two mutes overlap, and the refusal must name the end of the longer: null while the endless one
  // is in force, then a time once only the 60 seconds are left.
  const short = await sanction(member, 'MUTE', { endsInMs: 60_000 })
  const long = await sanction(member, 'MUTE')
  expect(await send()).toMatchObject({ status: 403, body: { code: 'muted', until: null } })
  await ask('DELETE', `/v1/moderation/sanctions/${long}`, admin)
  expect(await send()).toMatchObject({ status: 403, body: { until: expect.any(String) } })
  await ask('DELETE', `/v1/moderation/sanctions/${short}`, admin)
  // Neither a warning nor a ban from streaming may keep a member from writing.
  for (const type of ['WARNING', 'STREAM_BAN']) await sanction(member, type)
  expect((await send()).status).toBe(200)
})

test('who may not go live hears until when', async () => {
  const host = await join()
  await sanction(host, 'STREAM_BAN', { endsInMs: 60_000 })
  const wish = { title: 'Songs', protocol: 'presence-v1', visibility: 'PUBLIC' }
  const refused = { status: 403, body: { code: 'stream_banned', until: expect.any(String) } }
  expect(await ask('POST', '/v1/live', host, wish)).toMatchObject(refused)
})

test('who is banned hears it before all their logins end, and may come back when it is lifted', async () => {
  const email = 'gone@tavo.test'
  const member = await join({ email })
  // Without reconnection a closed socket stays closed, and `heard` gets no events from a later
  // connection.
  const socket = io(address(), {
    ...{ path: '/ws', transports: ['websocket'], auth: { token: member.accessToken } },
    reconnection: false,
  })
  // Both handlers write to one list, which is what makes the order of the events testable.
  const heard: string[] = []
  socket.on('moderation:sanction', ({ sanction: { type } }) => heard.push(type))
  socket.on('disconnect', () => heard.push('disconnect'))
  // The ban has to wait for the connection, or its event could go out before the socket is there
  // to hear it.
  await new Promise(resolve => socket.on('connect', () => resolve(undefined)))

  const id = await sanction(member, 'BAN', { endsInMs: 3_600_000 })
  await vi.waitFor(() => expect(heard).toEqual(['BAN', 'disconnect']))
  expect((await ask('GET', '/v1/users/me', member)).status).toBe(401)
  const refresh = () => ask('POST', '/v1/auth/refresh', undefined, { refreshToken: member.refreshToken })
  // The code is asked for while the ban is in force: the refusal comes only when the code is used.
  await ask('POST', '/v1/auth/code', undefined, { email })
  const { code } = (await ask('GET', `/control/mail?to=${email}`)).body
  const signIn = () => ask('POST', '/v1/auth/verify', undefined, { email, code, platform: 'android' })
  const why = { code: 'banned', until: expect.any(String), reason: { kind: 'staff', text: 'Spam' } }
  for (const refused of [await refresh(), await signIn()])
    expect(refused).toMatchObject({ status: 403, body: why })

  await ask('DELETE', `/v1/moderation/sanctions/${id}`, admin)
  // Lifting the ban does not revive old logins: the refresh token now gets 401 instead of 403. The
  // code from before, refused once, still signs the member in.
  expect((await refresh()).status).toBe(401)
  expect((await signIn()).body.status).toBe('authorized')
})
