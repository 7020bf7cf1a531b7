/*
 * Runs the client against a scripted service, first alone and then within a simulated phone, on a
 * faked clock that lets minutes of retries pass at once. The service notes the second and the
 * token of each call, which shows both when the client tried again and whether it had fetched a
 * new token. Later tests change accounts, cut lines and tell events by hand, then compare what is
 * open, sent or heard.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { after } from '@/platform/time/timers'
import { collectReports, tokensOf } from '../auth/testing'
import { ApiException } from '../network/api_exception'
import type { AccessTokens } from '../network/steps/authenticate'
import { RealtimeClient, realtimeClientProvider } from './realtime_client'
import { realtimeEvents } from './realtime_events'
import { phone, ScriptedService } from './testing'

let reports: string[]
beforeEach(() => {
  // Faked before any service is made, as a service counts its seconds from its own creation.
  vi.useFakeTimers()
  vi.spyOn(Math, 'random').mockReturnValue(0.5) // no jitter
  reports = collectReports()
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/** Tokens are numbered by their refreshes; a refresh that is not told to work fails. */
class ScriptedTokens implements AccessTokens {
  number = 0
  constructor(readonly refreshes: (boolean | Error)[] = []) {}
  current = async () => String(this.number)
  refresh = async () => {
    // With the list used up, a refresh succeeds. `false` gives no token, which ends `open`; an
    // error is caught there and leads to the next pause.
    const result = this.refreshes.shift() ?? true
    if (result instanceof Error) throw result
    if (!result) return undefined
    this.number++
    return this.current()
  }
}

/**
 * Both make the client wait and try again, but only the odd one is expected among the reports.
 */
const noNetwork = new ApiException({})
const oddAnswer = new Error('odd')
const refused = (times: number) => Array<'refused'>(times).fill('refused')

// The calls: second and number of the token.
test.each<[string, ScriptedService['script'], (boolean | Error)[], string]>([
  ['a lost line', ['lost', 'lost', 'lost', 'lost'], [], '0:0 1:0 3:0 8:0 13:0'],
  ['an expired token', ['refused'], [], '0:0 0:1'],
  ['a service that keeps refusing', refused(8), [], '0:0 0:1 2:2 7:3 22:4 52:5 112:6 172:7 232:8'],
  ['refreshes that fail', ['refused'], [noNetwork, oddAnswer, noNetwork], '0:0 22:1'],
  ['losses around a connection', ['lost', 'lost', 'cut', 'lost'], [], '0:0 1:0 3:0 4:0 6:0'],
  [
    'refusals around a connection',
    [...refused(3), 'cut', ...refused(3)],
    [],
    '0:0 0:1 2:2 7:3 8:3 8:4 10:5 15:6',
  ],
  ['the end of the session', ['refused'], [false], '0:0'],
])('after %s it calls again in time', async (_, script, refreshes, calls) => {
  // Both lists are used up by `shift`, so they are copied: the check of the reports below still
  // needs the full `refreshes`.
  const service = new ScriptedService([...script])
  const client = new RealtimeClient(service.connect, new ScriptedTokens([...refreshes]), { isCurrent: true })
  void client.open()
  await vi.advanceTimersByTimeAsync(300_000)
  // With failing refreshes, the pauses of 2, 5 and 15 seconds add up to 22, when the fourth
  // refresh works. A connection resets both waits: after the cut at 7 the client calls at 8 with
  // the same token 3, is refused, calls at once with 4, then waits 2 and 5 seconds again, which
  // gives 10 and 15.
  expect(service.calls.join(' ')).toBe(calls)
  // At the end one line is open, except after the end of the session, where none is.
  expect(client.isConnected).toBe(service.lines.size === 1)
  expect(reports).toHaveLength(refreshes.includes(oddAnswer) ? 1 : 0)
})

test('a token that comes after the session is not used', async () => {
  const service = new ScriptedService()
  // The token '0' is a string that is not empty and would do; it is the lease, looked at once the
  // token has come, that makes `open` return without a call.
  void new RealtimeClient(service.connect, new ScriptedTokens(), { isCurrent: false }).open()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(service.calls).toEqual([])
})

const tokenOf = (userId: string) => tokensOf(userId).accessToken

test('the line follows the account', async () => {
  const { service, session } = await phone()
  // The scripted service connects in a timer of zero milliseconds, so no line is open until timers
  // have run.
  await vi.advanceTimersByTimeAsync(0)
  expect([...service.lines.keys()]).toEqual([tokenOf('boris')])
  await session.switchAccount('anna')
  await vi.advanceTimersByTimeAsync(0)
  expect([...service.lines.keys()]).toEqual([tokenOf('anna')])
  await session.signOut()
  // Runs everything still scheduled: if the closed client tried again, it would show as a third
  // call.
  await vi.runAllTimersAsync()
  expect([...service.lines.keys()]).toEqual([])
  expect(service.calls).toHaveLength(2)
})

