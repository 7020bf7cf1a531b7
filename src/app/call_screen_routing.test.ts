/*
 * Plays scripts of call and navigation steps on a started phone, and checks which pages lie on the
 * stack after each one. A row gives its title, its steps, separated by commas and named as in the
 * `steps` table, and the stacks expected in turn. Every step acts on the staged call, the
 * navigator or the small window; then the clock moves on a little, and the stack is written down
 * as text if it has changed. The routing under test is never called by a step: it has to follow by
 * itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { pipControllerProvider } from '@/core/pip/pip_controller'
import { startPhone } from '@/core/testing'
import { callControllerProvider } from '@/features/calls/presentation/call_controller/call_controller'
import { mira, Stage } from '@/features/calls/presentation/call_controller/testing'
import { override, type Scope } from '@/platform/container/container'
import type { Navigator } from '@/platform/navigation/navigator'
import { callScreenRoutingProvider } from './call_screen_routing'
import { backButtonProvider, routerProvider } from './router/router'

beforeEach(() => {
  // The fake clock has to be in place before the phone starts, or timers set at the start would
  // run on real time and no script could move them.
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => void vi.useRealTimers())

/**
 * The keys are the very words of the scripts. A misspelt step is not caught by the types, because
 * of the cast below, but fails when it is called.
 */
const steps = {
  'they call': ({ calls }: Stage) => calls.others.call(),
  'they accept': ({ calls }: Stage) => calls.others.accept(),
  'they hang up': ({ calls }: Stage) => calls.others.hangUp(),
  call: ({ controller }: Stage) => void controller.startCall(mira, 'audio'),
  decline: ({ controller }: Stage) => controller.decline(),
  'hang up': ({ controller }: Stage) => controller.hangUp(),
  'open a sheet': (_: Stage, nav: Navigator) => void nav.open('sheet', () => null),
  'open a post': (_: Stage, nav: Navigator) => void nav.push('/posts/7'),
  'follow a link': (_: Stage, nav: Navigator) => nav.go('/posts/7'),
  'go back': (_: Stage, nav: Navigator) => void nav.pop(),
  'make it small': (_: Stage, __: Navigator, scope: Scope) =>
    scope.read(pipControllerProvider.controller).minimise('call:call 1'),
  'make it large': (_: Stage, __: Navigator, scope: Scope) =>
    scope.read(pipControllerProvider.controller).expand('call:call 1'),
  'wait 3 s': () => {},
}

// Neighbours that are equal are written once. 'call, hang up, wait 3 s' has four looks, one before
// the first step and one after each, yet gives three stacks: 'tabs', 'tabs /call', 'tabs'.
test.each<[string, string, string]>([
  [
    'a call lies over a sheet, and gives it back',
    'open a sheet, they call, decline',
    'tabs, tabs sheet, tabs sheet /call, tabs sheet',
  ],
  ['it is shown once', 'call, hang up, wait 3 s', 'tabs, tabs /call, tabs'],
  [
    'it ends under what was opened over it',
    'call, open a post, hang up, wait 3 s',
    'tabs, tabs /call, tabs /call /posts/7, tabs /posts/7',
  ],
  ['it outlasts a link', 'call, follow a link', 'tabs, tabs /call, /posts/7 /call'],
  ['the screen of a call that is over can be left', 'call, hang up, go back', 'tabs, tabs /call, tabs'],
  [
    'the next call rings over what lay over the last one',
    'call, open a post, hang up, they call',
    'tabs, tabs /call, tabs /call /posts/7, tabs /posts/7 /call',
  ],
  [
    'it goes into the small window, and comes back over what is open by then',
    'call, they accept, make it small, open a post, make it large',
    'tabs, tabs /call, tabs, tabs /posts/7, tabs /posts/7 /call',
  ],
  [
    'it ends in the small window',
    'call, they accept, make it small, they hang up, wait 3 s, they call',
    'tabs, tabs /call, tabs, tabs /call',
  ],
])('%s', async (_, script, shown) => {
  const stage = new Stage()
  const backButton = { listen() {}, arm() {}, save() {}, dispose() {} }
  const { scope } = startPhone(
    await secretsOf('boris'),
    override(backButtonProvider, () => backButton),
    override(callControllerProvider, () => stage.controller),
  )
  // The routing gives no value to read. Subscribing to it is what makes it run for the length of
  // the script.
  scope.subscribe(callScreenRoutingProvider, () => {})
  void stage.controller.catchUp()
  const seen: string[] = []
  const look = async () => {
    // The routing answers a move of the navigator in a microtask, so the stack is read only after
    // such work has had its turn.
    await vi.advanceTimersByTimeAsync(100)
    const stack = scope.read(routerProvider)!.stack()
    // A page is written by its location, by 'tabs' if it has none but holds the tabs, and
    // otherwise by its kind: 'tabs sheet /call' is a call over a sheet.
    const names = stack.map(({ location, route, kind }) => location ?? (route.tabs ? 'tabs' : kind)).join(' ')
    if (names !== seen.at(-1)) seen.push(names)
  }
  await look()
  for (const step of script.split(', ')) {
    steps[step as keyof typeof steps](stage, scope.read(routerProvider)!, scope)
    // The step's own function is empty, for its time passes here: 3,000 ms, and another 100 in the
    // look that follows.
    if (step === 'wait 3 s') await vi.advanceTimersByTimeAsync(3_000)
    await look()
  }
  expect(seen.join(', ')).toBe(shown)
})
