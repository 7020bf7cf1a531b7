/*
 * Checks that gift sounds are prepared again at the first click when a stream is already on top at
 * the start. A bare event target stands in for the document, so the click needs no real page.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { giftSoundProvider } from '@/features/live/gifts/presentation/gift_sound'
import { streamLocation } from '@/features/live/live_locations'
import { createScope, override } from '@/platform/container/container'
import type { Navigator } from '@/platform/navigation/navigator'
import { routerProvider } from './router/router'
import { streamSoundProvider } from './stream_sound'

afterEach(() => void vi.unstubAllGlobals())

test('the first touch lets gifts sound, also where the app has begun with the stream', () => {
  const page = new EventTarget()
  vi.stubGlobal('document', page)
  vi.stubGlobal('navigator', {})
  const prepare = vi.fn()
  const top = { route: { path: streamLocation.path } }
  const scope = createScope({
    overrides: [
      override(routerProvider, () => ({ top, listen: () => () => {} }) as unknown as Navigator),
      override(giftSoundProvider, () => ({ prepare, play() {}, stop() {} })),
    ],
  })
  scope.subscribe(streamSoundProvider, () => {})
  // Subscribing has prepared the sounds once already. Forgetting that call leaves the click's own
  // to be counted.
  prepare.mockClear()
  page.dispatchEvent(new Event('click'))
  expect(prepare).toHaveBeenCalledOnce()
})
