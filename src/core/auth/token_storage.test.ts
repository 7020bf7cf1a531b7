/*
 * Checks what the storage of logins writes to its record, what it keeps in memory, and how the two
 * stay in step. Nearly every test works on in-memory secrets and compares the raw record or the
 * returned logins; a second storage on the same secrets stands for a restart or another window.
 * The later tests damage the record, make it unreadable, or let writing fail.
 */
import { expect, test, vi } from 'vitest'
import { SecretLost, SecureStorageUnavailable } from '@/platform/files/secure_storage'
import { collectReports, loginFor, MemorySecrets, storageOn, tokensOf } from './testing'

/**
 * Leases for a session that goes on and for one that has ended.
 */
const always = { isCurrent: true }
const over = { isCurrent: false }

test('keeps the logins of several accounts in one record', async () => {
  const secrets = new MemorySecrets()
  const storage = storageOn(secrets)
  const anna = { access: tokensOf('anna').accessToken, refresh: tokensOf('anna').refreshToken }
  const boris = { access: tokensOf('boris').accessToken, refresh: tokensOf('boris').refreshToken }

  await storage.storeLogin(loginFor('anna', 'anna@tavo.app'), always)
  expect(secrets.stored).toEqual({ version: 1, active: { ...anna, name: 'anna@tavo.app' }, saved: {} })

  // Puts Anna aside with nobody active. The given label replaces her old one as a whole.
  await storage.switchLogin(undefined, { name: 'Anna', avatarUrl: '/a.jpg' }, always)
  await storage.storeLogin(loginFor('boris'), always)
  const annaSaved = { ...anna, name: 'Anna', avatar: '/a.jpg' }
  expect(secrets.stored).toEqual({ version: 1, active: boris, saved: { anna: annaSaved } })

  // As after a restart.
  const restarted = storageOn(secrets)
  // The new storage has nothing in memory, so this comes from the record alone.
  expect(await restarted.readSavedAccounts()).toEqual([
    { userId: 'anna', label: { name: 'Anna', avatarUrl: '/a.jpg' } },
  ])
  expect(await restarted.switchLogin('boris', undefined, always), 'already active').toBe(false)
  expect(await restarted.switchLogin('carl', undefined, always), 'not kept here').toBe(false)
  expect(await restarted.switchLogin('anna', undefined, always)).toBe(true)
  expect(secrets.stored).toEqual({ version: 1, active: annaSaved, saved: { boris } })

  expect(await restarted.takeTokens(always)).toEqual(tokensOf('anna'))
  expect(await restarted.switchLogin('boris', undefined, always)).toBe(true)
  await restarted.takeTokens(always)
  // Taking the last login leaves nothing to write, so the record is deleted instead of being
  // stored empty.
  expect(secrets.records.size, 'no login, no record').toBe(0)
})

test('what belongs to a session that is over changes nothing', async () => {
  const storage = storageOn(new MemorySecrets())
  await storage.storeLogin(loginFor('anna'), always)
  const { generation } = storage

  expect(await storage.storeLogin(loginFor('boris'), over)).toBe(false)
  expect(await storage.switchLogin(undefined, undefined, over)).toBe(false)
  expect(await storage.takeTokens(over)).toBeUndefined()
  // This call takes no lease: it compares tokens, and the pair after 7 refreshes is not the active
  // one.
  expect(await storage.clearIfActive(tokensOf('anna', 7))).toBe(false)
  expect((await storage.readActive())?.userId).toBe('anna')
  // Generations are compared by identity, so even an equal new object would count as a change.
  expect(storage.generation).toBe(generation)
})

const active = { access: tokensOf('anna').accessToken, refresh: 'r' }
/**
 * The access token names Boris, so the same login is valid under his id and damaged under "carl".
 */
