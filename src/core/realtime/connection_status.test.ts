/*
 * Runs a phone against a scripted service on fake time, and notes what a provider shows with the
 * seconds since the start. One table follows the connection status, the other the catch-up count;
 * in both, the event begins at 5.0 s.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Provider } from '@/platform/container/container'
import { collectReports } from '../auth/testing'
import { catchUpProvider } from './catch_up'
import { connectionStatusProvider } from './connection_status'
import { phone, ScriptedService } from './testing'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(Math, 'random').mockReturnValue(0.5) // no jitter
  collectReports()
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

type Phone = Awaited<ReturnType<typeof phone>>
type Script = ScriptedService['script']

/** What shows, and since when; after five seconds something happens. */
async function watch(provider: Provider<unknown>, script: Script, happen: (phone: Phone) => unknown) {
  const start = Date.now()
  // A copy, since some of the events below push further failures onto the service's script.
  const all = await phone(new ScriptedService([...script]))
  const note = (value: unknown) => shown.push(`${((Date.now() - start) / 1000).toFixed(1)} s: ${value}`)
  const shown: string[] = []
  note(all.scope.read(provider))
  all.scope.listen(provider, note)
  await vi.advanceTimersByTimeAsync(5_000)
  await happen(all)
  await vi.advanceTimersByTimeAsync(20_000)
  return shown
}

const nothing = () => {}
const cut = ({ service }: Phone) => service.cut()
const longCut = ({ service }: Phone) => {
  service.script.push('lost', 'lost')
  service.cut()
}
const leaveOffline = async (phone: Phone) => {
  // So many failures that no new line can explain the return to online at 8.0 s: signing out does.
  phone.service.script.push(...Array<'lost'>(20).fill('lost'))
  phone.service.cut()
  await vi.advanceTimersByTimeAsync(3_000)
  await phone.session.signOut()
}

// "connecting" shows only when the line has been away for two seconds: cut at 5.0 s, it shows at
// 7.0 s. The short interruption is over at 6.0 s, so nothing shows.
test.each<[string, Script, (phone: Phone) => unknown, string[]]>([
  ['a start', [], nothing, ['0.0 s: online']],
  ['a slow start', ['lost', 'lost'], nothing, ['0.0 s: online', '2.0 s: connecting', '3.0 s: online']],
  ['a short interruption', [], cut, ['0.0 s: online']],
  ['a long interruption', [], longCut, ['0.0 s: online', '7.0 s: connecting', '13.0 s: online']],
  ['signing out without a line', [], leaveOffline, ['0.0 s: online', '7.0 s: connecting', '8.0 s: online']],
])('the member sees %s', async (_, script, happen, shown) => {
  expect(await watch(connectionStatusProvider, script, happen)).toEqual(shown)
})

const comeBack = ({ lifecycle }: Phone) => {
  lifecycle.change({ state: 'hidden' })
  lifecycle.change({ state: 'resumed' })
}
/**
 * The line is back at 6.0 s and would be counted at 7.0 s. The return at 6.5 s starts the second
 * of settling anew, hence a single tick at 7.5 s.
 */
const comeBackWhileConnecting = async (phone: Phone) => {
  phone.service.cut()
  await vi.advanceTimersByTimeAsync(1_500)
  comeBack(phone)
}

test.each<[string, (phone: Phone) => unknown, string[]]>([
  ['the first connection', nothing, []],
  ['a new connection', cut, ['7.0 s: 2']],
  ['a return to the app', comeBack, ['6.0 s: 2']],
  ['both, once', comeBackWhileConnecting, ['7.5 s: 2']],
])('events may have been missed after %s', async (_, happen, ticks) => {
  expect(await watch(catchUpProvider, [], happen)).toEqual(['0.0 s: 0', '1.0 s: 1', ...ticks])
})
