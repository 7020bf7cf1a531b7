import { io } from 'socket.io-client'
import { afterEach, expect, test, vi } from 'vitest'
import { MediaRooms } from '../../kit/media_rooms/media_rooms'
import { type Member, testService } from '../../testing'

const published: { member: string; source: 'camera' | 'microphone' }[] = []
vi.spyOn(MediaRooms.prototype, 'published').mockImplementation(() => published)

const { ask, join, address } = testService()
const sockets: ReturnType<typeof io>[] = []
afterEach(async () => {
  for (const socket of sockets.splice(0)) socket.close()
  const usual = { hostAwayMs: 300_000, preparationMs: 60_000, playback: 'webrtc' }
  await ask('PUT', '/control/live', undefined, usual)
})

const start = (host: Member, fields: object = {}) =>
  ask('POST', '/v1/live', host, { title: 'Songs', protocol: 'presence-v1', visibility: 'PUBLIC', ...fields })

async function listen({ accessToken }: Member) {
  const socket = io(address(), {
    path: '/ws',
    transports: ['websocket'],
    auth: { token: accessToken },
    forceNew: true,
  })
  sockets.push(socket)
  await new Promise<void>(done => socket.on('connect', done))
  const heard: string[] = []
  socket.onAny((name, { streamId, stream, message, viewers }) =>
    heard.push(
      [name, message?.text, viewers, streamId ?? stream?.id ?? message?.streamId].filter(Boolean).join(' '),
    ),
  )
  return { heard, say: (name: string, payload: object) => socket.timeout(5000).emitWithAck(name, payload) }
}

/** A host whose camera has arrived, and what each of their phones may say. */
async function onAir(host: Member) {
  const { stream, connection } = (await start(host)).body
  const say = (what: string, connectionId: string | null = connection.connectionId, as = host) =>
    ask('POST', `/v1/live/${stream.id}/${what}`, as, { connectionId })
  published.push({ member: `${host.id}:${connection.connectionId}`, source: 'camera' })
  expect((await say('ready')).body).toEqual({ status: 'LIVE' })
  return { id: stream.id as string, connection, say }
}

test('a stream is there for others once its picture has arrived, and all of them hear of it', async () => {
  const [host, viewer, blocked] = [await join(), await join(), await join()]
  await ask('PUT', `/v1/follows/${host.id}`, viewer)
  await ask('PUT', '/v1/push/token', viewer, { token: 'local:phone', subscriptionAlerts: true })
  await ask('PUT', `/v1/blocks/${blocked.id}`, host)
  const [here, outside] = [await listen(viewer), await listen(blocked)]
  const { stream, connection } = (await start(host)).body
  const joining = (as: Member) => ask('POST', `/v1/live/${stream.id}/join?protocol=presence-v1`, as)
  const ready = () =>
    ask('POST', `/v1/live/${stream.id}/ready`, host, { connectionId: connection.connectionId })
  expect((await ready()).body).toEqual({ status: 'CREATED' })
  expect((await joining(viewer)).body).toMatchObject({ code: 'live_media_not_ready' })
  published.push({ member: `${host.id}:${connection.connectionId}`, source: 'camera' })
  expect((await ready()).body).toEqual({ status: 'LIVE' })
  expect((await joining(viewer)).body).toMatchObject({ playback: { kind: 'webrtc' }, onAir: false })
  expect((await joining(blocked)).status).toBe(404)
  expect((await joining(host)).body).toMatchObject({ code: 'live_hosting' })
  expect((await ask('GET', '/v1/live', viewer)).body.map((each: { id: string }) => each.id)).toContain(
    stream.id,
  )
  await vi.waitFor(() => expect(here.heard).toContain(`live:started ${stream.id}`))
  expect(outside.heard.join()).not.toContain(stream.id)
  const pushes = (await ask('GET', `/control/pushes?memberId=${viewer.id}`)).body
  expect(pushes).toMatchObject([{ data: { kind: 'live', streamId: stream.id, title: 'Songs' } }])
})

test('who watches is counted once, hears the others, and is refused what would be noise', async () => {
  const [host, viewer] = [await join(), await join()]
  const { id } = await onAir(host)
  const [phone, tablet] = [await listen(viewer), await listen(viewer)]
  for (const each of [phone, tablet])
    expect(await each.say('live:watch', { streamId: id, playbackReports: true })).toEqual({
      ok: true,
      viewers: 1,
    })
  const { chatAfter } = (await ask('GET', `/v1/live/${id}`, viewer)).body
  const say = (text: string) => ask('POST', `/v1/live/${id}/chat`, viewer, { text })
  const { body: message } = await say('Hello')
  expect((await say('Hello')).body).toMatchObject({ code: 'chat_repeat' })
  for (const text of ['2', '3', '4', '5']) await say(text)
  expect((await say('6')).body).toMatchObject({ code: 'chat_too_fast' })
  const { items } = (await ask('GET', `/v1/live/${id}/chat?after=${chatAfter}`, viewer)).body
  expect(items.map((each: { text: string }) => each.text)).toEqual(['5', '4', '3', '2', 'Hello'])
  expect(items.at(-1)).toEqual(message)
  await vi.waitFor(() => expect(tablet.heard).toContain(`live:chat Hello ${id}`))
})

