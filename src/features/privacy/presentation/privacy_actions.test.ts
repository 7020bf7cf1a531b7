/*
 * Tests how privacy changes go through the outbox, with the app's providers running over a
 * scripted network and a fake clock. A test makes changes, lets pending work run, then answers the
 * held requests one by one and compares what the member sees with what was sent. Boris is signed
 * in at the start, so his requests are recorded bare and those of Anna under her name.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { jwtSubject } from '@/core/auth/login'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { feedbackProvider } from '@/core/errors/feedback'
import { sendingProvider } from '@/core/outbox/sending'
import { startPhone } from '@/core/testing'
import { relationNewsProvider } from '@/features/people/data/relations'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import type { MyPrivacy } from '../domain/privacy'
import {
  changePrivacyProvider,
  leavingPrivacyProvider,
  myPrivacyProvider,
  shownPrivacyProvider,
} from './privacy_actions'

beforeEach(() => {
  // Some tests wait out pauses of up to a minute, which take no real time on a fake clock.
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * Runs the promises and timers that are due within 10 ms, enough for a change to get from the
 * outbox to the network.
 */
const settled = () => vi.advanceTimersByTimeAsync(10)

/**
 * Ties the value to the setting: isPrivate takes a boolean, callsFrom one of the contact choices.
 */
type ChangePrivacy = <K extends keyof MyPrivacy>(setting: K, value: MyPrivacy[K]) => Promise<void>

/** Keeps the settings of two members, and answers changes only when told to, with `reply` if there is one. */
async function phone() {
  // Choices have the service's spelling here; the app reads 'EVERYONE' as 'everyone'.
  const open = { isPrivate: false, showActivity: true, callsFrom: 'EVERYONE', messagesFrom: 'EVERYONE' }
  const settings: Record<string, object> = { anna: open, boris: open }
  const waiting: ((reply?: Reply) => void)[] = []
  const changes: unknown[] = []
  const network = new ScriptedNetwork(async ({ method, headers, body }) => {
    // The member is taken from the request's own token, so a change that leaves after a switch of
    // accounts still counts for whoever made it.
    const id = jwtSubject(headers.get('authorization')!.replace('Bearer ', ''))
    if (method === 'GET') return { body: { id, permissions: [], ...settings[id] } }
    changes.push(id === 'boris' ? body : { [id]: body })
    // The request hangs here until answer() takes its resolver from the front of the queue.
    const reply = await new Promise<Reply | undefined>(answer => waiting.push(answer))
    // A number is a failed status such as 403 and leaves the settings alone. A new object is made
    // because both members start out sharing `open`.
    if (typeof reply !== 'number') settings[id] = { ...settings[id], ...(body as object) }
    return reply ?? { body }
  })
  const told: string[] = []
  const { scope, session } = startPhone(
    await secretsOf('anna', 'boris'),
    override(fetchProvider, () => network.fetch),
    override(feedbackProvider, () => ({ show: async text => void told.push(text) })),
  )
  scope.subscribe(sendingProvider, () => {})
  await settled()
  scope.subscribe(myPrivacyProvider, () => {})
  await settled()
  // Counted from here on, so news told during the start is left out.
  let relationNews = 0
  scope.read(relationNewsProvider).listen(() => relationNews++)
  return {
    changes,
    session,
    told,
    change: ((setting, value) => scope.read(changePrivacyProvider)(setting, value)) as ChangePrivacy,
    shown: () => scope.read(shownPrivacyProvider).value,
    leaving: () => scope.read(leavingPrivacyProvider),
    relationNews: () => relationNews,
    // Answers the oldest request still held, and throws when there is none.
    answer: (reply?: Reply) => {
      waiting.shift()!(reply)
      return settled()
    },
  }
}

test('quick changes show at once and are sent one after the other, each alone', async () => {
  const { change, shown, changes, answer } = await phone()
  void change('isPrivate', true)
  // This one is dropped, not queued: true goes out and stays, as the checks below show.
  void change('isPrivate', false)
  void change('callsFrom', 'nobody')
  // What is so already is not sent.
  void change('messagesFrom', 'everyone')
  await settled()
  expect(shown()).toMatchObject({ isPrivate: true, callsFrom: 'nobody' })
  expect(changes).toEqual([{ isPrivate: true }])
  await answer()
  expect(changes).toEqual([{ isPrivate: true }, { callsFrom: 'NOBODY' }])
  await answer()
  expect(shown()).toEqual({
    isPrivate: true,
    showActivity: true,
    callsFrom: 'nobody',
    messagesFrom: 'everyone',
  })
})

test('what waits for the line can be changed back, and is then not sent any more', async () => {
  const { change, shown, leaving, changes, answer } = await phone()
  await change('isPrivate', true)
  await change('callsFrom', 'nobody')
  await settled()
  // The tries fail until isPrivate is no longer leaving, for until then changePrivacy would ignore
  // the change back to false.
  while ('isPrivate' in leaving()) {
    await answer(503)
    await vi.advanceTimersByTimeAsync(10_000)
  }
  const before = changes.length
  await change('isPrivate', false)
  expect(shown()).toMatchObject({ isPrivate: false, callsFrom: 'nobody' })
  // Two answers for one new entry in `changes`: a request was already being held when `before` was
  // taken.
  await answer()
  await answer()
  // Gives the old isPrivate: true time to turn up in `changes`, if it were still queued.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(changes.slice(before)).toEqual([{ isPrivate: false }])
})

test('a refused change returns to what it was, says so, and stops none behind it', async () => {
  const { change, shown, told, answer, relationNews } = await phone()
  await change('isPrivate', true)
  void change('showActivity', false)
  await settled()
  await answer(403)
  // Only isPrivate falls back; showActivity keeps its new value while its own request is
  // unanswered.
  expect(shown()).toMatchObject({ isPrivate: false, showActivity: false })
  expect(told).toHaveLength(1)
  // Whatever the refusal meant, who shows relations asks again.
  expect(relationNews()).toBe(1)
  await answer()
  expect(shown()).toMatchObject({ isPrivate: false, showActivity: false })
  // showActivity has settled by now as well, but it tells no news about relations.
  expect(relationNews()).toBe(1)
})

test('changes go on in the name of who made them, and show to nobody else', async () => {
  const { change, shown, changes, answer, session } = await phone()
  await change('isPrivate', true)
  await change('showActivity', false)
  await settled()
  await session.switchAccount('anna')
  await settled()
  // Anna sees her own settings as they began, while Boris's two changes are still unanswered.
  expect(shown()).toMatchObject({ isPrivate: false, showActivity: true })
  // Anna's changes wait for none of Boris's.
  await change('callsFrom', 'following')
  await settled()
  expect(changes).toEqual([{ isPrivate: true }, { anna: { callsFrom: 'FOLLOWING' } }])
  // In order, these answer Boris's isPrivate, Anna's callsFrom and Boris's showActivity, which is
  // sent only after the first answer.
  for (let i = 0; i < 3; i++) await answer()
  expect(changes.at(-1)).toEqual({ showActivity: false })
  expect(shown()).toMatchObject({ isPrivate: false, showActivity: true, callsFrom: 'following' })
})
