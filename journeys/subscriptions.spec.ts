import type { Page } from '@playwright/test'
import { expect, signIn, test } from './tavo'

const next = (page: Page) => page.getByRole('button', { name: 'Continue' })
const confirm = (page: Page) => page.getByRole('button', { name: 'Confirm test payment' })

test('Tavo+ is bought once, though an answer is lost and the page reloaded, and opens what it includes at once', async ({
  page,
  controls,
}) => {
  const { id } = await controls.ask('POST', 'members', { username: 'nora' })
  await controls.ask('POST', 'posts', { authorId: id, count: 1, kind: 'photo' })
  await signIn(page, controls, 'nora')
  await page.goto('/tavo-plus')
  await page.getByRole('button', { name: /^12 months/ }).tap()
  const pay = '/v1/subscriptions/checkouts/*'
  await controls.misbehave({ path: pay, method: 'PUT', times: 1, delayMs: 60_000 })
  await next(page).tap()
  await page.getByRole('button', { name: 'Back' }).tap()
  await controls.behave()
  // The late answer does not open the payment over another page.
  await page.getByRole('button', { name: 'Tavo+' }).tap()
  await page.getByRole('button', { name: /^12 months/ }).tap()
  await next(page).tap()
  await expect(confirm(page)).toBeVisible()

  await page.reload()
  await page.getByRole('button', { name: /^12 months/ }).tap()
  await expect(page.getByText('the subscription will be granted only once')).toBeVisible()
  await next(page).tap()
  await controls.misbehave({ path: pay, method: 'POST', times: 1, drop: 'after' })
  // The phone can't ask what has become of the payment: what is paid must not be offered again.
  await controls.misbehave({ path: '/v1/subscriptions/me', times: 3, status: 500 })
  await confirm(page).dblclick()
  await expect(page.getByText('Tavo+ activated')).toBeVisible()
  await expect(page.getByRole('button', { name: 'New purchase' })).toBeInViewport()
  const orders = new Set((await controls.requests(pay)).map(({ path }) => path.split('/')[4]))
  expect(orders.size).toBe(1)

  await page.goto('/me')
  await expect(page.getByText('Tavo+', { exact: true }).first()).toBeVisible()
  const { remainingMs } = await controls.as('nora', 'GET', 'subscriptions/me')
  expect(Math.round(remainingMs / (24 * 3600 * 1000))).toBeLessThan(367)
})

test('on a small phone, too, whoever has paid reads so, though what it opens comes in above', async ({
  page,
  controls,
}) => {
  await page.setViewportSize({ width: 360, height: 640 })
  await controls.ask('POST', 'members', { username: 'nora' })
  await signIn(page, controls, 'nora')
  await page.goto('/tavo-plus')
  await page.getByRole('button', { name: /^1 month/ }).tap()
  await next(page).tap()
  await controls.misbehave({ path: '/v1/users/me', method: 'GET', delayMs: 500 })
  await confirm(page).tap()
  await expect(page.getByText('Tavo+ settings')).toBeAttached()
  await expect(page.getByText('Tavo+ activated')).toBeInViewport({ ratio: 1 })
})

test('however often Tavo+ was bought, its end is the one that the service knows', async ({
  page,
  controls,
}) => {
  const { id } = await controls.ask('POST', 'members', { username: 'nora' })
  await signIn(page, controls, 'nora')
  await page.goto('/tavo-plus')
  const plan = (name: string) => page.getByRole('button', { name, exact: false })
  const end = page.getByText(/^Active until/)
  // Everything else that the phone asks for takes its time: the purchase must not wait for that.
  await controls.misbehave({ path: '/v1/users/me', delayMs: 120_000 })
  const ends: (string | null)[] = []
  for (const months of ['1 month', '12 months']) {
    await plan(months).tap()
    await next(page).tap()
    await confirm(page).tap()
    await expect(page.getByText('Tavo+ activated')).toBeVisible()
    // The date of the first purchase may still stand there.
    await expect(end).not.toHaveText(ends.at(-1) ?? '')
    ends.push(await end.textContent())
  }
  await plan('1 month').tap()
  await expect(end).toHaveText(ends[1]!)
  await controls.behave()

  await controls.ask('PATCH', `members/${id}`, { tavoPlusMs: 0 })
  await page.reload()
  await plan('12 months').tap()
  await expect(next(page)).toBeEnabled()
  await expect(page.getByText('Tavo+ activated')).toHaveCount(0)
  await next(page).tap()
  await confirm(page).tap()
  await expect(page.getByText('Tavo+ activated')).toBeVisible()
})

test('Tavo+ that was given arrives by itself, and an order that ran out makes room for a new one', async ({
  page,
  browser,
  baseURL,
  controls,
}) => {
  await controls.ask('POST', 'members', { username: 'nora', displayName: 'Nora' })
  const other = await browser.newPage({ baseURL: baseURL! })
  await signIn(other, controls, 'nora')
  await other.goto('/notifications')
  await expect(other.getByText('Nothing here yet')).toBeVisible()

  await signIn(page, controls)
  await page.goto('/tavo-plus')
  await page.getByRole('button', { name: 'Gift Tavo+' }).tap()
  await page.getByRole('button', { name: 'Recipient' }).tap()
  await page.getByRole('searchbox').fill('nora')
  await page.getByRole('button', { name: 'Nora', exact: true }).tap()
  await page.getByRole('button', { name: /^1 month/ }).tap()

  const { subscriptions } = await controls.configure({})
  await controls.configure({ subscriptions: { checkoutValidityMs: 3000 } })
  await next(page).tap()
  await expect(confirm(page)).toBeVisible()
  const [order] = await controls.requests('/v1/subscriptions/checkouts/*')
  const checkout = order!.path.replace('/v1/', '')
  await expect.poll(async () => (await controls.as('mira', 'GET', checkout)).status).toBe('expired')
  await confirm(page).tap()
  await expect(confirm(page)).toHaveCount(0)
  await controls.configure({ subscriptions })
  await page.getByRole('button', { name: 'New purchase' }).tap()
  await next(page).tap()
  await confirm(page).tap()
  await expect(page.getByText('Gift delivered')).toBeVisible()
  await expect(other.getByText('A Tavo+ gift from Мира Левина')).toBeVisible()
})