test('the newest phone of a host is on air once it is ready, and the other can end nothing', async () => {
  const host = await join()
  const first = await onAir(host)
  const second = (await start(host, { title: 'Another' })).body
  expect(second).toMatchObject({ stream: { id: first.id, title: 'Songs' }, resumed: true })
  expect(second.connection.replacing).toBe(true)
  const { connectionId } = second.connection
  expect((await first.say('heartbeat')).body).toMatchObject({ status: 'LIVE', publishedSources: ['camera'] })
  published.push({ member: `${host.id}:${connectionId}`, source: 'camera' })
  await first.say('ready', connectionId)
  expect((await first.say('heartbeat')).body).toMatchObject({ code: 'live_elsewhere' })
  await first.say('end')
  expect((await first.say('heartbeat', connectionId)).body).toMatchObject({ status: 'LIVE' })
  await first.say('end', connectionId)
  expect((await first.say('heartbeat', connectionId)).body).toEqual({ status: 'ENDED', publishedSources: [] })
})

test('a stream waits for its host for a while', async () => {
  await ask('PUT', '/control/live', undefined, { hostAwayMs: 50, preparationMs: 0 })
  await ask('PUT', '/control/config', undefined, { live: { heartbeatIntervalMs: 20 } })
  const [host, viewer] = [await join(), await join()]
  const { stream, connection } = (await start(host)).body
  const ready = await ask('POST', `/v1/live/${stream.id}/ready`, host, {
    connectionId: connection.connectionId,
  })
  expect(ready.body).toMatchObject({ code: 'live_preparation_expired' })
  await vi.waitFor(async () =>
    expect((await ask('GET', `/v1/live/${stream.id}`, viewer)).body).toMatchObject({ status: 'ENDED' }),
  )
  await ask('PUT', '/control/config', undefined, { live: { heartbeatIntervalMs: 10_000 } })
})

test('whoever watches on another device has moved there', async () => {
  const [host, viewer] = [await join(), await join({ username: 'two_phones' })]
  const tablet: Member = (await ask('POST', '/control/logins', undefined, { username: 'two_phones' })).body
  const { id } = await onAir(host)
  const watch = (as: Member, back = '') => ask('POST', `/v1/live/${id}/join?protocol=presence-v1${back}`, as)
  await watch(viewer)
  await watch(tablet)
  expect((await watch(viewer, '&back=true')).body).toMatchObject({ code: 'live_elsewhere' })
  expect((await watch(tablet, '&back=true')).status).toBe(200)
  expect((await watch(viewer)).status).toBe(200)
})

test.each([
  ['tavo_plus_required', {}, { visibility: 'INVITE_ONLY' }],
  ['invalid_request', {}, { title: ' ' }],
])('a start is refused: %s', async (code, fields, wish) => {
  expect((await start(await join(fields), wish)).body).toMatchObject({ code })
})

test('a playlist leads to pieces of film, each under an address of its own, and ends with the stream', async () => {
  const [host, viewer] = [await join(), await join()]
  const { id, say } = await onAir(host)
  await ask('PUT', '/control/live', undefined, { playback: 'hls' })
  const { playback } = (await ask('POST', `/v1/live/${id}/join?protocol=presence-v1`, viewer)).body
  expect(playback.kind).toBe('hls')
  const read = async (url: string) => (await fetch(url)).text()
  const addresses = (list: string) => list.split('\n').filter(each => each.startsWith('http'))
  const [own] = addresses(await read(playback.url))
  const list = await read(own!)
  const pieces = addresses(list)
  expect(pieces).toHaveLength(6)
  expect(list).toContain('#EXT-X-DISCONTINUITY\n')
  expect(list).not.toContain('#EXT-X-ENDLIST')
  for (const [url, status] of [
    [pieces[0]!, 200],
    [list.match(/MAP:URI="(.*)"/)![1]!, 200],
    [pieces[0]!.replace(/\?.*/, ''), 403],
  ] as const)
    expect((await fetch(url)).status).toBe(status)
  await say('end')
  expect(await read(own!)).toContain('#EXT-X-ENDLIST')
})

test('watched time only grows, and nobody has watched for longer than there was something', async () => {
  const [host, viewer, other] = [await join(), await join(), await join()]
  const { id, say } = await onAir(host)
  const visitId = crypto.randomUUID()
  const report = (playedMs: number, as = viewer) =>
    ask('PUT', `/v1/live/${id}/visits/${visitId}`, as, { playedMs })
  const watched = async () =>
    (await ask('GET', `/control/live/watched?streamId=${id}&memberId=${viewer.id}`)).body.watchedMs
  await report(3)
  await report(2)
  expect(await watched()).toBe(3)
  expect((await report(5, other)).status).toBe(404)
  await say('end')
  expect((await report(3_600_000)).status).toBe(200)
  expect(await watched()).toBeLessThan(60_000)
})
