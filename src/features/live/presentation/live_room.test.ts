/*
 * Plays the live room and its chat against a scripted network and a scripted realtime service,
 * with fake time. `openStream` builds the scene and hands out `world`, which holds what the
 * network will answer next. A test changes `world` first, then tells an event or cuts the line,
 * lets time pass, and reads the room and the chat lines from the scope. That order matters, since
 * a reading takes whatever `world` holds when its request arrives.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import type { ParcelKind } from '@/core/outbox/parcel'
import { parcelKindsProvider } from '@/core/outbox/parcel_kinds'
import { sendingProvider } from '@/core/outbox/sending'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { Page } from '@/platform/navigation/page'
import {
  liveChatProvider,
  liveLineParcels,
  liveLinesProvider,
  liveWordsProvider,
} from '../chat/presentation/live_lines'
import { liveRoomProvider } from './live_room'
import { openStreamsProvider } from './open_streams'
import { saidLinesProvider } from './said_lines'

// The fake clock has to stand before `openStream` runs: its waits end only when `pass` moves that
// clock.
beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => void vi.useRealTimers())

/**
 * The asynchronous form also lets promises settle between timers, so requests started by one timer
 * can be answered before the next one fires.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

const time = '2027-01-01T00:00:00.000Z'
const host = { id: 'nino', displayName: 'Nino', isVerified: false, hasTavoPlus: false }
const anna = { ...host, id: 'anna', displayName: 'Anna' }
/**
 * The revisions are what later events are measured against: a title of revision 1 is older than
 * this 2, and a banner of revision 2 is newer than this 0.
 */
const stream = {
  id: 's',
  host,
  guests: [],
  title: 'Songs',
  titleRevision: 2,
  previewRevision: 0,
  visibility: 'PUBLIC',
  bannerRevision: 0,
  status: 'LIVE',
  viewers: 5,
  peakViewers: 9,
  createdAt: time,
}
/**
 * With `chatAfter` at m10, a newcomer is shown m11 and later, but not m09.
 */
const details = {
  ...stream,
  chatAfter: 'm10',
  canModerateChat: false,
  microphoneOn: true,
  mutedGuestIds: [],
  guestStanding: 'NONE',
  mayAskToJoin: false,
}
/**
 * The id is also the text, so lists of texts can be read as lists of ids. All share one time, so
 * the order the tests expect can't come from `createdAt`.
 */
const said = (id: string) => ({ id, streamId: 's', author: host, text: id, createdAt: time })

/** A member who has opened a stream. `said`: the page of its chat, the newest first. */
async function openStream(begins: { details?: object; read?: Reply } = {}) {
  const service = new ScriptedService()
  // One object, changed in place and looked up at each request. What a test assigns later
  // therefore holds from the next request on, while `begins` replaces defaults before the first
  // one.
  const world = {
    isBanned: false,
    details: details as object,
    said: ['m12', 'm11'],
    read: 200 as Reply,
    post: 200 as Reply,
    hasJoined() {},
    ...begins,
  }
  // Who the member is gets answered before anything else, so neither a ban nor a failing `read` in
  // `world` touches the account itself.
  const network = new ScriptedNetwork(({ url, method, body }) => {
    if (url.includes('/users/me')) return { body: { ...anna, permissions: [] } }
    if (method === 'POST') {
      const { text } = body as { text: string }
      service.tell('live:chat', { message: { ...said('m20'), author: anna, text } })
      return world.post === 200 ? { body: { ...said('m20'), author: anna, text } } : world.post
    }
    // A ban goes before `read` and meets every request that is left by then, the chat as well as
    // the details.
    if (world.isBanned) return { status: 409, body: { code: 'live_banned' } }
    if (world.read !== 200) return world.read
    return { body: url.includes('/chat') ? { items: world.said.map(said), nextCursor: null } : world.details }
  })
  const { scope } = startPhone(
    await secretsOf('anna'),
    override(connectProvider, () => async (...call) => ({
      ...(await service.connect(...call)),
      async ask() {
        // Runs before the answer goes back, so a test can change the world between joining the
        // audience and what is read afterwards. It is looked up on `world` at each call, which
        // lets a test replace it.
        world.hasJoined()
        return { ok: true, viewers: 6 }
      },
    })),
    override(fetchProvider, () => network.fetch),
    override(parcelKindsProvider, () => async () => [liveLineParcels as ParcelKind]),
  )
  const room = liveRoomProvider('s')
  const seen: string[] = []
  const show = () => {
    const chat = scope
      .read(liveChatProvider('s'))
      .map(({ text, delivery }) => `${text} ${delivery ?? 'sent'}`)
    // Two drawings in a row that look the same count as one, so `seen` lists changes and not
    // notifications.
    if (seen.at(-1) !== chat.join()) seen.push(chat.join())
  }
  // As a screen draws: after all that happens at once.
  scope.subscribe(liveChatProvider('s'), () => queueMicrotask(show))
  // Nothing is done with its values: the subscription is there to keep the provider in use during
  // the test.
  scope.subscribe(sendingProvider, () => {})
  // Long enough for the first reading of room and chat to be over, whether it succeeded or failed.
  await pass(3_000)
  const texts = () => scope.read(saidLinesProvider('s')).value?.map(({ text }) => text)
  return { scope, service, world, texts, seen, room: () => scope.read(room).value }
}

