/*
 * Checks when the gift providers ask the server again, with fake timers moving the clock and a
 * scripted network noting the gift paths. `phone` starts a signed-in scope with the transport and
 * the realtime connection replaced. The tests then listen to a provider, let time run with `pass`,
 * and look at the paths asked for or at the value that came.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import { giftCatalogProvider, giftCollectionProvider, giftFeaturedProvider } from './gifts'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * The async form also lets promise callbacks run between timers, which the answers need to arrive.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

async function phone(faults = 0) {
  const asked: string[] = []
  const network = new ScriptedNetwork(({ url }) => {
    const { pathname } = new URL(url)
    // `push` returns the new length, so `isAsked` is this request's number, counted from 1, or
    // false for other paths. With `faults` at 9, requests 1 to 9 get a 503 and the tenth succeeds.
    const isAsked = pathname.includes('gifts') && asked.push(pathname.replace('/v1', ''))
    if (isAsked && isAsked <= faults) return { status: 503 }
    return { body: pathname.endsWith('/catalog') ? [] : { items: [] } }
  })
  const socket = new ScriptedService()
  const { scope } = startPhone(
    await secretsOf('anna'),
    override(fetchProvider, () => network.fetch),
    override(connectProvider, () => socket.connect),
  )
  await pass(3_000)
  return { scope, socket, asked }
}

test('what can be given is asked for again after five minutes only', async () => {
  const { scope, asked } = await phone()
  const look = async () => {
    const close = scope.listen(giftCatalogProvider, () => {})
    await pass(100)
    close()
    return asked.length
  }
  expect(await look()).toBe(1)
  // From the first request, 100 + 299,000 ms stay under 300,000, so the second look asks nothing.
  // Its own 100 and 2,000 more make 301,200, and the third look asks.
  await pass(299_000)
  expect(await look()).toBe(1)
  await pass(2_000)
  expect(await look()).toBe(2)
})

test('what can be given comes by itself, however often it could not be read', async () => {
  const { scope } = await phone(9)
  scope.subscribe(giftCatalogProvider, () => {})
  await pass(60_000)
  expect(scope.read(giftCatalogProvider)).toEqual({ value: [], busy: false })
})

test('a collection and what shows of it are read again when its owner is given something, and only then', async () => {
  const { scope, socket, asked } = await phone()
  const shown = ['/users/vera/gifts', '/users/vera/gifts/featured']
  scope.subscribe(giftCollectionProvider('vera'), () => {})
  scope.subscribe(giftFeaturedProvider('vera'), () => {})
  await pass(3_000)
  // The first connection comes later than the first answers, and has them asked for once more.
  expect(new Set(asked.splice(0))).toEqual(new Set(shown))
  // `splice(0)` has emptied `asked`, so from here on it holds only what the events cause.
  socket.tell('gifts:collection', { ownerId: 'ilya' })
  await pass(3_000)
  expect(asked).toEqual([])
  socket.tell('gifts:collection', { ownerId: 'vera' })
  await pass(3_000)
  // The two requests may go out in either order, so they are sorted to match `shown`; a request
  // made twice would still fail.
  expect(asked.sort()).toEqual(shown)
})
