/*
 * Checks that a purchase of a live background holds against late, refused and missing answers.
 * Requests wait in a map until a test answers them by name, so each test decides the order in
 * which replies arrive. The tests then compare the shown balance and ownership with the states
 * before and after.
 */
import { expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { type LiveBackgroundCatalog, liveBackgroundCatalogProvider } from './live_background_catalog'

/**
 * The list has a single offer for 400 coins, so shown() can look at the first entry alone.
 */
const catalog = (balance: number, owned: boolean): Reply => ({
  body: { balance, backgrounds: [{ background: 'POCKET_WATCH', coinPrice: 400, owned }] },
})
const tooLittle: Reply = { status: 409, body: { code: 'insufficient_tavo_coins' } }

const before = { balance: 500, owned: false }
/**
 * The price is taken off once: 500 - 400 = 100.
 */
const after = { balance: 100, owned: true }

/** Boris looks at what is sold. The service answers when it is told to, request by request. */
async function phone() {
  collectReports()
  // Keyed by method and shortened path, such as "GET live-backgrounds". A second request with the
  // same key replaces the first, which then can't be answered any more.
  const waiting = new Map<string, (reply: Reply) => void>()
  const network = new ScriptedNetwork(
    ({ method, url }) =>
      new Promise(answer =>
        waiting.set(`${method} ${new URL(url).pathname.replace('/v1/users/me/', '')}`, answer),
      ),
  )
  const { scope, session } = startPhone(
    await secretsOf('anna', 'boris'),
    override(fetchProvider, () => network.fetch),
  )
  await vi.waitFor(() => expect(session.state.phase).toBe('signedIn'))
  let shown: LiveBackgroundCatalog | undefined
  scope.listen(liveBackgroundCatalogProvider, ({ value }) => {
    shown = value
  })
  return {
    session,
    buy: () => scope.read(liveBackgroundCatalogProvider.controller).buy('pocketWatch'),
    refresh: () => scope.read(liveBackgroundCatalogProvider.controller).refreshQuietly(),
    shown: () => shown && { balance: shown.balance, owned: shown.backgrounds[0]!.owned },
    async answer(request: string, reply: Reply) {
      // The request may not have been sent yet when a test wants to answer it, so this waits for
      // it to appear.
      await vi.waitFor(() => expect([...waiting.keys()]).toContain(request))
      waiting.get(request)!(reply)
      waiting.delete(request)
    },
  }
}

const list = 'GET live-backgrounds'
const purchase = 'PUT live-backgrounds/POCKET_WATCH'

test('what is bought stays so, whatever an older answer says', async () => {
  const { answer, buy, refresh, shown } = await phone()
  await answer(list, catalog(500, false))
  await vi.waitFor(() => expect(shown()).toEqual(before))
  const bought = buy()
  // Asked for before the purchase is answered, so its reply below still tells of 500 coins and
  // nothing owned.
  const refreshed = refresh()
  await answer(purchase, catalog(100, true))
  await bought
  // The list is still unanswered here, so these numbers come from the update that buy() makes
  // itself.
  expect(shown()).toEqual(after)
  await answer(list, catalog(500, false))
  await refreshed
  expect(shown()).toEqual(after)
})

test('a refusal reaches who buys, and changes nothing', async () => {
  const { answer, buy, shown } = await phone()
  await answer(list, catalog(500, false))
  // The expectation is attached before the reply is given, so the rejection is never left
  // unhandled.
  const refused = expect(buy()).rejects.toMatchObject({ code: 'insufficient_tavo_coins' })
  await answer(purchase, tooLittle)
  await refused
  expect(shown()).toEqual(before)
})

test('another account sees nothing of it', async () => {
  const { answer, buy, shown, session } = await phone()
  await answer(list, catalog(500, false))
  const late = expect(buy()).rejects.toThrow()
  await answer('PUT live-backgrounds/POCKET_WATCH', 'silence')
  // The purchase is still open when the account changes. It has to fail for its caller, and the
  // catalog of the first account has to disappear.
  await session.switchAccount('anna')
  await late
  await vi.waitFor(() => expect(shown()).toBeUndefined())
})
