// Who is told a lot at once must still be heard: an event draws the rows that it changes, and no others.
import type { Page } from '@playwright/test'
import { expectPicture } from './streams'
import { expect, signIn, test } from './tavo'

interface Fiber {
  type: unknown
  flags: number
  stateNode: unknown
  alternate: Fiber | null
  return: Fiber | null
  child: Fiber | null
  sibling: Fiber | null
}

declare global {
  interface Window {
    /** The rows in which something was drawn. */
    drawn: Set<Element>
    before: Element[]
  }
}

/** Poses as React's developer tools, which are told of everything that is drawn. */
function watchReact() {
  window.drawn = new Set()
  const look = (fiber: Fiber) => {
    const before = fiber.alternate
    if (typeof fiber.type !== 'string' && (!before || fiber.flags & 1)) {
      let at = fiber.return
      while (at && !(at.stateNode instanceof Element)) at = at.return
      const row = (at?.stateNode as Element | undefined)?.closest('[aria-posinset], [role="log"] > div > *')
      if (row) window.drawn.add(row)
    }
    // A component that was not drawn again has kept its child.
    if (before && before.child === fiber.child) return
    for (let child = fiber.child; child; child = child.sibling) look(child)
  }
  const hook = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: (_: number, { current }: { current: Fiber }) => look(current),
    onCommitFiberUnmount() {},
    onPostCommitFiberRoot() {},
  }
  Object.assign(window, { __REACT_DEVTOOLS_GLOBAL_HOOK__: hook })
}

/** How many of the rows that were there are drawn again while something happens some times. */
async function drawnAgain(page: Page, list: string, act: (turn: number) => Promise<unknown>, times = 5) {
  const rows = page.locator(list).locator('[aria-posinset], > div > *')
  await act(0)
  await expect.poll(() => rows.count()).toBeGreaterThan(3)
  const before = await rows.elementHandles()
  await page.evaluate(() => window.drawn.clear())
  for (let turn = 1; turn <= times; turn++) await act(turn)
  const drawn = await Promise.all(before.map(row => row.evaluate(each => window.drawn.has(each as Element))))
  return drawn.filter(Boolean).length
}

test.beforeEach(({ page }) => page.addInitScript(watchReact))

test('a message draws its own row, and one in the list of chats', async ({ page, controls }) => {
  await signIn(page, controls)
  const to = await controls.idOf('mira')
  const { items } = await controls.as('mira', 'GET', 'chats')
  const { peer } = items[2]
  const say = async (turn: number) => {
    await controls.ask('POST', 'messages', { from: peer.id, to, text: `Line ${turn}` })
    await expect(page.getByText(`Line ${turn}`).last()).toBeVisible()
  }
  await page.goto('/chats')
  expect(await drawnAgain(page, 'ul', say)).toBe(1)
  await page.getByRole('button', { name: peer.displayName }).first().tap()
  expect(await drawnAgain(page, '[aria-label="Messages"] ul', say)).toBe(0)
})

test('in a stream, a line draws its own row', async ({ page, controls }) => {
  await signIn(page, controls)
  const [{ id }] = await controls.as('mira', 'GET', 'live')
  const { items } = await controls.as('mira', 'GET', 'chats')
  const people = items.slice(0, 5).map((each: { peer: object }) => each.peer)
  await page.goto(`/live/${id}`)
  await expectPicture(page)
  const say = async (turn: number) => {
    // The members take turns, since nobody may write so much so fast.
    await controls.as(people[turn % 5].username, 'POST', `live/${id}/chat`, { text: `Line ${turn}` })
    await expect(page.getByRole('log').getByText(`Line ${turn}`)).toBeVisible()
  }
  for (const turn of [7, 8, 9]) await say(turn)
  expect(await drawnAgain(page, '[role="log"]', say)).toBe(0)
})

test('in the ranking of a stream, a gift draws the row of its giver', async ({ page, controls }) => {
  await signIn(page, controls)
  const streams: { id: string }[] = await controls.as('mira', 'GET', 'live')
  const rankings = await Promise.all(
    streams.map(async ({ id }) => ({
      id,
      ...(await controls.as('mira', 'GET', `live/${id}/gifts/ranking`)),
    })),
  )
  const { id: streamId, items } = rankings.find(each => each.items.length > 3)
  const { user, points } = items[0]
  await page.goto(`/live/${streamId}`)
  await page.getByRole('button', { name: 'Full ranking' }).tap()
  const give = async (turn: number) => {
    const gift = { streamId, giftId: 'heart', senderId: user.id }
    // One gift plays at a time.
    await expect(() => controls.ask('POST', 'gifts', gift)).toPass()
    const now = `#1 ${user.displayName} · ${points + 10 * (turn + 1)} points`
    await expect(page.getByText(now)).toBeVisible()
  }
  expect(await drawnAgain(page, '[role="dialog"] ul', give, 2)).toBe(1)
})
