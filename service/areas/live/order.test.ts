/*
 * Drives the live stream endpoints as host, guest, moderator, viewer and staff, through requests
 * and a realtime connection. Each test begins with onAir, which picks a stream that has a guest,
 * signs these people in and returns a call helper bound to that stream. Requests then change who
 * may write or watch, and the outcome is read back from later answers, from the events a listening
 * phone has heard and from the notices in the inbox. Steps within a test build on each other, so
 * their order matters.
 */
import { expect, test, vi } from 'vitest'
import type { Member } from '../../testing'
import { testStreams } from './testing'

const { ask, join, listen } = testStreams()

/**
 * Logs in an existing member by username. The id is set after the spread, so it wins over an id in
 * the login's answer.
 */
const signIn = async ({ id, username }: { id: string; username: string }): Promise<Member> => ({
  ...(await ask('POST', '/control/logins', undefined, { username })).body,
  id,
})

/** A stream of somebody who is always on air, with everybody who may have a say there. */
async function onAir() {
  const streams = (await ask('GET', '/v1/live', await join())).body
  // A guest is required, since the guest role is signed in from the first entry of this list.
  const stream = streams.find((each: { guests: unknown[] }) => each.guests.length > 0)
  const id: string = stream.id
  const people = {
    host: await signIn(stream.host),
    guest: await signIn(stream.guests[0]),
    moderator: await join(),
    viewer: await join(),
    staff: await join({ permissions: ['streams.stop', 'sanctions.temporary'] }),
  }
  // Prefixes each path with this stream, so an empty path reads the stream itself as the given
  // member sees it.
  const call = (as: Member, method: string, path: string, body?: object) =>
    ask(method, `/v1/live/${id}${path}`, as, body)
  // Until this request the moderator is an ordinary member like the viewer; only the host can
  // appoint.
  await call(people.host, 'PUT', `/moderators/${people.moderator.id}`)
  // The people are returned twice: spread for tests that name them, and as one object for the test
  // that walks through all roles.
  return { id, ...people, people, call }
}

const notices = async (as: Member): Promise<{ kind: string }[]> =>
  (await ask('GET', '/v1/notifications?protocol=inbox-v3', as)).body.items.map(
    (each: { notice: object }) => each.notice,
  )

test('each door is open to those who may use it, and to nobody else', async () => {
  const { host, people, call } = await onAir()
  const somebody = await join()
  const line = (await call(somebody, 'POST', '/chat', { text: 'Hello' })).body
  // Reads, as the host, the state that the doors below can change, so that two snapshots can be
  // compared. Chat is reduced to whether the one line is still there.
  const known = async () => {
    const paths = ['/moderators', '/restrictions', '/chat', '']
    const [moderators, restrictions, chat, { status }] = await Promise.all(
      paths.map(async path => (await call(host, 'GET', path)).body),
    )
    const lines = chat.items.map((each: { id: string }) => each.id).includes(line.id)
    return { moderators, restrictions, lines, status }
  }
  const [keepers, stage] = [
    ['host', 'moderator'],
    ['host', 'guest'],
  ]
  // The rows run in order and share state: a mute is set before it is lifted, and the stream ends
  // last. In the ban row the moderator goes first and bans from this stream, then the host widens
  // that to all streams. This is why lifting the ban is open to the host alone in the next row:
  // the moderator would get 403 for a ban the host imposed.
  for (const [mayAsk, method, path, body] of [
    [keepers, 'GET', '/viewers'],
    [keepers, 'GET', '/moderators'],
    [keepers, 'GET', '/restrictions'],
    [keepers, 'POST', `/viewers/${somebody.id}/warning`, {}],
    [keepers, 'PUT', `/viewers/${somebody.id}/mute`, { minutes: 10 }],
    [keepers, 'DELETE', `/viewers/${somebody.id}/mute`],
    [['moderator', 'host'], 'PUT', `/viewers/${somebody.id}/ban`],
    [['host'], 'DELETE', `/viewers/${somebody.id}/ban`],
    [keepers, 'DELETE', `/chat/${line.id}`],
    [['host'], 'PUT', `/moderators/${somebody.id}`],
    [['host'], 'DELETE', `/moderators/${somebody.id}`],
    [stage, 'GET', '/speech'],
    [stage, 'PUT', '/speech', { all: true }],
    [stage, 'PUT', `/voiced/${somebody.id}`],
    [stage, 'DELETE', `/voiced/${somebody.id}`],
    [['staff'], 'POST', '/host/warning', {}],
    [['host', 'staff'], 'POST', '/end', { connectionId: null }],
  ] as [string[], string, string, object?][]) {
    const before = await known()
    // Those who may not ask go first, while the snapshot is fresh. Role and path are part of the
    // compared value so that a failure names the door.
    for (const [role, member] of Object.entries(people))
      if (!mayAsk.includes(role))
        expect([role, path, (await call(member, method, path, body)).status]).toEqual([role, path, 403])
    // A 403 alone would not show that nothing happened, so the state must be unchanged too.
    expect(await known()).toEqual(before)
    // Every permitted role repeats the same request, so a second deletion of the same line must
    // also answer 200.
    for (const role of mayAsk) {
      const { status } = await call(people[role as keyof typeof people], method, path, body)
      expect([role, path, status]).toEqual([role, path, 200])
    }
  }
  expect((await known()).status).toBe('ENDED')
  // Notices come newest first: the staff's warning was sent a row before the end of the stream.
  expect(await notices(host)).toMatchObject([{ kind: 'LIVE_STOPPED' }, { kind: 'LIVE_WARNING' }])
})

