import type { Page } from '@playwright/test'
import { filming } from './fake_camera'
import { goLive, watch } from './streams'
import { expect, signIn, test } from './tavo'

test.use(filming)

const button = (page: Page, name: string) => page.getByRole('button', { name })

test('a gift plays for host and viewer, and is paid, ranked and kept', async ({
  page,
  browser,
  controls,
}) => {
  test.slow()
  await controls.ask('POST', 'members', { username: 'anna', displayName: 'Anna Karenina', coins: 2500 })
  const annas = await (await browser.newContext()).newPage()
  await signIn(annas, controls, 'anna')
  await signIn(page, controls)
  await goLive(page, 'Evening songs')
  await watch(annas, 'Evening songs')

  const both = [page, annas]
  const isSeen = Promise.all(
    both.map(each => expect(each.getByText('Sent by Anna Karenina')).toBeVisible({ timeout: 30_000 })),
  )
  await button(annas, 'Send a gift').tap()
  const send = button(annas, 'Send for 2000 coins')
  await send.tap()
  await send.last().tap()
  await isSeen
  const standing = 'Level 1 · Live in Stories · 2,000 points'
  for (const each of both) await expect(button(each, standing)).toBeVisible()

  await button(annas, 'Send a gift').tap()
  await expect(annas.getByText('Balance — 500 coins')).toBeVisible()
  await button(page, 'Full ranking').tap()
  await expect(page.getByText('#1 Anna Karenina · 2000 points')).toBeVisible()
  const { id } = await controls.as('mira', 'GET', 'users/me')
  const { items } = await controls.as('anna', 'GET', `users/${id}/gifts`)
  expect(items[0]).toMatchObject({ gift: { id: 'crown' }, sender: { username: 'anna' } })
  await annas.context().close()
})