test('hears all that is said since the member came, once, whatever the line does', async () => {
  const { scope, service, world, texts, room } = await openStream()
  expect(texts()).toEqual(['m11', 'm12'])
  const whole = scope.read(liveRoomProvider('s'))
  // Out of order, one of them twice, and one from before `chatAfter`: of these four, m13 and m14
  // are added, each once and in order.
  for (const id of ['m14', 'm13', 'm13', 'm09']) service.tell('live:chat', { message: said(id) })
  expect(texts()).toEqual(['m11', 'm12', 'm13', 'm14'])
  // `toBe` compares identity: an equal copy of the room would fail here, since it would make all
  // who watch the room draw again.
  expect(scope.read(liveRoomProvider('s')), 'a line draws only the chat anew').toBe(whole)

  // This page reaches from m12 to m15 and lacks m13, so m13 goes from the chat. m11 is older than
  // the page and stays, as the page says nothing about it.
  world.said = ['m15', 'm14', 'm12']
  world.details = { ...details, viewers: 8 }
  service.cut()
  await pass(5_000)
  expect(texts()).toEqual(['m11', 'm12', 'm14', 'm15'])
  service.tell('live:chat:deleted', { streamId: 's', messageId: 'm14' })
  expect(texts()).toEqual(['m11', 'm12', 'm15'])
  // The count comes from the details, 8, and not from the 6 of the audience: that one is taken
  // only when no room was held before.
  expect(room()?.stream.viewers).toBe(8)
})

// After a failed reading the room sets aside the m10 of `chatAfter` if the member is the host, so
// m09 is shown too. For others m10 still holds and cuts m09 off.
test.each<[string, typeof host, string[]]>([
  ['to its host all that was said to them', anna, ['m09', 'm11']],
  ['to others what is said from then on', host, ['m11']],
])('a stream that could not be read at first shows %s', async (_, streamHost, shown) => {
  const { world, texts } = await openStream({ details: { ...details, host: streamHost }, read: 500 })
  Object.assign(world, { read: 200, said: ['m11', 'm09'] })
  // No event is told in between: the room has to read again by itself within this time.
  await pass(30_000)
  expect(texts()).toEqual(shown)
})

test('takes no title or banner that is older than the one it has', async () => {
  const { service, room } = await openStream()
  service.tell('live:title', { streamId: 's', title: 'Older', revision: 1 })
  // Its revision 7 would win over 2, so only the other stream id keeps this title out.
  service.tell('live:title', { streamId: 'other', title: 'Not here', revision: 7 })
  service.tell('live:banner', { streamId: 's', text: 'Now', revision: 2 })
  service.tell('live:banner', { streamId: 's', text: 'Before', revision: 1 })
  expect(room()?.stream).toMatchObject({ title: 'Songs', banner: 'Now' })
  // A null text with a newer revision takes the banner away; it does not mean that nothing
  // changed.
  service.tell('live:banner', { streamId: 's', text: null, revision: 3 })
  expect(room()?.stream.banner).toBeUndefined()
})