test('a line that opens after a change of account is closed', async () => {
  const service = new ScriptedService()
  let answer = () => {}
  const slow = new Promise<void>(resolve => {
    answer = resolve
  })
  const { session } = await phone(service, async (token, listener) => {
    // Holds back only the first account's call, until the second account has taken over. The first
    // client is closed by then and has to close the line it is handed.
    if (token === tokenOf('boris')) await slow
    return service.connect(token, listener)
  })
  await vi.advanceTimersByTimeAsync(0)
  await session.switchAccount('anna')
  answer()
  await vi.advanceTimersByTimeAsync(0)
  expect(service.calls).toHaveLength(2)
  expect([...service.lines.keys()]).toEqual([tokenOf('anna')])
})

test('what is said without a line is dropped', async () => {
  const { scope, service } = await phone()
  await vi.advanceTimersByTimeAsync(0)
  const client = scope.read(realtimeClientProvider)
  client.emit('chat:typing', { number: 1 })
  // The cut is told within this call, so the very next `emit` already finds no connection.
  service.cut()
  client.emit('chat:typing', { number: 2 })
  await expect(client.request('presence:watch')).rejects.toThrow('not connected')
  // The first wait after a loss is one second, so the line is long back when the third event is
  // sent.
  await vi.advanceTimersByTimeAsync(10_000)
  client.emit('chat:typing', { number: 3 })
  expect(service.sent).toEqual([
    ['chat:typing', { number: 1 }],
    ['chat:typing', { number: 3 }],
  ])
})

test('a return to the app ends the wait for the next attempt', async () => {
  const { service, lifecycle } = await phone(new ScriptedService(['lost', 'lost', 'lost', 'lost']))
  // After losses at 0, 1, 3 and 8 the next call is due at 13; coming back at 10 brings it forward.
  await vi.advanceTimersByTimeAsync(10_000)
  lifecycle.change({ online: false })
  lifecycle.change({ online: true })
  await vi.advanceTimersByTimeAsync(0)
  expect(service.calls.map(call => call.split(':')[0])).toEqual(['0', '1', '3', '8', '10'])
})

test('a feature hears its own events, read', async () => {
  const typing = realtimeEvents<{ userId: string }>('typing', {
    'chat:typing': json => ({ userId: json.text('userId') }),
  })
  const { scope, service, session } = await phone()
  await vi.advanceTimersByTimeAsync(0)
  const heard: string[] = []
  const listen = (who: string) => scope.read(typing).listen(({ userId }) => heard.push(`${who}: ${userId}`))
  listen('boris')
  service.tell('chat:typing', { userId: 'carl' })
  // Neither this event nor the next two may be heard: the first does not read and is reported, the
  // second is no JSON object and is dropped by the client, the third has no reader here.
  service.tell('chat:typing', { userId: 7 })
  service.tell('chat:typing', 'carl')
  service.tell('presence:changed', { userId: 'carl' })
  expect(heard).toEqual(['boris: carl'])
  expect(reports).toEqual(['reading an event: FormatError: chat:typing.userId: expected text'])

  await session.switchAccount('anna')
  await vi.advanceTimersByTimeAsync(0)
  // A new account means a new source, so listening starts again; the earlier listener stays with
  // the old source and hears nothing of 'dora'.
  listen('anna')
  service.tell('chat:typing', { userId: 'dora' })
  expect(heard).toEqual(['boris: carl', 'anna: dora'])
})

test('whoever looks hears events together, with the next frame, and each before a later answer', async () => {
  const { scope, service } = await phone()
  await vi.advanceTimersByTimeAsync(0)
  const client = scope.read(realtimeClientProvider)
  const heard: string[] = []
  client.events.listen(({ name }) => heard.push(name))
  const page = { visibilityState: 'visible' }
  vi.stubGlobal('document', page)
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => after(16, draw))

  for (const name of ['one', 'two']) service.tell(name, {})
  expect(heard).toEqual([])
  await vi.advanceTimersByTimeAsync(16)
  expect(heard).toEqual(['one', 'two'])

  service.tell('three', {})
  // The answer comes before the next frame, and `request` tells the waiting news before it hands
  // the answer out.
  await client.request('presence:watch')
  expect(heard).toEqual(['one', 'two', 'three'])

  service.tell('four', {})
  // On a hidden page news are told at once: 'five' takes the waiting 'four' along, and ahead of
  // itself.
  page.visibilityState = 'hidden'
  service.tell('five', {})
  expect(heard).toEqual(['one', 'two', 'three', 'four', 'five'])
  vi.unstubAllGlobals()
})
