/*
 * Runs the secure storage with the real Web Crypto on a simulated IndexedDB that is empty before
 * each test. Scopes made side by side share that database but nothing in memory, as a page and its
 * service worker do. Some tests go past the storage to the raw records, to see what lies on the
 * disk or to take the key away.
 */
import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { beforeEach, expect, test, vi } from 'vitest'
import { createScope } from '../container/container'
import { databaseProvider } from './database'
import { secureStorageProvider } from './secure_storage'

beforeEach(() => {
  vi.stubGlobal('indexedDB', new IDBFactory())
})

test('page and service worker, both writing first, read what the other wrote', async () => {
  const [page, worker] = [
    createScope().read(secureStorageProvider),
    createScope().read(secureStorageProvider),
  ]
  // Neither finds a key yet. Each can read the other's secret afterwards only if both ended up
  // with the same one.
  await Promise.all([page.write('a', 'of the page'), worker.write('b', 'of the worker')])
  expect(await worker.read('a')).toBe('of the page')
  expect(await page.read('b')).toBe('of the worker')
  await page.delete('a')
  expect(await worker.read('a')).toBeUndefined()
})

test('neither the secret nor its key can be read from the disk', async () => {
  const scope = createScope()
  await scope.read(secureStorageProvider).write('tokens', 'refresh-token')
  const stored = await scope.read(databaseProvider).look('secrets', secrets => secrets.getAll())
  const key = stored.find((record): record is CryptoKey => record instanceof CryptoKey)!
  // Exporting fails because the key is not extractable, though whoever opens the database gets the
  // `CryptoKey` itself.
  await expect(crypto.subtle.exportKey('raw', key)).rejects.toThrow()
  const { data } = stored.find(record => 'data' in record)
  expect(Buffer.from(data).includes('refresh')).toBe(false)
})

test('a lost secret is told apart from storage that cannot be read now', async () => {
  const scope = createScope()
  const storage = scope.read(secureStorageProvider)
  await storage.write('tokens', 'x')

  const factory = indexedDB
  vi.stubGlobal('indexedDB', undefined)
  // The first storage has its connection already and would not notice the missing database, so
  // another one has to open it anew.
  const elsewhere = createScope().read(secureStorageProvider)
  await expect(elsewhere.read('tokens')).rejects.toMatchObject({ name: 'SecureStorageUnavailable' })
  vi.stubGlobal('indexedDB', factory)
  expect(await elsewhere.read('tokens')).toBe('x')

  // The encrypted record stays, but nothing can open it any more. The next write must work all the
  // same, under a new key.
  await scope.read(databaseProvider).change('secrets', secrets => secrets.delete('encryption key'))
  await expect(storage.read('tokens')).rejects.toMatchObject({ name: 'SecretLost' })
  await storage.write('tokens', 'y')
  expect(await storage.read('tokens')).toBe('y')
})

test('a sealed film opens as it was, and under its own name alone', async () => {
  const storage = createScope().read(secureStorageProvider)
  // The fill repeats over all nine million bytes, so any stretch left unencrypted would show the
  // words.
  const bytes = Buffer.alloc(9_000_000, 'a film')
  const sealed = await storage.seal('film', new Blob([bytes], { type: 'video/mp4' }))
  expect(Buffer.from(await sealed.arrayBuffer()).includes('a film')).toBe(false)
  const film = await storage.unseal('film', sealed)
  expect([film.type, bytes.equals(Buffer.from(await film.arrayBuffer()))]).toEqual(['video/mp4', true])
  // The name is bound to what was sealed, so one sealed file can't be passed off as another.
  await expect(storage.unseal('another', sealed)).rejects.toMatchObject({ name: 'SecretLost' })
})
