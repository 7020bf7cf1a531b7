/*
 * Plays calls through the HTTP interface of a test service, from the first ring to the traces left
 * in histories, chat and pushes. Most tests begin with ring, in which a new member anna calls a
 * new member boris, and then act as either of them through its helpers. Limits are shortened
 * through the config control where a call has to end by itself, and set back afterwards; timers
 * that already run keep the length they started with.
 */
import { expect, test, vi } from 'vitest'
import { type Member, testService } from '../../testing'

const { ask, join, address } = testService()

const protocol = 'presence-v1'
/**
 * Only the named limits change, since the config merges the fields of a section.
 */
const configure = (calls: object) => ask('PUT', '/control/config', undefined, { calls })
/**
 * By default vi.waitFor gives up after one second.
 */
const patience = { timeout: 10_000 }
const usual = { ringTimeoutMs: 45_000, heartbeatIntervalMs: 10_000 }
const call = (caller: Member, { id: userId }: Member, kind = 'AUDIO') =>
  ask('POST', '/v1/calls', caller, { userId, kind, protocol })

/** Two members, what either asks of the call between them, and what is left of it. */
async function ring(kind = 'AUDIO') {
  const [anna, boris] = [await join(), await join()]
  // Boris gets two phones, which pushed tells apart by how their tokens begin.
  for (const [token, member] of Object.entries({ 'local:phone': boris, '{"push.apple.com":""}': boris }))
    await ask('PUT', '/v1/push/token', member, { token, subscriptionAlerts: true })
  const { call: made, connection } = (await call(anna, boris, kind)).body
  const say = (as: Member, what: string, body?: object) =>
    ask('POST', `/v1/calls/${made.id}/${what}`, as, body)
  const see = async (as: Member) => (await ask('GET', `/v1/calls/${made.id}`, as)).body
  // Read from the chat list of boris, where the ended call is the last message of the
  // conversation.
  const left = async () => {
    const { items } = (await ask('GET', '/v1/chats', boris)).body
    return { ...items[0]?.lastMessage.record, unread: items[0]?.unreadCount }
  }
  // One line for each push. A push of kind 'call' has no status, which leaves two spaces in 'call
  // Android'.
  const pushed = async () =>
    (await ask('GET', `/control/pushes?memberId=${boris.id}`)).body.map(
      ({ token, data }: { token: string; data: Record<string, string> }) =>
        `${data.kind} ${data.status ?? ''} ${token.startsWith('local') ? 'Android' : 'iPhone'}`,
    )
  return { anna, boris, id: made.id, connection, say, see, left, pushed }
}

test('a call rings, is taken, and stands in both histories and in the conversation', async () => {
  const { anna, boris, id, connection, say, see, left, pushed } = await ring('VIDEO')
  expect(connection).toEqual({
    url: address(),
    token: expect.any(String),
    connectionId: expect.any(String),
    replacing: false,
  })
  const { items } = (await ask('GET', '/v1/calls/ringing', boris)).body
  expect(items).toMatchObject([{ call: { id, kind: 'VIDEO', status: 'RINGING', caller: { id: anna.id } } }])
  const taken = (await say(boris, 'accept', { protocol })).body
  expect(taken).toMatchObject({ call: { status: 'ACTIVE' }, connection: { replacing: false } })
  for (const [member, { connectionId }] of [
    [anna, connection],
    [boris, taken.connection],
  ])
    expect((await say(member, 'ready', { connectionId })).status).toBe(200)
  // One side is enough: when the counting device of either member hangs up, the call is over.
  await say(anna, 'hangup', { connectionId: connection.connectionId })
  for (const member of [anna, boris]) {
    expect((await ask('GET', '/v1/calls', member)).body.items).toEqual([await see(member)])
    expect(await see(member)).toMatchObject({ status: 'ENDED', answeredAt: expect.any(String) })
  }
  // The duration is rounded down to whole seconds, so a call this short is stored with 0 and not
  // without a duration.
  expect(await left()).toMatchObject({ callId: id, status: 'ENDED', durationSeconds: 0, unread: 0 })
  // Acceptance is pushed to the Android phone alone; the next test shows that a missed call
  // reaches the iPhone as well.
  expect(await pushed()).toEqual(['call  Android', 'call  iPhone', 'call_over ACTIVE Android'])
})

// In the first case the ringing ends after 50 ms, long before silence would count at 3.5 * 10_000
// ms. In the second the caller sends no heartbeat and is lost after 3.5 * 20 = 70 ms, while the
// ringing could go on for 45 seconds.
test.each([
  ['MISSED', 'nobody answers', { ringTimeoutMs: 50 }],
  ['CANCELLED', 'the caller falls silent', { heartbeatIntervalMs: 20 }],
])('a call is %s when %s, which also an iPhone hears', async (status, _, limits) => {
  // The limits must be set before the call is made, because its timers read them when they start.
  await configure(limits)
  const { see, boris, left, pushed } = await ring()
  await vi.waitFor(async () => expect(await see(boris)).toMatchObject({ status }), patience)
  // The next case relies on this: with 50 ms of ringing left in place, its call would end as
  // MISSED.
  await configure(usual)
  expect(await left()).toMatchObject({ status, unread: 1 })
  // The first two pushes are the ringing itself, one for each phone.
  expect((await pushed()).slice(2)).toEqual([`call_over ${status} Android`, `call_over ${status} iPhone`])
})

