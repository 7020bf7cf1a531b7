import type { Page } from '@playwright/test'
import { readPicture } from './read_picture'
import { type Controls, expect, signIn, test } from './tavo'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })
const code = (page: Page) => page.getByRole('button', { name: /^[A-Z0-9]{4}-[A-Z0-9]{4}$/ })

async function join(page: Page, controls: Controls) {
  await button(page, 'Accept invitation').tap()
  await field(page, 'Email').fill('ilya@tavo.test')
  await button(page, 'Get the code').tap()
  await expect(field(page, 'Code from the email')).toBeVisible()
  const { code } = await controls.ask('GET', 'mail?to=ilya@tavo.test')
  await field(page, 'Code from the email').fill(code)
  await field(page, 'Name').fill('Ilya')
  await field(page, 'Username').fill('ilya.new')
  await field(page, 'Date of birth').pressSequentially('12251990')
  await button(page, 'Male').tap()
  await button(page, 'Create an account').tap()
  await expect(page).toHaveURL(/\/signup\/photo$/)
}

test('a friend joins with the code read off the screen, and stands under "Joined"', async ({
  page,
  browser,
  baseURL,
  controls,
}) => {
  await controls.ask('POST', 'members', { username: 'nora', displayName: 'Nora' })
  await signIn(page, controls, 'nora')
  await page.goto('/me')
  await button(page, 'Invite to Tavo').tap()
  await expect(page.getByText('Nobody has joined with your invitation yet')).toBeVisible()
  await expect(page.getByText('You can invite 5 more of 5')).toBeVisible()
  const picture = await page.getByRole('img', { name: 'Invitation QR code' }).screenshot()
  const link = new URL((await readPicture(page, picture)).trim())

  const friend = await browser.newPage({ baseURL: baseURL!, hasTouch: true })
  await friend.goto(link.pathname)
  await expect(friend.getByRole('heading', { name: 'Nora' })).toBeVisible()
  await join(friend, controls)
  await page.reload()
  await expect(page.getByText('You can invite 4 more of 5')).toBeVisible()
  await expect(button(page, 'Ilya')).toBeVisible()
})

test('a renewed code shows also when its answer was lost, and the one before lets nobody in', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  await page.goto('/invites')
  await expect(code(page)).toHaveText('TAVO-GOLD')
  // The first request of the page must not hold up what the member asks for.
  await controls.misbehave({ path: '/v1/invites', times: 1, delayMs: 60_000 })
  await page.reload()
  await controls.misbehave({ path: '/v1/invites/renew', method: 'POST', times: 9, drop: 'after' })
  await button(page, 'Get a new QR').dblclick()
  await button(page, 'Get new').dblclick()
  await expect(code(page)).not.toHaveText('TAVO-GOLD')
  const answer = await fetch(`${controls.address}/v1/invites/TAVO-GOLD`)
  expect(await answer.json()).toMatchObject({ code: 'invite_invalid' })
})
