import type { BrowserContext, Page } from '@playwright/test'
import { FakeShade, hearsPushes, see } from './fake_shade'
import { holdBanners } from './held_banners'
import { type Controls, expect, signIn, test } from './tavo'

test.use({ serviceWorkers: 'allow' })

/** Nora, whose phone shows notifications, and Kenji, who writes to her. */
async function reachable(page: Page, context: BrowserContext, controls: Controls) {
  const shade = await FakeShade.of(context)
  const { id: nora } = await controls.ask('POST', 'members', { username: 'nora' })
  const kenji = await controls.idOf('kenji.mori')
  const write = (text: string) => controls.ask('POST', 'messages', { from: kenji, to: nora, text })
  await signIn(page, controls, 'nora')
  await hearsPushes(page, controls)
  return { shade, nora, kenji, write }
}

const bannerOf = (page: Page) => page.getByRole('status', { name: 'News' })

test('a conversation goes on while its reader leaves the app, comes back and closes it', async ({
  page,
  context,
  controls,
}) => {
  const { shade, nora, write } = await reachable(page, context, controls)
  const conversation = page.getByRole('main')
  await page.evaluate(holdBanners, 4_000)
  await write('Are you there?')
  await bannerOf(page).getByRole('button', { name: 'Are you there?' }).tap()
  await expect(conversation.getByRole('heading', { name: 'Kenji Mori' })).toBeVisible()
  // An unread message would also stand in the notification below, so this waits until it is read.
  const read = async () => (await controls.requests('/v1/chats/*')).some(({ path }) => path.endsWith('/read'))
  await expect.poll(read).toBe(true)

  await see(page, 'hidden')
  await write('Hello?')
  await write('I am outside')
  await expect.poll(shade.notes).toEqual(['Kenji Mori: I am outside\nHello?'])
  await see(page, 'visible')
  await expect(conversation).toContainText('I am outside')
  await expect.poll(shade.notes).toEqual([])

  await page.close()
  const pushed = await controls.ask('GET', `pushes?memberId=${nora}`)
  await shade.push({ ...pushed[0].data, text: 'Bye', alertId: 'closed' })
  await expect.poll(shade.notes).toEqual(['Kenji Mori: Bye'])
  await shade.tap('Kenji Mori')
  const again = await context.newPage()
  await again.goto('/')
  await expect(again.getByRole('heading', { name: 'Kenji Mori' })).toBeVisible()
})

test('a hidden app opens what was tapped, and what was read on another phone goes away', async ({
  page,
  context,
  controls,
}) => {
  const { shade, nora, kenji, write } = await reachable(page, context, controls)
  await see(page, 'hidden')
  await controls.ask('POST', 'notifications', { memberId: nora, type: 'FOLLOW_REQUEST', actors: [kenji] })
  const [messageId] = await write('Did you see this?')
  await expect.poll(shade.notes).toHaveLength(2)

  const { items } = await controls.as('nora', 'GET', 'chats')
  await controls.as('nora', 'POST', `chats/${items[0].id}/read`, { messageId })
  await expect.poll(shade.notes).toEqual([expect.stringContaining('Requested to follow you')])

  await shade.tap('Kenji Mori')
  await see(page, 'visible')
  await expect(page.getByRole('heading', { name: 'Requests' })).toBeVisible()

  await page.close()
  const pushes = await controls.ask('GET', `pushes?memberId=${nora}`)
  const again = (kind: string) => ({
    ...pushes.find((each: { data: { kind: string } }) => each.data.kind === kind).data,
    alertId: kind,
  })
  await shade.push(again('message'))
  await shade.push(again('activity'))
  await expect.poll(shade.notes).toHaveLength(2)
  await controls.as('nora', 'POST', 'notifications/read?protocol=inbox-v3', {})
  const later = await context.newPage()
  await later.goto('/')
  await expect.poll(shade.notes).toEqual([])
})

const isChange = ({ method, status }: { method: string; status: number | null }) =>
  method === 'PATCH' && status === 200

test('a quiet hour is quiet, and ends when the member says so', async ({ page, controls }) => {
  const { id: nora } = await controls.ask('POST', 'members', { username: 'nora' })
  const kenji = await controls.idOf('kenji.mori')
  const write = (text: string) => controls.ask('POST', 'messages', { from: kenji, to: nora, text })
  await signIn(page, controls, 'nora')
  await page.goto('/settings/notifications')
  const pause = page.getByRole('switch', { name: 'Pause all' })
  await pause.tap()
  await page.getByRole('button', { name: '1 hour' }).tap()
  await expect(page.getByText(/^Until/)).toBeVisible()
  // A change shows at once, but may still be on its way to the service.
  const settled = (changes: number) =>
    expect
      .poll(async () => (await controls.requests('/v1/notifications/settings')).filter(isChange).length)
      .toBe(changes)
  await settled(1)
  await bannerOf(page).waitFor({ state: 'attached' })
  await page.evaluate(holdBanners, 4_000)
  await write('Psst')
  await pause.tap()
  await expect(page.getByText(/^Until/)).toBeHidden()
  await settled(2)
  await write('Good morning')
  await expect(bannerOf(page)).toContainText(/Psst|Good morning/)
  await expect(bannerOf(page)).not.toContainText('Psst')
})
