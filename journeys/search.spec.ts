import type { Page } from '@playwright/test'
import { type Controls, expect, signIn, test } from './tavo'

const field = (page: Page) => page.getByRole('searchbox')

async function openSearch(page: Page, controls: Controls) {
  await signIn(page, controls)
  await page.getByRole('navigation').getByRole('button', { name: 'Search' }).tap()
}

test('somebody is found by name and by username, and pictures by their hashtag, and all of it again under "Recent"', async ({
  page,
  controls,
}) => {
  await openSearch(page, controls)
  for (const [typed, found, title] of [
    ['нино', 'Нино Гелашвили', 'nino'],
    ['@hana.n', 'Hana Novák', 'hana.novak'],
    ['#SUN', /^#sunrise/, '#sunrise'],
  ] as const) {
    await field(page).fill(typed)
    await page.getByRole('button', { name: found }).first().tap()
    await expect(page.getByRole('heading', { level: 1 })).toHaveText(title)
    await page.goBack()
    await expect(field(page)).toHaveValue(typed)
  }
  await page.getByRole('button', { name: 'Clear search' }).tap()
  const recent = page.getByRole('button', { name: /^(#sunrise|Hana|Нино)/ })
  await expect(recent).toHaveText([/#sunrise/, /Hana/, /Нино/])
  await page.reload()
  await page.getByRole('navigation').getByRole('button', { name: 'Search' }).tap()
  await field(page).tap()
  await recent.nth(1).tap()
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('hana.novak')
  await page.goBack()
  await expect(recent).toHaveText([/Hana/, /#sunrise/, /Нино/])
  // Back ends the search, and not the visit.
  await page.goBack()
  await expect(page.getByRole('button', { name: /^(Post|Video) by/ }).first()).toBeVisible()
})

test('a request goes out when the member pauses, and a late answer replaces no newer one', async ({
  page,
  controls,
}) => {
  await openSearch(page, controls)
  await controls.misbehave({ path: '/profiles/search', delayMs: 3000, times: 1 })
  await field(page).pressSequentially('hana', { delay: 40 })
  const questions = () => controls.requests('/v1/profiles/search')
  await expect.poll(questions).toHaveLength(1)
  await field(page).fill('mira')
  const people = page.getByRole('button', { name: /^(Hana|Мира|Mira)/ })
  await expect(people.first()).toHaveText(/Мира|Mira/)
  await controls.behave()
  expect((await questions()).map(({ query }) => query)).toEqual(['q=hana', 'q=mira'])
  await expect(people.first()).toHaveText(/Мира|Mira/)
})
