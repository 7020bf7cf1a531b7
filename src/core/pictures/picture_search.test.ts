/*
 * Plays views against `PictureSearch`, which answers through its state and not through a return
 * value. A view reports each load with `failed` or `found`, and loads again when the state brings
 * a new attempt. Nothing in the views themselves starts over after a loss: that has to come from
 * the search and its upkeep, while the tests only move the clock, the network and the live line.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { path } from '@/core/network/api_path'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import type { Picture } from './picture'
import { pictureSearchProvider } from './picture_search'
import { renewalsProvider } from './renewals'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

const face = (url = 'old'): Picture => ({ url, source: { path: path`/profiles/vera`, field: 'avatarUrl' } })

/** Shows pictures as views do, on a phone on which addresses load or not, and with a network or without. */
async function phone(loads: (url: string) => boolean, refusal?: Reply) {
  // `loads` lies in here as well, so that a test can let addresses work later on; `tried` counts
  // the loads of all views together.
  const world = { isOnline: true, loads, tried: 0 }
  const network = new ScriptedNetwork(() =>
    world.isOnline ? (refusal ?? { body: { avatarUrl: `address ${network.requests.length}` } }) : 'lost',
  )
  const live = new ScriptedService()
  const { scope } = startPhone(
    await secretsOf('anna'),
    override(fetchProvider, () => network.fetch),
    override(connectProvider, () => live.connect),
  )
  await vi.advanceTimersByTimeAsync(2_000)

  let views = 0
  const show = (picture: Picture) => {
    // A name of its own gives each view its own search, with its own set of failed addresses; what
    // they share is the renewals.
    const provider = pictureSearchProvider(`view ${++views}`)
    const view = { address: undefined as string | undefined }
    // An attempt without an address means the one the view already has, hence the default.
    const load = (address = picture.url) => {
      world.tried++
      const search = scope.read(provider.controller)
      if (!(world.isOnline && world.loads(address))) return void search.failed(address, picture)
      search.found()
      view.address = address
    }
    // A lost search brings no load. The view rests until upkeep starts anew, which sets `isLost`
    // back to false and so leads to `load` again.
    scope.listen(provider, ({ address, isLost }) => isLost || load(address))
    load()
    return view
  }
  const renewals = () => network.requests.filter(({ url }) => url.endsWith('/profiles/vera')).length
  const press = () => scope.read(renewalsProvider).forget(path`/profiles/vera`)
  return { world, live, show, renewals, press }
}

test('an address that has expired is renewed once for all who show it', async () => {
  const { show, renewals } = await phone(url => !url.startsWith('old'))
  const views = [show(face()), show(face('old, from another answer'))]
  await vi.advanceTimersByTimeAsync(100)
  views.push(show(face()))
  await vi.advanceTimersByTimeAsync(100)
  const [first] = views
  expect(first!.address).toContain('address')
  expect(views).toEqual([first, first, first])
  expect(renewals()).toBe(1)
})

test('a picture that found no network appears when the connection is back', async () => {
  const { world, live, show } = await phone(url => url !== 'old')
  world.isOnline = false
  live.cut()
  const view = show(face())
  await vi.advanceTimersByTimeAsync(60_000)
  expect(view.address).toBeUndefined()
  world.isOnline = true
  live.cut()
  // A request that was under way then rests for up to eight seconds between its repeats.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(view.address).toContain('address')
})

test.each<[string, Reply | undefined]>([
  ['never loads', undefined],
  ['may not be renewed', 404],
])('a picture that %s starts no storm', async (_, refusal) => {
  const { live, show, renewals } = await phone(() => false, refusal)
  const view = show(face())
  for (let second = 0; second < 50; second += 2) {
    live.cut()
    show(face())
    await vi.advanceTimersByTimeAsync(2_000)
  }
  expect(view.address).toBeUndefined()
  // 26 views within 50 seconds share two requests, although each search also tries again by
  // itself.
  expect(renewals()).toBe(2)
})

test('a picture whose storage failed for a moment comes by itself, and one that never loads is tried ever more seldom', async () => {
  const { world, show } = await phone(() => false)
  const view = show(face())
  await vi.advanceTimersByTimeAsync(4_000)
  expect(view.address).toBeUndefined()
  // Gives the loads of this stretch alone, as the difference of two readings of the running count.
  const tried = async (minutes: number) => {
    const before = world.tried
    await vi.advanceTimersByTimeAsync(minutes * 60_000)
    return world.tried - before
  }
  expect(await tried(1)).toBeGreaterThan(2)
  // One round can take two loads, the picture's own address and then a renewed one, so 34 loads
  // are about 17 rounds in ten minutes.
  expect(await tried(10)).toBeLessThan(35)
  world.loads = () => true
  await tried(2)
  // A new round begins with the picture's own address, so once that loads, no renewed one takes
  // its place.
  expect(view.address).toBe('old')
})

test('whoever presses "Retry" is not put off with an earlier answer', async () => {
  const { show, renewals, press } = await phone(() => false, 404)
  show(face())
  await vi.advanceTimersByTimeAsync(1_000)
  // Without this the second view, a second after the first, would get the refusal that is still
  // remembered, and the count would stay at one.
  press()
  show(face())
  await vi.advanceTimersByTimeAsync(1_000)
  expect(renewals()).toBe(2)
})