test('what is over stays over', async () => {
  const { service, room } = await openStream()
  service.tell('live:ended', { streamId: 's' })
  // The details still say LIVE. `readRoom` returns a room that has ended, without a ban, as it is,
  // so coming back can't reopen it.
  service.cut()
  await pass(5_000)
  expect(room()).toMatchObject({ ended: true, stream: { status: 'ended' } })
})

test('what was decided about the member holds at once', async () => {
  const { service, room, texts } = await openStream()
  const hear = (name: string, payload: object = {}) => service.tell(name, { streamId: 's', ...payload })
  hear('live:chat:deleted', { messageId: 'm11' })
  expect(texts()).toEqual(['m12'])
  hear('live:moderator', { moderator: true })
  // A null `until` is a mute without an end: the room then has a `mute` object, which is what `{}`
  // matches, and loses it with the next event.
  hear('live:muted', { until: null })
  expect(room()).toMatchObject({ canModerateChat: true, mute: {} })
  hear('live:unmuted')
  expect(room()?.mute).toBeUndefined()
  hear('live:banned')
  // A ban ends the room for this member, yet the stream itself stays live because it goes on for
  // others.
  expect(room()).toMatchObject({ banned: true, ended: true, stream: { status: 'live' } })
})

test('a mute by the staff holds until it is lifted', async () => {
  const { service, world, room } = await openStream()
  world.details = { ...details, mute: { until: null } }
  // The event carries nothing about the mute. It can only make the room read its details again,
  // which is why `world.details` is changed before it.
  service.tell('moderation:sanction', {})
  await pass(2_000)
  expect(room()).toHaveProperty('mute')
  world.details = details
  const notification = { type: 'SYSTEM', notice: { kind: 'SANCTION_REVOKED' } }
  service.tell('notification:inbox_v3_received', { notification, unread: 1 })
  await pass(2_000)
  expect(room()).not.toHaveProperty('mute')
})

test('whoever was turned out while their line was gone sees it when it is back', async () => {
  const { service, world, room } = await openStream()
  // No `live:banned` is told here. The room learns of it from the refused reading, and becomes a
  // banned one instead of failing because it was already held.
  world.isBanned = true
  service.cut()
  await pass(5_000)
  expect(room()).toMatchObject({ banned: true, ended: true })
})

// A banned room is the one kind of ended room that `readRoom` reads again. Either the stream turns
// up among those that are live now, or the line comes back, and m15, said meanwhile, must be there
// too.
test.each<[string, (service: ScriptedService) => unknown]>([
  ['at once', service => service.tell('live:started', { stream })],
  ['also when their line was gone meanwhile', service => service.cut()],
])('whoever was turned out and is let back sees and hears the stream again, %s', async (_, happens) => {
  const { service, world, room, texts } = await openStream()
  service.tell('live:banned', { streamId: 's' })
  world.said = ['m15', 'm12', 'm11']
  happens(service)
  await pass(5_000)
  expect(room()).toMatchObject({ ended: false })
  expect(room()?.banned).toBeUndefined()
  expect(texts()).toEqual(['m11', 'm12', 'm15'])
})

test.each<[string, typeof host, unknown[]]>([
  ['others leave the audience', host, [['live:unwatch', { streamId: 's' }]]],
  ['its host, who saw it as others do, still hears them', anna, []],
])('when the screen of a stream is closed, %s', async (_, streamHost, sent) => {
  const { scope, service, world } = await openStream()
  // The room takes its host from the reading after the cut, so the member becomes the host of a
  // stream they had opened as a viewer.
  world.details = { ...details, host: streamHost }
  service.cut()
  await pass(5_000)
  const open = scope.read(openStreamsProvider.controller)
  const page = new Page({ path: '', build: () => null })
  // Shown first and closed then, because the room leaves the audience only if the stream was in
  // the list before and is missing now.
  open.show({ streamId: 's', page, isTop: true, isOn: true })
  open.close('s', page)
  expect(service.sent).toEqual(sent)
})