const saved = { access: tokensOf('boris').accessToken, refresh: 'r' }
// Columns: the case, the record, the active account that is still found, and the saved ones.
test.each([
  ['not JSON', '{"version":1,"active":{"access":"secret', undefined, []],
  ['of a later version', JSON.stringify({ version: 2, active, saved: {} }), undefined, []],
  [
    'with an active token that names nobody',
    JSON.stringify({ version: 1, active: { access: 'secret', refresh: 'r' }, saved: { boris: saved } }),
    undefined,
    ['boris'],
  ],
  [
    'with a saved login of another account',
    JSON.stringify({ version: 1, active, saved: { carl: saved, boris: saved } }),
    'anna',
    ['boris'],
  ],
])('a damaged record is set aside and the rest of it used: %s', async (_, record, userId, savedIds) => {
  const reports = collectReports()
  const secrets = new MemorySecrets(record)
  const storage = storageOn(secrets, 'carl', 'anna', 'eva')

  expect((await storage.readActive())?.userId).toBe(userId)
  expect((await storage.readSavedAccounts()).map(account => account.userId)).toEqual(savedIds)
  // Two reads give one report: the second finds the same text and answers from memory.
  expect(reports).toHaveLength(1)
  expect(reports[0]).not.toContain('secret')

  // A member whose login is lost comes back one day, and finds everything as it was.
  await storage.storeLogin(loginFor('dora'), always)
  const restarted = storageOn(secrets)
  await restarted.takeTokens(always)
  // Accounts with data but no readable login. In the last case Anna and Boris are found, which
  // leaves Carl and Eva.
  const lost = ['carl', 'anna', 'eva'].filter(id => id !== userId && !savedIds.includes(id))
  expect(restarted.remainingIds).toEqual(new Set([...savedIds, ...lost]))
  await restarted.storeLogin(loginFor('eva'), always)
  await restarted.takeTokens(always)
  expect(restarted.remainingIds).not.toContain('eva')
  // The damaged text is kept unchanged under a key of its own, whatever is written later.
  expect([...secrets.records.values()]).toContain(record)
})

test('a record that can never be decrypted again is like none, but nothing is deleted for it', async () => {
  collectReports()
  const secrets = new MemorySecrets()
  const storage = storageOn(secrets, 'anna')
  // Every operation now fails with this error. Reading treats it as a missing record, and accounts
  // with data count as lost.
  secrets.problem = new SecretLost()
  expect(await storage.readActive()).toBeUndefined()
  expect(storage.remainingIds).toEqual(new Set(['anna']))
})

test('a refresh that ends late, in another window too, renews the login that was put aside', async () => {
  const secrets = new MemorySecrets()
  const [window, other] = [storageOn(secrets), storageOn(secrets)]
  await window.storeLogin(loginFor('anna'), always)
  // The first window still has Anna as active in its memory; only the record says otherwise.
  await other.switchLogin(undefined, undefined, always)
  const { generation } = window

  // Rereads the record first, finds Anna among the saved logins and renews her there, without
  // making her active again.
  expect(await window.replaceTokens(tokensOf('anna'), tokensOf('anna', 1))).toBe(true)
  expect(await window.readActive()).toBeUndefined()
  expect(window.generation, 'what this window still does for Anna is over').not.toBe(generation)

  await other.switchLogin('anna', undefined, always)
  expect((await other.readActive())?.tokens).toEqual(tokensOf('anna', 1))
  expect(await other.replaceTokens(tokensOf('boris'), tokensOf('boris', 1)), 'nobody keeps it').toBe(false)
})

test('on a full phone, renewed tokens are good at once, and stored as soon as there is room', async () => {
  vi.useFakeTimers()
  collectReports()
  const secrets = new MemorySecrets()
  const storage = storageOn(secrets)
  await storage.storeLogin(loginFor('anna'), always)
  const { write } = secrets
  secrets.write = () => Promise.reject(new SecureStorageUnavailable())
  expect(await storage.replaceTokens(tokensOf('anna'), tokensOf('anna', 1))).toBe(true)
  // Retries at 30 and 60 seconds fail, and each plans the next one.
  await vi.advanceTimersByTimeAsync(70_000)
  // A newer pair starts the wait afresh, so the next try comes at 100 seconds.
  expect(await storage.replaceTokens(tokensOf('anna', 1), tokensOf('anna', 2))).toBe(true)
  // The stored text is still the old one that memory was based on, so the newer tokens in memory
  // win.
  expect((await storage.rereadActive())?.tokens).toEqual(tokensOf('anna', 2))
  secrets.write = write
  await vi.advanceTimersByTimeAsync(30_000)
  // Only a fresh storage proves that the tokens reached the record.
  expect((await storageOn(secrets).readActive())?.tokens).toEqual(tokensOf('anna', 2))
  vi.useRealTimers()
})
