import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createScope, override } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { collectReports } from '../auth/testing'
import type { JsonObject } from '../json'
import { deviceStoreProvider } from '../storage/local_store'
import { appConfigProvider } from './app_config'
import { configPart, integers } from './config_part'
import { serverConfigPartsProvider, serverConfigProvider } from './server_config'

const codeLength = configPart('auth', json => integers(json, 'codeLength').codeLength)
const chatLimits = configPart('chat', json => integers(json, 'messageMax'))

const rules = (length: number, max = 4000): JsonObject => ({
  auth: { codeLength: length },
  chat: { messageMax: max, photos: { max: 10, types: ['jpeg'] } },
})
const outdated = { ...rules(4), auth: { codeLength: 'six' } }

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

async function start(kept: JsonObject | undefined, ...replies: Reply[]) {
  const network = ScriptedNetwork.inTurn(...replies)
  const failures: string[] = []
  const scope = createScope({
    overrides: [
      override(filesProvider, memoryFiles),
      override(fetchProvider, () => network.fetch),
      override(appConfigProvider, () => ({ apiBase: 'https://api.tavo.test' })),
      override(serverConfigPartsProvider, () => [codeLength, chatLimits]),
    ],
    observer: (provider, error) => failures.push(`${provider}: ${error}`),
  })
  if (kept) await scope.read(deviceStoreProvider).write('app-config', kept)
  const shown: unknown[] = []
  scope.listen(serverConfigProvider, ({ value, error }) => {
    const now = value ? (value.auth as JsonObject).codeLength : error ? 'failure' : 'nothing'
    if (now !== shown.at(-1)) shown.push(now)
  })
  return {
    scope,
    shown,
    failures,
    network,
    keptNow: () => scope.read(deviceStoreProvider).read('app-config'),
  }
}

test.each<[string, JsonObject | undefined, Reply[], unknown[]]>([
  ['the first start waits for the service', undefined, [{ body: rules(6) }], [6]],
  ['a kept copy shows at once, then the newest', rules(4), [{ body: rules(6) }], [4, 6]],
  ['a kept copy serves without a network', rules(4), ['lost'], [4]],
  ['a kept copy of which one part cannot be read does not', outdated, [{ body: rules(6) }], [6]],
  ['… unless the service gives none, and is asked again', outdated, [404, { body: rules(6) }], ['six', 6]],
  ['without either, it asks again by itself', undefined, [404, 404, { body: rules(6) }], ['failure', 6]],
])('%s', async (_, kept, replies, expected) => {
  const { shown, keptNow } = await start(kept, ...replies)
  await vi.advanceTimersByTimeAsync(90_000)
  expect(shown).toEqual(expected)
  expect(await keptNow()).toEqual(replies.at(-1) === 'lost' ? kept : rules(6))
})

test('several refreshes at once share one answer', async () => {
  const { scope, network } = await start(rules(4), { body: rules(6) })
  await vi.advanceTimersByTimeAsync(1000)
  const config = scope.read(serverConfigProvider.controller)
  await Promise.all([config.refresh(), config.refresh()])
  expect(network.requests).toHaveLength(2)
  await config.refresh()
  expect(network.requests).toHaveLength(3)
})

test('a part hears only of changes in its own section, and keeps the last one that it can read', async () => {
  const reports = collectReports()
  const { scope, failures, keptNow } = await start(
    rules(4),
    { body: rules(4) },
    { body: rules(4, 99) },
    { body: { chat: { photos: { types: ['jpeg'], max: 10 }, messageMax: 99 }, auth: { codeLength: 4 } } },
    { body: outdated },
  )
  await vi.advanceTimersByTimeAsync(1000)
  const heard: string[] = []
  scope.listen(codeLength, length => heard.push(`code ${length}`))
  scope.listen(chatLimits, ({ messageMax }) => heard.push(`message ${messageMax}`))

  await scope.read(serverConfigProvider.controller).refresh()
  expect(heard).toEqual(['message 99'])
  // The same rules in another order are no news.
  await scope.read(serverConfigProvider.controller).refresh()
  await scope.read(serverConfigProvider.controller).refresh()
  expect(heard).toEqual(['message 99', 'message 4000'])
  expect(reports).toEqual(['app config "auth" does not read: FormatError: auth.codeLength: expected integer'])
  expect(await keptNow()).toEqual(rules(4))
  expect(failures).toEqual([])
})

test('what can do without a section does, where none was ever readable', async () => {
  collectReports()
  const { scope } = await start(undefined, { body: outdated }, { body: rules(6) })
  await vi.advanceTimersByTimeAsync(1000)
  expect([scope.read(codeLength.ifReadable), scope.read(chatLimits.ifReadable)]).toEqual([
    undefined,
    { messageMax: 4000 },
  ])
  await scope.read(serverConfigProvider.controller).refresh()
  expect(scope.read(codeLength.ifReadable)).toBe(6)
})