test('a stream that ends while it opens is over', async () => {
  const { service, world, room } = await openStream()
  // The stream ends just as the member joins, and no event tells of it. Only a reading made after
  // joining can find out.
  world.hasJoined = () => {
    world.details = { ...details, status: 'ENDED' }
  }
  service.cut()
  await pass(5_000)
  expect(room()).toMatchObject({ ended: true, stream: { status: 'ended' } })
})

// In the first case the line is told over the realtime connection before its request is answered.
// Both bring m20, yet it is drawn as sent once. An empty last entry means that the line is gone
// and the two older ones stand alone.
test.each<[string, Reply, string[]]>([
  ['stands there once, whoever brings it first', 200, ['hi sending', 'hi sent']],
  [
    'that was refused can be sent again',
    { status: 409, body: { code: 'chat_repeat' } },
    ['hi sending', 'hi failed'],
  ],
  [
    'goes when the stream is over',
    { status: 409, body: { code: 'stream_ended' } },
    ['hi sending', 'hi failed', ''],
  ],
  [
    'goes when the stream is over for them alone',
    { status: 409, body: { code: 'live_banned' } },
    ['hi sending', 'hi failed', ''],
  ],
])('a line of the member %s', async (_, post, expected) => {
  const { scope, world, seen } = await openStream()
  world.post = post
  // Emptied in place, since `show` goes on writing to this same array.
  seen.length = 0
  await scope.read(liveLinesProvider).say('s', 'hi')
  await pass(1_000)
  expect(seen.map(chat => chat.replace(/^m11 sent,m12 sent,?/, ''))).toEqual(expected)
})

test('a refused line stands behind what was there by then, and stays there', async () => {
  const { scope, service, world, seen } = await openStream()
  world.post = { status: 409, body: { code: 'chat_too_fast' } }
  /** By the clock of the service, which may be ahead of what the phone knows of it. */
  const hear = (id: string) => {
    // A second ahead of the phone: m13 bears a later time than the line written right after it.
    // Ordered by the two clocks, that line would wrongly come before m13.
    const createdAt = new Date(Date.now() + 1_000).toISOString()
    service.tell('live:chat', { message: { ...said(id), createdAt } })
  }
  hear('m13')
  await scope.read(liveLinesProvider).say('s', 'hi')
  await pass(1_000)
  hear('m14')
  // Drawing waits for a microtask, so the last line is not in `seen` until time has moved a
  // little.
  await pass(1)
  expect(seen.at(-1)).toMatch(/m13 sent,hi failed,m14 sent$/)
  // Lines from the service have no `delivery`, so this finds the member's own refused line.
  const [refused] = scope.read(liveChatProvider('s')).filter(each => each.delivery)
  await scope.read(liveLinesProvider).sendAgain(refused!.id)
  await pass(1_000)
  // It is refused once more, but sending it again has moved it behind m14, which came in between.
  expect(seen.at(-1)).toMatch(/m13 sent,m14 sent,hi failed$/)
})

test('what is half written waits in its stream, until the member writes in another one', async () => {
  const { scope } = await openStream()
  // Reads both streams after a minute without use, so what it finds must have been kept outside
  // memory.
  const left = async () => {
    // The page of the stream is gone, and so is all that was in memory.
    await pass(60_000)
    return ['s', 'other'].map(id => scope.read(liveWordsProvider(id)).text)
  }
  scope.read(liveWordsProvider('s').controller).write('hi')
  expect(await left()).toEqual(['hi', ''])
  scope.read(liveWordsProvider('other').controller).write('there')
  // Writing in the other stream replaces what was kept for the first: one unfinished text is held
  // at a time.
  expect(await left()).toEqual(['', 'there'])
})