// With heartbeats of 100 ms a silent device is lost after 350 ms. Anna's requests keep renewing
// her own timer, so it is the silence of boris that ends the call.
test('a call that was taken is over when either falls silent, and not before', async () => {
  await configure({ heartbeatIntervalMs: 100 })
  const { anna, boris, connection, say, see } = await ring()
  await say(boris, 'accept', { protocol })
  const heartbeat = () => say(anna, 'heartbeat', { connectionId: connection.connectionId })
  // Both connections exist by now, and renewing a timer keeps its first length of 350 ms.
  await configure(usual)
  // A heartbeat is answered even after the end, which is how the app learns of it.
  await vi.waitFor(async () => expect((await heartbeat()).body.status).toBe('ENDED'), patience)
  const { answeredAt, endedAt } = await see(anna)
  // The timer of boris starts just before answeredAt is set, so about 350 ms are expected; 300
  // leaves room for rounding and delays.
  expect(Date.parse(endedAt) - Date.parse(answeredAt)).toBeGreaterThanOrEqual(300)
})

test('a second device takes the call over once it is ready, and the first one can end nothing more', async () => {
  const { anna, boris, say, see } = await ring()
  const accept = async (): Promise<{ connectionId: string; replacing: boolean }> =>
    (await say(boris, 'accept', { protocol })).body.connection
  const phone = await accept()
  // Both come while the phone counts, so they only wait: the call stays with the phone until one
  // of them is ready.
  const [tablet, other] = [await accept(), await accept()]
  expect([phone, tablet, other].map(each => each.replacing)).toEqual([false, true, true])
  await say(boris, 'abandon', other)
  const beat = async ({ connectionId }: { connectionId: string }) =>
    (await say(boris, 'heartbeat', { connectionId })).body
  expect(await beat(phone)).toMatchObject({ status: 'ACTIVE' })
  await say(boris, 'ready', { connectionId: tablet.connectionId })
  // Once the tablet is ready the phone counts as replaced, and its next heartbeat is refused.
  expect(await beat(phone)).toMatchObject({ code: 'call_elsewhere' })
  // Hanging up a replaced device removes only its own connection.
  await say(boris, 'hangup', { connectionId: phone.connectionId })
  expect(await see(anna)).toMatchObject({ status: 'ACTIVE' })
  await say(boris, 'hangup', { connectionId: tablet.connectionId })
  expect(await see(anna)).toMatchObject({ status: 'ENDED' })
  expect(await say(boris, 'accept', { protocol })).toMatchObject({ body: { code: 'call_not_ringing' } })
})

// Each case prepares its own obstacle: a setting, a block, a call that already rings at boris, or
// one that anna has begun. A ringing call makes both of its sides busy.
test.each<[string, object, (anna: Member, boris: Member) => Promise<unknown>]>([
  ['calls_not_allowed', { callsFrom: 'NOBODY' }, async () => {}],
  ['calls_not_allowed', {}, (anna, boris) => ask('PUT', `/v1/blocks/${anna.id}`, boris)],
  ['user_busy', {}, async (_, boris) => call(await join(), boris)],
  ['already_in_call', {}, async anna => call(anna, await join())],
])('a call is refused: %s %j', async (code, fields, prepare) => {
  const [anna, boris] = [await join(), await join(fields)]
  await prepare(anna, boris)
  expect(await call(anna, boris)).toMatchObject({ status: 409, body: { code } })
})

// The block ends every running call between the two. Signing out ends the login that the counting
// connection of boris belongs to. As the call was accepted, the status is ENDED and not CANCELLED.
test.each<[string, (of: Awaited<ReturnType<typeof ring>>) => Promise<unknown>]>([
  ['blocks the caller', ({ anna, boris }) => ask('PUT', `/v1/blocks/${anna.id}`, boris)],
  ['signs out', ({ boris }) => ask('DELETE', `/control/logins?memberId=${boris.id}`)],
])('a call is over when one of them %s', async (_, part) => {
  const talk = await ring()
  await talk.say(talk.boris, 'accept', { protocol })
  await part(talk)
  expect(await talk.see(talk.anna)).toMatchObject({ status: 'ENDED' })
})

test('a notification declines its call without a login, once', async () => {
  const { anna, boris, id, say, see } = await ring()
  const [{ declineToken }] = (await ask('GET', '/v1/calls/ringing', boris)).body.items
  const decline = (token?: string) =>
    ask('POST', `/v1/calls/${id}/decline`, undefined, token ? { declineToken: token } : {})
  // No token, a wrong token and the caller herself all get the same 404, and the call rings on.
  expect([await decline(), await decline('another'), await say(anna, 'decline')]).toMatchObject(
    Array(3).fill({ status: 404 }),
  )
  expect(await see(boris)).toMatchObject({ status: 'RINGING' })
  expect(await decline(declineToken)).toMatchObject({ status: 200 })
  expect(await see(boris)).toMatchObject({ status: 'DECLINED' })
  // The declined call no longer makes either of them busy, so anna can call again at once.
  const again = (await call(anna, boris)).body.call.id
  // The second call has a token of its own, so the old one leaves it ringing.
  await ask('POST', `/v1/calls/${again}/decline`, undefined, { declineToken })
  expect((await ask('GET', `/v1/calls/${again}`, boris)).body).toMatchObject({ status: 'RINGING' })
})
