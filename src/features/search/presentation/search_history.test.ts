/*
 * Tests the search history through its provider, on a started app with files in memory. They cover
 * the order and the limit of the list, stored data that can't be read, and the separation of
 * accounts.
 */
import { expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import type { JsonObject } from '@/core/json'
import { localStoreProvider } from '@/core/storage/account_stores'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { keyOfVisit } from '../domain/search_visit'
import { searchHistoryProvider } from './search_history'

async function phone(stored?: JsonObject) {
  const reports = collectReports()
  const files = memoryFiles()
  const start = async () => {
    const started = startPhone(
      await secretsOf('ilya', 'anna'),
      override(filesProvider, () => files),
    )
    await vi.waitFor(() => expect(started.session.state.phase).toBe('signedIn'))
    return started
  }
  const { scope, session } = await start()
  // Looked up again on each call, as are the keys and the history below, because the tests switch
  // accounts on the same scope.
  const store = () => scope.read(localStoreProvider)
  // Written before the tests touch the history, so that they meet it as something left from
  // earlier.
  if (stored) await store().write('durable:search-history', stored, { durable: true })
  const keys = () => scope.read(searchHistoryProvider).value?.map(keyOfVisit)
  return { scope, session, store, keys, reports, history: () => scope.read(searchHistoryProvider.controller) }
}

const query = (text: string) => ({ kind: 'query', query: text }) as const

test('the latest visit comes first, each stands there once, and twenty are kept', async () => {
  const { keys, store, history } = await phone()
  const user = { id: 'mira', displayName: 'Mira', isVerified: false, hasTavoPlus: false }
  // Not awaited, so the records are made while earlier ones may still be under way. Nineteen
  // queries and Mira make 20. `Cats 18` and the renamed Mira replace entries with the same key, so
  // the count stays at 20. The hashtag would be the 21st, and pushes out `cats 0`, which leaves
  // `cats 1` last.
  for (let i = 0; i < 19; i++) void history().record(query(`cats ${i}`))
  void history().record({ kind: 'person', user })
  void history().record(query('Cats 18'))
  void history().record({ kind: 'person', user: { ...user, displayName: 'Mira K.' } })
  await history().record({ kind: 'hashtag', tag: 'cats' })
  expect(keys()).toHaveLength(20)
  expect(keys()!.slice(0, 3)).toEqual(['hashtag:cats', 'person:mira', 'query:cats 18'])
  expect(keys()!.at(-1)).toBe('query:cats 1')
  await history().remove('person:mira')
  // With Mira gone, `Cats 18` moves up to index 1, and the stored spelling is the later one.
  expect(await store().read('durable:search-history')).toHaveProperty('items.1.query', 'Cats 18')
})

// Each stored value breaks one rule: the version, the limit of twenty by one entry, or the known
// kinds. Recording must then fail and not write over what is there.
test.each([
  ['of a newer app', { version: 2, items: [] }],
  ['that is too long', { version: 1, items: Array.from({ length: 21 }, (_, i) => query(`${i}`)) }],
  ['with something unknown', { version: 1, items: [{ kind: 'place' }] }],
])('a history %s is told of, and stays as it is', async (_, stored) => {
  const { scope, store, history } = await phone(stored)
  await expect(history().record(query('cats'))).rejects.toThrow()
  expect(scope.read(searchHistoryProvider)).toMatchObject({ error: expect.any(Error), busy: false })
  expect(await store().read('durable:search-history')).toEqual(stored)
})

test('another account never sees it', async () => {
  const { scope, session, keys, history } = await phone()
  const seen: unknown[] = []
  scope.listen(searchHistoryProvider, ({ value }) => seen.push(value?.length))
  await history().record(query('cats'))
  await session.switchAccount('ilya')
  await vi.waitFor(() => expect(keys()).toEqual([]))
  // The undefined between 1 and 0 is the point: the first account's list is gone before the
  // other's empty one arrives.
  expect(seen).toEqual([0, 1, undefined, 0])
  await session.switchAccount('anna')
  await vi.waitFor(() => expect(keys()).toEqual(['query:cats']))
})
