/*
 * Checks which reaction a tap sends, given what the store keeps, whether Tavo+ is active and which
 * account is in use. `openStream` starts a phone and subscribes to `quickReactionProvider`;
 * `shown` then waits a turn before it reads, so that loads and changes have arrived.
 */
import { beforeEach, expect, test } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { localStoreProvider } from '@/core/storage/account_stores'
import { startPhone } from '@/core/testing'
import { hasActiveTavoPlusProvider } from '@/features/subscriptions/presentation/tavo_plus'
import { override } from '@/platform/container/container'
import { wait } from '@/platform/time/timers'
import { chosenReactionProvider, quickReactionProvider } from './quick_reaction'

beforeEach(() => void collectReports())

async function openStream({ hasTavoPlus = false } = {}) {
  const { scope, session } = startPhone(
    await secretsOf('anna', 'boris'),
    override(hasActiveTavoPlusProvider, () => hasTavoPlus),
  )
  scope.subscribe(quickReactionProvider, () => {})
  await wait(0)
  const shown = async () => {
    await wait(0)
    return scope.read(quickReactionProvider).value
  }
  return { scope, session, shown, store: scope.read(localStoreProvider) }
}

// Kept are the names of the API, not those of the app. A name that is unknown, or no string at
// all, falls back to the heart, as does a rose without Tavo+.
test.each<[object | undefined, boolean, string]>([
  [undefined, false, 'heart'],
  [{ reaction: 'ROMA_FLAG' }, false, 'romaFlag'],
  [{ reaction: 'CONFETTI' }, false, 'heart'],
  [{ reaction: 7 }, false, 'heart'],
  [{ reaction: 'ROSE' }, false, 'heart'],
  [{ reaction: 'ROSE' }, true, 'rose'],
])('where %j is kept, and Tavo+ is %s, a tap sends %s', async (kept, hasTavoPlus, sent) => {
  const { scope, store, shown } = await openStream({ hasTavoPlus })
  if (kept) {
    await store.write('durable:live-reaction-selection', { ...kept }, { durable: true })
    // The choice was already loaded when the stream opened, so it has to be loaded again to see
    // what was just written.
    scope.invalidate(chosenReactionProvider)
  }
  expect(await shown()).toBe(sent)
})

// The first choice belongs to boris: anna still has the heart, and her fire leaves his applause as
// it was.
test('two accounts on one phone keep their own', async () => {
  const { scope, session, shown } = await openStream()
  await scope.read(chosenReactionProvider.controller).choose('clap')
  expect(await shown()).toBe('clap')
  await session.switchAccount('anna')
  expect(await shown()).toBe('heart')
  await scope.read(chosenReactionProvider.controller).choose('fire')
  await session.switchAccount('boris')
  expect(await shown()).toBe('clap')
})