test('what a host or moderator decides holds at once, and the member hears of it', async () => {
  const { id, host, moderator, viewer, call } = await onAir()
  const phone = await listen(viewer)
  const watch = () => phone.say('live:watch', { streamId: id, playbackReports: true })
  expect(await watch()).toEqual({ ok: true, viewers: expect.any(Number) })
  const on = (member: Member, what: string) => `/viewers/${member.id}/${what}`
  const say = async (text: string) => (await call(viewer, 'POST', '/chat', { text })).body
  const mine = async () => (await call(viewer, 'GET', '')).body

  const line = await say('One')
  const row = (await call(host, 'GET', '/viewers')).body
  // The host is left out of the viewers, and the one line said so far counts as one message.
  expect(row).toMatchObject({ items: [{ id: viewer.id }], activity: { [viewer.id]: { messages: 1 } } })
  await call(moderator, 'DELETE', `/chat/${line.id}`)
  await call(moderator, 'POST', on(viewer, 'warning'), {})
  await call(moderator, 'PUT', on(viewer, 'mute'), { minutes: 10 })
  expect(await say('Two')).toMatchObject({ code: 'live_muted' })
  expect((await mine()).mute).toEqual({ until: expect.any(String) })
  // A second mute replaces the first: ten minutes become the rest of the stream, shown as null.
  await call(moderator, 'PUT', on(viewer, 'mute'), { minutes: null })
  expect((await mine()).mute).toEqual({ until: null })
  await call(moderator, 'DELETE', on(viewer, 'mute'))
  expect(await say('Two')).toMatchObject({ text: 'Two' })

  await call(moderator, 'PUT', on(viewer, 'ban'))
  expect(await mine()).toMatchObject({ code: 'live_banned' })
  expect((await call(host, 'GET', '/viewers')).body.items).toEqual([])
  // The ban has turned the viewer out, and watching again is refused as well.
  expect(await watch()).toMatchObject({ ok: false })
  const streams = (await ask('GET', '/v1/live', viewer)).body.map((each: { id: string }) => each.id)
  expect(streams).not.toContain(id)
  await call(moderator, 'DELETE', on(viewer, 'ban'))
  expect((await mine()).status).toBe('LIVE')

  // Events arrive on their own time, hence the retries. The pattern drops viewer counts, arrivals
  // and plain chat lines, but its space after "chat" lets "live:chat:deleted" through. The closing
  // "started" comes from lifting the ban, which opens the running stream to the viewer again.
  await vi.waitFor(() =>
    expect(phone.heard.filter(each => /^live:(?!viewers|arrival|chat )/.test(each))).toEqual(
      ['chat:deleted', 'warned', 'muted', 'muted', 'unmuted', 'banned', 'started'].map(
        each => `live:${each} ${id}`,
      ),
    ),
  )
  // The same story backwards, since the inbox lists the newest first. The deleted line leaves no
  // notice.
  const kinds = ['UNBAN', 'BAN', 'UNMUTE', 'MUTE', 'MUTE', 'WARNING']
  expect((await notices(viewer)).map(({ kind }) => kind)).toEqual(kinds.map(each => `LIVE_${each}`))
})

