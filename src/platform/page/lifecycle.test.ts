import { expect, test, vi } from 'vitest'
import { createScope } from '../container/container'
import { lifecycleProvider } from './lifecycle'

test.each([
  ['another app and back', ['hidden', 'visible'], ['hidden', 'resumed']],
  [
    'stopped in the background, then opened',
    ['hidden', 'freeze', 'resume', 'visible'],
    ['hidden', 'frozen', 'hidden', 'resumed'],
  ],
  ['left for good', ['pagehide', 'hidden'], ['frozen']],
  ['left, and back in the history', ['pagehide', 'hidden', 'visible', 'pageshow'], ['frozen', 'resumed']],
  ['without a network for a moment', ['offline', 'online'], ['resumed offline', 'resumed']],
])('%s', (_, events, shown) => {
  const page = Object.assign(new EventTarget(), { visibilityState: 'visible' })
  const browser = new EventTarget()
  const device = { onLine: true }
  vi.stubGlobal('document', page)
  vi.stubGlobal('navigator', device)
  // Bound, because a bare call to `addEventListener` would not reach `browser` by itself.
  vi.stubGlobal('addEventListener', browser.addEventListener.bind(browser))
  const scope = createScope()
  const lifecycle = scope.read(lifecycleProvider)
  const heard: string[] = []
  lifecycle.listen(() => heard.push(lifecycle.online ? lifecycle.state : `${lifecycle.state} offline`))

  const happen = (event: string) => {
    if (event === 'hidden' || event === 'visible') {
      // Set before the event goes out, as in a browser, so that a handler finds the new value.
      page.visibilityState = event
      page.dispatchEvent(new Event('visibilitychange'))
    } else if (event === 'freeze' || event === 'resume') page.dispatchEvent(new Event(event))
    else {
      if (event.endsWith('line')) device.onLine = event === 'online'
      browser.dispatchEvent(new Event(event))
    }
  }
  events.forEach(happen)
  expect(heard).toEqual(shown)

  // Once the scope is disposed, a further event must leave the list as it was.
  scope.dispose()
  happen('offline')
  expect(heard).toEqual(shown)
})
