/*
 * Tests giving gifts to a running stream through the HTTP routes, from the purchase to levels,
 * ranking and push messages. The helper scene sets up a host on air and returns shortcuts for
 * buying and reading. As one gift plays at a time, a test that gives twice must wait with isOver
 * in between.
 */
import { expect, test, vi } from 'vitest'
import type { Member } from '../../testing'
import { testStreams } from './testing'

const { ask, join, start, onAir } = testStreams()

async function scene(visibility: 'PUBLIC' | 'INVITE_ONLY' = 'PUBLIC') {
  const host = await join({ hasTavoPlus: true })
  const { id } = await onAir(host, { visibility })
  const path = `/v1/live/${id}/gifts`
  // A call without an id is a new request; passing the same id again repeats one. The parameter
  // hides the stream's id, which path already contains.
  const buy = (as: Member, definitionId = 'heart', coinPrice = 10, id = crypto.randomUUID()) =>
    ask('PUT', `${path}/${id}/purchase`, as, { definitionId, coinPrice })
  const gifts = async (as: Member = host) => (await ask('GET', path, as)).body
  const isOver = () => vi.waitFor(async () => expect((await gifts()).active).toBeNull())
  return { id, host, path, buy, gifts, isOver }
}

const order = { definitionId: 'heart', coinPrice: 10 }
const coinsOf = async (as: Member) => (await ask('GET', '/v1/users/me/wallet', as)).body.balance

// Gifts take their time.
test.concurrent('a gift is paid once, plays for as long as it lasts, and belongs to the host', async () => {
  const { host, buy, gifts, isOver } = await scene()
  const [viewer, other] = [await join({ coins: 25 }), await join({ coins: 5000 })]
  const id = crypto.randomUUID()
  const { stream } = (await start(other)).body
  // The stream was created but its camera has not arrived. The refused purchase leaves no trace,
  // so the same request id can be used below, and the viewer still has all 25 coins.
  const early = await ask('PUT', `/v1/live/${stream.id}/gifts/${id}/purchase`, viewer, order)
  expect(early.body).toMatchObject({ code: 'stream_not_live' })
  const { body: bought } = await buy(viewer, 'heart', 10, id)
  expect(bought).toMatchObject({
    progress: { points: 10, level: 0, canPromote: true, next: 500, milestone: null },
    active: { item: { gift: { id: 'heart' }, sender: { id: viewer.id } } },
  })
  const { startedAt, endsAt, item } = bought.active
  expect(Date.parse(endsAt) - Date.parse(startedAt)).toBe(item.gift.durationMs)
  // The repeat returns the stored answer although the gift is playing, and takes no further coins.
  expect((await buy(viewer, 'heart', 10, id)).body).toEqual(bought)
  // The rows follow the order of the checks in buy: a changed request, the gift, its price, the
  // coins, and last whether another gift is playing. That is why the wrong price of 9 is reported
  // while the stage is busy. An undefined id makes buy create a new one.
  for (const [as, definitionId, coinPrice, requestId, code] of [
    [viewer, 'balloons', 50, id, 'gift_request_changed'],
    [other, 'heart', 10, id, 'gift_request_changed'],
    [other, 'heart', 10, undefined, 'live_gift_busy'],
    [other, 'heart', 9, undefined, 'gift_price_changed'],
    [viewer, 'balloons', 50, undefined, 'insufficient_tavo_coins'],
    [other, 'diamond', 0, undefined, 'gift_unavailable'],
    [host, 'heart', 10, undefined, 'gift_unavailable'],
  ] as const)
    expect((await buy(as, definitionId, coinPrice, requestId)).body).toMatchObject({ code })
  // The viewer paid 25 - 10 = 15 once, and none of the refusals cost the other anything.
  expect([await coinsOf(viewer), await coinsOf(other)]).toEqual([15, 5000])
  await isOver()
  // The end of a gift is told to the audience as well, which raises the revision again.
  expect((await gifts()).revision).toBeGreaterThan(bought.revision)
  const collection = (await ask('GET', `/v1/users/${host.id}/gifts`, viewer)).body.items
  expect(collection).toMatchObject([{ id: item.id, sender: { id: viewer.id } }])
})

test.concurrent.each([
  { kind: 'PUBLIC', progress: { level: 1, canPromote: true, next: 3000 }, promotedAt: 1 },
  { kind: 'INVITE_ONLY', progress: { level: 0, canPromote: false, next: null, milestone: null } },
] as const)('gifts carry a stream to the next level where everybody may watch: $kind', async row => {
  // The second row has no promotedAt, and the default gives both rows the same shape.
  const { kind, progress, promotedAt } = { promotedAt: undefined, ...row }
  const { id, buy, gifts, isOver, path, host } = await scene(kind)
  const [generous, other] = [await join({ coins: 500 }), await join({ coins: 500 })]
  if (kind === 'INVITE_ONLY')
    for (const each of [generous, other])
      await ask('PUT', `/v1/live/${id}/audience-invitations`, host, { userId: each.id })
  await buy(other)
  await isOver()
  await buy(generous, 'butterfly', 500)
  // 10 and 500 make 510 points. That passes the first level at 500, so a public stream is on level
  // 1 and heads for 3000; the other kind collects the same points but stays on level 0.
  expect((await gifts()).progress).toMatchObject({ points: 510, ...progress })
  if (promotedAt) expect((await gifts()).progress.milestone.sender).toMatchObject({ id: generous.id })
  const promoted = (await ask('GET', '/v1/live/promotions/stories', other)).body
  expect(promoted.find((each: { stream: { id: string } }) => each.stream.id === id)?.level).toBe(promotedAt)
  const ranking = async (query: string) => (await ask('GET', `${path}/ranking?${query}`, other)).body
  const first = await ranking('limit=1')
  // The other member has 10 points against 500 and needs 500 - 10 + 1 = 491 to get ahead.
  expect(first).toMatchObject({
    items: [{ user: { id: generous.id }, points: 500 }],
    own: { points: 10, place: 2, nextPoints: 491 },
  })
  const second = await ranking(`limit=1&cursor=${first.nextCursor}`)
  expect(second).toMatchObject({ items: [{ user: { id: other.id }, points: 10 }], nextCursor: null })
})

test('everybody hears of a stream on the highest level, a while after it was reached', async () => {
  const { id: streamId, host, gifts } = await scene()
  const stranger = await join()
  for (const each of [host, stranger])
    await ask('PUT', '/v1/push/token', each, { token: `local:${each.id}`, subscriptionAlerts: true })
  // Must come before the promotion, because the delay is read at the moment the highest level is
  // reached.
  await ask('PUT', '/control/live', undefined, { announcedAfterMs: 900 })
  await ask('POST', '/control/promotions', undefined, { streamId, level: 4 })
  const pushes = async ({ id }: Member) => (await ask('GET', `/control/pushes?memberId=${id}`)).body
  const { reachedAt, announceAt } = (await gifts()).progress.milestone
  expect(Date.parse(announceAt) - Date.parse(reachedAt)).toBe(900)
  // Shows that the push waits: right after the promotion there must be none.
  expect(await pushes(stranger)).toEqual([])
  await vi.waitFor(
    async () => expect(await pushes(stranger)).toMatchObject([{ data: { streamId, promotionLevel: '4' } }]),
    3000,
  )
  // Checked after the stranger's push has arrived; earlier, an empty list would prove nothing
  // about the host.
  expect(await pushes(host)).toEqual([])
})
