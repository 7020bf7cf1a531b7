/*
 * Plays views that show pictures through `AddressSearch`, on a phone whose network, live line and
 * clock the tests control. A view loads an address, asks the search for another when that fails,
 * and starts over when the phone catches up. The tests move the clock, then look at the address a
 * view ended with and at how often the profile was asked for.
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
import { catchUpProvider } from '../realtime/catch_up'
import { AddressSearch } from './address_search'
import type { Picture } from './picture'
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
  // Tests flip `isOnline` in this same object, and the network and the views read it afresh at
  // each request or load.
  const world = { isOnline: true }
  // The count of requests goes into the address, so a second renewal would bring a different one.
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

  const show = (picture: Picture) => {
    const search = new AddressSearch(scope.read(renewalsProvider))
    const view = { address: undefined as string | undefined }
    // Goes on until an address loads or the search has none left: 'old' fails, `after` gives a
    // renewed one, and if that fails and is given again, `undefined` ends the chain.
    const load = async (address: string | undefined) => {
      view.address = undefined
      if (address === undefined) return
      if (world.isOnline && loads(address)) view.address = address
      else await load(await search.after(address, picture))
    }
    scope.listen(catchUpProvider, () => {
      if (view.address !== undefined) return
      search.startAnew()
      void load(picture.url)
    })
    void load(picture.url)
    return view
  }
  const renewals = () => network.requests.filter(({ url }) => url.endsWith('/profiles/vera')).length
  return { world, live, show, renewals }
}

test('an address that has expired is renewed once for all who show it', async () => {
  const { show, renewals } = await phone(url => !url.startsWith('old'))
  const views = [show(face()), show(face('old, from another answer'))]
  await vi.advanceTimersByTimeAsync(100)
  views.push(show(face()))
  await vi.advanceTimersByTimeAsync(100)
  const [first] = views
  expect(first!.address).toContain('address')
  // The third view came 100 ms later and still has to end with the address of the first renewal.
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
  await vi.advanceTimersByTimeAsync(5_000)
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
  // The loop runs 25 times, which makes 26 views in 50 seconds. `after` turns to the renewals at
  // each failure of theirs, so it is there that the requests are held down to two.
  expect(renewals()).toBe(2)
})
