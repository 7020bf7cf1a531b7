import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { jwtSubject } from '@/core/auth/login'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { relationNewsProvider } from '@/features/people/data/relations'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { myPrivacyProvider, privacyActionsProvider } from './privacy_actions'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

const settled = () => vi.advanceTimersByTimeAsync(0)

/** Keeps the settings of two members, and answers changes only when told to, with `reply` if there is one. */
async function phone() {
  const open = { isPrivate: false, showActivity: true, callsFrom: 'EVERYONE', messagesFrom: 'EVERYONE' }
  const settings: Record<string, object> = { anna: open, boris: open }
  const waiting: ((reply?: Reply) => void)[] = []
  const changes: unknown[] = []
  const network = new ScriptedNetwork(async ({ method, headers, body }) => {
    const id = jwtSubject(headers.get('authorization')!.replace('Bearer ', ''))
    if (method === 'GET') return { body: { id, permissions: [], ...settings[id] } }
    changes.push(body)
    const reply = await new Promise<Reply | undefined>(answer => waiting.push(answer))
    if (typeof reply !== 'number') settings[id] = { ...settings[id], ...(body as object) }
    return reply ?? { body }
  })
  const { scope, session } = startPhone(
    await secretsOf('anna', 'boris'),
    override(fetchProvider, () => network.fetch),
  )
  await settled()
  scope.subscribe(myPrivacyProvider, () => {})
  await settled()
  let relationNews = 0
  scope.read(relationNewsProvider).listen(() => relationNews++)
  return {
    changes,
    session,
    actions: () => scope.read(privacyActionsProvider.controller),
    shown: () => ({ ...scope.read(myPrivacyProvider).value, ...scope.read(privacyActionsProvider) }),
    relationNews: () => relationNews,
    answer: (reply?: Reply) => {
      waiting.shift()!(reply)
      return settled()
    },
  }
}

test('quick changes show at once and are sent one after the other, each alone', async () => {
  const { actions, shown, changes, answer } = await phone()
  void actions().change('isPrivate', true)
  void actions().change('isPrivate', false)
  void actions().change('callsFrom', 'nobody')
  void actions().change('messagesFrom', 'everyone')
  await settled()
  expect(shown()).toMatchObject({ isPrivate: true, callsFrom: 'nobody' })
  expect(changes).toEqual([{ isPrivate: true }])
  await answer()
  expect(changes).toEqual([{ isPrivate: true }, { callsFrom: 'NOBODY' }])
  await answer()
  // What is so already is not sent.
  expect(changes).toHaveLength(2)
  expect(shown()).toEqual({
    isPrivate: true,
    showActivity: true,
    callsFrom: 'nobody',
    messagesFrom: 'everyone',
  })
})

test('a refused change returns to what it was, and stops none behind it', async () => {
  const { actions, shown, answer, relationNews } = await phone()
  const refused = actions().change('isPrivate', true)
  void actions().change('showActivity', false)
  await settled()
  await Promise.all([expect(refused).rejects.toMatchObject({ statusCode: 403 }), answer(403)])
  expect(shown()).toMatchObject({ isPrivate: false, showActivity: false })
  // Whatever the refusal meant, who shows relations asks again.
  expect(relationNews()).toBe(1)
  await answer()
  expect(shown()).toMatchObject({ isPrivate: false, showActivity: false })
  expect(relationNews()).toBe(1)
})

test('a change whose answer was lost shows as the service has it', async () => {
  const { actions, shown, answer } = await phone()
  const lost = actions().change('isPrivate', true)
  const failed = expect(lost).rejects.toMatchObject({ statusCode: undefined })
  await settled()
  for (let attempt = 0; attempt < 5; attempt++) {
    await answer('lost')
    await vi.advanceTimersByTimeAsync(10_000)
  }
  await failed
  expect(shown().isPrivate).toBe(true)
})

test('changes end with the session that they were made in', async () => {
  const { actions, shown, changes, answer, session } = await phone()
  const asBoris = [actions().change('isPrivate', true), actions().change('showActivity', false)]
  await settled()
  await session.switchAccount('anna')
  await settled()
  expect(shown()).toMatchObject({ isPrivate: false, showActivity: true })
  // Anna's changes wait for none of Boris's.
  void actions().change('callsFrom', 'following')
  await settled()
  expect(changes).toEqual([{ isPrivate: true }, { callsFrom: 'FOLLOWING' }])
  await answer()
  await answer()
  await Promise.all(asBoris)
  expect(changes).toHaveLength(2)
  expect(shown()).toMatchObject({ isPrivate: false, showActivity: true, callsFrom: 'following' })
})
