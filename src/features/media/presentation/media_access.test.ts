/*
 * Tests how a picture gets a new address when its own doesn't load, on a phone whose network and
 * realtime connection are scripted. `show` starts the phone and returns `view`, which behaves like
 * a widget: it calls `renew` whenever a drawing fails. The tests then move the fake clock, cut the
 * connection or take the network away, and count the requests for a new address.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import type { VisualMedia } from '../domain/visual_media'
import { mediaAccessProvider } from './media_access'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

const record = { kind: 'IMAGE', id: 'm1', expiresAt: null, width: 4, height: 3 }
const old: VisualMedia = { kind: 'image', id: 'm1', url: 'old', width: 4, height: 3 }

/** Shows a picture as a view does, on a phone on which addresses load or not, and with a network or without. */
async function show(loads: (url: string) => boolean) {
  const world = { isOnline: true }
  // The count of requests is part of the address, so a later renewal brings another one.
  const network = new ScriptedNetwork(() =>
    world.isOnline ? { body: { ...record, url: `address ${network.requests.length}` } } : 'lost',
  )
  const live = new ScriptedService()
  const { scope } = startPhone(
    await secretsOf('anna'),
    override(fetchProvider, () => network.fetch),
    override(connectProvider, () => live.connect),
  )
  await vi.advanceTimersByTimeAsync(2_000)

  const view = () => {
    const provider = mediaAccessProvider({ ...old })
    const tap = () => scope.read(provider.controller).renew()
    const draw = () => world.isOnline && loads(scope.read(provider).media.url)
    // The address that was drawn last. A failed renewal changes the state but not the address:
    // drawing again would fail again and tap again, without end.
    let url = old.url
    scope.listen(provider, now => {
      if (now.media.url === url) return
      url = now.media.url
      if (!draw()) void tap()
    })
    if (!draw()) void tap()
    return { tap, isShown: draw, access: () => scope.read(provider) }
  }
  const renewals = () => network.requests.filter(({ url }) => url.endsWith('/media/m1/access')).length
  return { world, live, view, renewals }
}

// The third view comes after the renewal and still begins with `old`, yet it must not cost a
// second request.
test('an address that has expired is renewed once for all who show it', async () => {
  const { view, renewals } = await show(url => url !== 'old')
  const views = [view(), view()]
  await vi.advanceTimersByTimeAsync(100)
  views.push(view())
  await vi.advanceTimersByTimeAsync(100)
  expect(views.map(each => each.isShown())).toEqual([true, true, true])
  expect(renewals()).toBe(1)
})

// Offline, `renew` falls back to the media it had, and an unchanged address counts as failed. That
// is what lets the next catch-up try again without a tap.
test('a picture that found no network appears when the connection is back', async () => {
  const { world, live, view } = await show(url => url !== 'old')
  world.isOnline = false
  live.cut()
  const { access, isShown } = view()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(access().hasFailed).toBe(true)
  world.isOnline = true
  live.cut()
  await vi.advanceTimersByTimeAsync(5_000)
  expect([isShown(), access().hasFailed]).toEqual([true, false])
})

// Thirty rounds of a cut and a tap, two seconds apart. `MediaAccess` itself holds back only
// renewals that overlap, so the limit of two has to come from `MediaRenewals`.
test('a picture that never loads starts no storm', async () => {
  const { live, view, renewals } = await show(() => false)
  const { access, tap } = view()
  for (let second = 0; second < 60; second += 2) {
    live.cut()
    void tap()
    await vi.advanceTimersByTimeAsync(2_000)
  }
  expect(access().hasFailed).toBe(true)
  expect(renewals()).toBe(2)
})