test('whoever is muted by the staff stays so, whatever a moderator decides', async () => {
  const { id, moderator, viewer, call } = await onAir()
  const phone = await listen(viewer)
  // One hour, which outlasts the single minute the moderator sets below.
  const sanction = { memberId: viewer.id, type: 'MUTE', reason: 'Spam', endsInMs: 3_600_000 }
  await ask('POST', '/control/sanctions', undefined, sanction)
  const { mute } = (await call(viewer, 'GET', '')).body
  const told: string[] = []
  // Both the shorter mute and its removal must be announced as "live:muted" with the staff's end,
  // since that mute still holds. After the second round the phone has heard two such events and no
  // "live:unmuted".
  for (const [method, body] of [['PUT', { minutes: 1 }], ['DELETE']] as const) {
    await call(moderator, method, `/viewers/${viewer.id}/mute`, body)
    told.push(`live:muted ${id}`)
    await vi.waitFor(() => expect(phone.heard.filter(each => /^live:(un)?mute/.test(each))).toEqual(told))
    expect(phone.news['live:muted']).toMatchObject(mute)
  }
})

test('a host closes all their streams to somebody, and a moderator cannot open them', async () => {
  const { host, moderator, viewer, call } = await onAir()
  const [ban, shutOut] = [`/viewers/${viewer.id}/ban`, `/v1/live/bans/${viewer.id}`]
  const scopes = async () =>
    (await call(host, 'GET', '/restrictions')).body.map((each: { scope: string }) => each.scope)
  await call(moderator, 'PUT', ban)
  // A moderator's ban covers this stream only, so the host's list of people shut out everywhere
  // does not show it.
  expect([await scopes(), (await ask('GET', shutOut, host)).body]).toEqual([['stream'], { banned: false }])
  await call(host, 'PUT', ban)
  // The host's ban takes the place of the moderator's, so there is one entry and not two.
  expect([await scopes(), (await ask('GET', shutOut, host)).body]).toEqual([['host'], { banned: true }])
  expect((await call(moderator, 'DELETE', ban)).status).toBe(403)
  const running = async () => (await ask('GET', `/v1/live/hosts/${host.id}`, viewer)).body.stream
  // To a banned member the host looks as if they were not on air.
  expect(await running()).toBeNull()
  await ask('DELETE', shutOut, host)
  expect(await running()).toMatchObject({ host: { id: host.id } })
})

test('nobody restricts the host or a moderator, and whoever becomes one is free', async () => {
  const { host, moderator, viewer, call } = await onAir()
  for (const member of [host, moderator])
    for (const by of [host, moderator])
      for (const what of ['mute', 'ban'] as const) {
        // Four pairs, self included, times two kinds make eight refusals. The ban route ignores
        // the body, so both kinds can send the same one.
        const answer = await call(by, 'PUT', `/viewers/${member.id}/${what}`, { minutes: null })
        expect(answer).toMatchObject({ status: 409, body: { code: 'live_moderates' } })
      }
  await call(moderator, 'PUT', `/viewers/${viewer.id}/ban`)
  await call(host, 'PUT', `/moderators/${viewer.id}`)
  // The appointment itself has lifted the ban; nobody asked for that separately.
  expect((await call(viewer, 'GET', '')).body).toMatchObject({ canModerateChat: true, mute: null })
  const restrictions = (await call(viewer, 'GET', '/restrictions')).body
  expect(restrictions.filter((each: { user: Member }) => each.user.id === viewer.id)).toEqual([])
})

test('whoever may not know of a stream is no moderator of it, and stays as they were', async () => {
  const { host, viewer, call } = await onAir()
  const known = async () =>
    Promise.all(['/moderators', '/restrictions'].map(async path => (await call(host, 'GET', path)).body))
  // The ban gives the comparison something to lose: an appointment that lifted restrictions before
  // its lookups would show here.
  await call(host, 'PUT', `/viewers/${viewer.id}/ban`)
  await ask('PUT', `/v1/blocks/${viewer.id}`, host)
  const before = await known()
  for (const id of [viewer.id, 'nobody'])
    expect((await call(host, 'PUT', `/moderators/${id}`)).status).toBe(404)
  expect(await known()).toEqual(before)
})

test('whom the host has blocked is no moderator any more, also when they are let back', async () => {
  const { host, moderator, call } = await onAir()
  const mayKeepOrder = async () => (await call(moderator, 'GET', '')).body.canModerateChat
  expect(await mayKeepOrder()).toBe(true)
  await ask('PUT', `/v1/blocks/${moderator.id}`, host)
  const moderators: Member[] = (await call(host, 'GET', '/moderators')).body
  expect(moderators.map(({ id }) => id)).not.toContain(moderator.id)
  await ask('DELETE', `/v1/blocks/${moderator.id}`, host)
  // Unblocking restores access but not the role; the host would have to appoint them again.
  expect(await mayKeepOrder()).toBe(false)
})
