/*
 * Tests the duty that shows sanctions, on a phone with a scripted network, a scripted socket and
 * fake time. Pages are not rendered: opening one records its id with handles to see and close it,
 * and the test plays the member. Each test sets what the service still has pending, lets time pass
 * and compares the ids shown with the ids acknowledged. The phone must be built after the fake
 * timers are installed, so that its waiting can be skipped.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { openPagesProvider } from '@/core/navigation/open_pages'
import { newsLineProvider } from '@/core/push/news_line'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import type { Navigator } from '@/platform/navigation/navigator'
import type { Sanction } from '../domain/sanction'
import { sanctionNoticesProvider } from './sanction_notices'

/**
 * Collected anew for each test, so that one test's failures don't count in the next.
 */
let reports: string[]
beforeEach(() => {
  vi.useFakeTimers()
  reports = collectReports()
})
afterEach(() => void vi.useRealTimers())

/**
 * Moves the fake clock and lets promises settle on the way. The default of three seconds is enough
 * for a first notice to open.
 */
const pass = (milliseconds = 3_000) => vi.advanceTimersByTimeAsync(milliseconds)

/**
 * As the service writes it, with the type in capitals and the time as text, so the real reader is
 * tested too. It has no end.
 */
const mute = (id: string) => ({
  id,
  type: 'MUTE',
  reason: { kind: 'staff', text: 'Spam' },
  createdAt: '2026-01-01T00:00:00.000Z',
  active: true,
  needsAdminReview: false,
})

interface Notice {
  readonly id: string
  readonly see: () => void
  readonly close: () => void
}

/** A member's phone, and what the service still has to tell them. */
async function phone(pending: object[]) {
  // Mutable on purpose: a test changes what the service has, or whether it answers, in the middle
  // of its story.
  const service = { pending, isThere: true }
  const acknowledged: string[] = []
  const network = new ScriptedNetwork(({ method, url }) => {
    if (!service.isThere) return 'lost'
    // The id is the last part of the path. It is noted even though the pending list stays as it
    // was, so the service can go on offering a sanction that was seen.
    if (method === 'DELETE') acknowledged.push(url.split('/').at(-1)!)
    return { body: { sanctions: service.pending } }
  })
  const notices: Notice[] = []
  // The promise stays open until the test closes the notice, as a real page would, and this holds
  // back those that wait behind it.
  const open: Navigator['open'] = (_, build) =>
    new Promise(close => {
      // Takes the props from the element without rendering it. So nothing is seen by itself, and a
      // test must call see().
      const { props } = build(undefined as never) as { props: { sanction: Sanction; onSeen: () => void } }
      notices.push({ id: props.sanction.id, see: props.onSeen, close: () => close(undefined) })
    })
  const socket = new ScriptedService()
  const { scope, lifecycle, session } = startPhone(
    await secretsOf('anna', 'boris'),
    override(fetchProvider, () => network.fetch),
    override(connectProvider, () => socket.connect),
    override(openPagesProvider, () => () => ({ open }) as Navigator),
  )
  // No screen watches these here, so the test subscribes to keep them running.
  scope.subscribe(newsLineProvider, () => {})
  scope.subscribe(sanctionNoticesProvider, () => {})
  await pass()
  // Hiding and resuming the app makes it ask for the pending notices again.
  const comeBack = async () => {
    lifecycle.change({ state: 'hidden' })
    lifecycle.change({ state: 'resumed' })
    await pass()
  }
  const ids = () => notices.map(({ id }) => id)
  return { service, socket, session, notices, ids, acknowledged, comeBack }
}

test('a sanction is told once, by whatever roads it comes, and stays with the service until it was seen', async () => {
  // "second" comes by both roads, from the pending list and over the socket, and must still be
  // shown once.
  const { socket, notices, ids, acknowledged, comeBack } = await phone([mute('first'), mute('second')])
  socket.tell('moderation:sanction', { sanction: mute('second') })
  socket.tell('moderation:sanction', { sanction: mute('third') })
  await comeBack()
  // The first is still open, so the others wait, and opening it is not enough for an
  // acknowledgement.
  expect(ids()).toEqual(['first'])
  expect(acknowledged).toEqual([])

  notices[0]!.see()
  notices[0]!.close()
  await pass()
  expect(acknowledged).toEqual(['first'])
  // The service still has it: it has not heard.
  await comeBack()
  expect(ids()).toEqual(['first'])
  // The second entry comes from the renewed list: a sanction already seen is not shown, only
  // acknowledged again.
  expect(acknowledged).toEqual(['first', 'first'])

  // The others follow, each when the member has been left alone for a while.
  for (const next of ['second', 'third']) {
    // Three seconds were too short for the next one after a notice that was seen; ten are enough.
    await pass(10_000)
    expect(ids().at(-1)).toBe(next)
    notices.at(-1)!.see()
    notices.at(-1)!.close()
  }
  // The pending list still names the first two, yet nothing is shown again.
  await pass(20_000)
  expect(ids()).toEqual(['first', 'second', 'third'])
})

test('a notice that went with its page, or found no service, comes with the next look', async () => {
  const { service, notices, ids, comeBack } = await phone([mute('first')])
  // Closed without having been seen, so the sanction is forgotten and may be shown anew.
  notices[0]!.close()
  service.isThere = false
  await comeBack()
  // The list could not be read this time, so there is nothing new to show.
  expect(ids()).toEqual(['first'])
  service.isThere = true
  await comeBack()
  expect(ids()).toEqual(['first', 'first'])
  // A lost connection is expected and must not count as an error to report.
  expect(reports).toEqual([])
})

test('one that only a newer app can read is reported, and hides no later one', async () => {
  // The unreadable second entry fails the whole list, so the readable first one isn't shown
  // either.
  const { socket, ids } = await phone([mute('first'), { ...mute('second'), type: 'EXILE' }])
  expect(ids()).toEqual([])
  // Once for each question: the first connection asks again.
  expect([...new Set(reports)]).toEqual([expect.stringContaining('EXILE')])
  // Events are read one by one: this one is dropped, and the next still gets through.
  socket.tell('moderation:sanction', { sanction: { ...mute('third'), type: 'EXILE' } })
  socket.tell('moderation:sanction', { sanction: mute('fourth') })
  await pass()
  expect(ids()).toEqual(['fourth'])
})
