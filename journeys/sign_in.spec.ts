import type { Page } from '@playwright/test'
import { type Controls, expect, signIn, signInByMail, test } from './tavo'

const mira = 'mira@tavo.test'

const mailedCode = async (controls: Controls, email: string): Promise<string> =>
  (await controls.ask('GET', `mail?to=${email}`)).code

async function askForCode(page: Page, email: string, opened = '/') {
  await page.goto(opened)
  await page.getByRole('button', { name: 'I have an account — sign in' }).tap()
  await emailField(page).fill(email)
  await page.getByRole('button', { name: 'Get the code' }).tap()
  await expect(page.getByText(`We sent a code to ${email}`)).toBeVisible()
}

const emailField = (page: Page) => page.getByLabel('Email', { exact: true })
const codeField = (page: Page) => page.getByLabel('Code from the email')

test('the phone discards the page while the member reads the code in the mail', async ({
  page,
  controls,
}) => {
  await page.clock.install()
  // The screen that was left may still be on its way out.
  const countdown = page.getByRole('button', { name: /Send again in \d+ s/ }).last()
  await askForCode(page, mira)
  await page.reload()
  await expect(page.getByText(`We sent a code to ${mira}`)).toBeVisible()
  await expect(countdown).toBeDisabled()

  // Who goes back to look at the address is not kept from entering the code that has come already.
  await page.getByRole('button', { name: 'Back' }).tap()
  await expect(emailField(page)).toHaveValue(mira)
  await page.getByRole('button', { name: 'Get the code' }).tap()
  await expect(countdown).toBeDisabled()

  // Nor is one whose clock runs ahead of the service's.
  await page.clock.fastForward(31_000)
  await page.getByRole('button', { name: 'Send the code again' }).last().tap()
  await expect(countdown).toBeDisabled()

  const code = await mailedCode(controls, mira)
  await codeField(page).fill(`${code.slice(0, 3)} ${code.slice(3)}`)
  await expect(page.getByRole('navigation')).toBeVisible()
  await page.reload()
  await expect(page.getByRole('navigation')).toBeVisible()
  expect(await page.evaluate(() => location.href + JSON.stringify(history.state))).not.toContain(code)
})

test('a step that can no longer be gone on with starts at the address', async ({ page }) => {
  for (const step of ['code', 'register']) {
    await page.goto(`/login/${step}`)
    await expect(page.getByRole('heading', { name: 'Your email' })).toBeVisible()
  }
})

test('a wrong code is entered again, and an answer that comes too late lets nobody in', async ({
  page,
  controls,
}) => {
  await askForCode(page, mira)
  const code = await mailedCode(controls, mira)
  await codeField(page).fill(code === '000000' ? '111111' : '000000')
  await expect(page.getByText('Wrong code')).toBeVisible()
  await expect(codeField(page)).toHaveValue('')

  await controls.misbehave({ path: '/v1/auth/verify', times: 1, delayMs: 4000 })
  await codeField(page).fill(code)
  await expect.poll(async () => (await controls.requests('/v1/auth/verify')).length).toBe(2)
  await page.getByRole('button', { name: 'Back' }).tap()
  await emailField(page).fill('tom.hale@tavo.test')
  await expect(page.getByText('Wrong code')).toHaveCount(0)
  await page.getByRole('button', { name: 'Get the code' }).tap()
  // The login that nobody uses is given back.
  await expect.poll(async () => (await controls.requests('/v1/auth/logout')).length).toBe(1)
  await expect(page.getByText('We sent a code to tom.hale@tavo.test')).toBeVisible()
})

test('a link leads to its member, as soon as somebody has signed in', async ({ page, controls }) => {
  const { id } = await controls.ask('POST', 'members', { displayName: 'Ada' })
  await askForCode(page, mira, `/u/${id.toUpperCase()}`)
  await page.reload()
  await codeField(page).fill(await mailedCode(controls, mira))
  await expect(page).toHaveURL(`/users/${id}`)
  await expect(page.getByRole('heading', { name: 'Ada' })).toBeVisible()
  await page.goto('/i/TAVO-GOLD')
  await expect(page, 'an invitation is for others').toHaveURL('/reels')
})

async function openAccounts(page: Page) {
  await page.getByRole('navigation').getByRole('button', { name: 'Home' }).tap()
  await page.getByRole('button', { name: 'Accounts' }).tap()
}

test('a late answer for one account never shows in another', async ({ page, controls }) => {
  test.slow()
  await signInByMail(page, controls)
  for (const thinksBetterOfIt of [true, false]) {
    await openAccounts(page)
    await page.getByRole('button', { name: 'Sign in to another account' }).tap()
    await expect(page.getByRole('heading', { name: 'Your email' })).toBeVisible()
    if (thinksBetterOfIt) await page.goBack()
  }

  await controls.misbehave({ path: '/v1/users/me', times: 1, delayMs: 20_000 })
  const asked = page.waitForRequest('**/v1/users/me')
  await signInByMail(page, controls, 'tom.hale@tavo.test')
  await openAccounts(page)
  await page.getByRole('button', { name: 'Мира Левина' }).tap()
  await expect(page.getByRole('dialog')).toHaveCount(0)

  const profile = page.getByRole('heading', { name: 'Мира Левина' })
  await page.getByRole('navigation').getByRole('button', { name: 'Profile' }).tap()
  await expect(profile).toBeVisible()
  await (await asked).response()
  await expect(profile).toBeVisible()
  await openAccounts(page)
  await expect(page.getByRole('button', { name: 'tom.hale@tavo.test' })).toBeVisible()
})

test('what one account had open is gone when another takes its place in a second window', async ({
  page,
  context,
  controls,
}) => {
  await signIn(page, controls)
  await openAccounts(page)
  await page.getByRole('button', { name: 'Sign in to another account' }).tap()
  await expect(page.getByRole('heading', { name: 'Your email' })).toBeVisible()
  await signInByMail(page, controls, 'tom.hale@tavo.test')
  await page.getByRole('navigation').getByRole('button', { name: 'Profile' }).tap()
  await page.getByRole('button', { name: 'Menu' }).tap()
  await page.getByRole('button', { name: 'Settings' }).tap()
  await page.getByRole('button', { name: 'Delete account', exact: true }).tap()
  await expect(page.getByRole('alertdialog')).toBeVisible()

  const other = await context.newPage()
  await other.goto('/')
  await other.getByRole('button', { name: 'Use here' }).tap()
  await openAccounts(other)
  await other.getByRole('button', { name: 'Мира Левина' }).tap()
  // Who goes back to the first window before the account has changed goes on there as before.
  await expect(async () => {
    await other.getByRole('navigation').getByRole('button', { name: 'Profile' }).tap()
    await expect(other.getByRole('heading', { name: 'Мира Левина' })).toBeVisible({ timeout: 2_000 })
  }).toPass()

  await page.getByRole('button', { name: 'Use here' }).tap()
  await expect(page.getByRole('navigation')).toBeVisible()
  await expect(page.getByText('Delete account')).toHaveCount(0)
  await page.getByRole('navigation').getByRole('button', { name: 'Profile' }).tap()
  await expect(page.getByRole('heading', { name: 'Мира Левина' })).toBeVisible()
})

test('everything that the home tab asks for with an expired token shares one refresh', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  // What this page has asked for, nobody repeats once it is left.
  await page.waitForLoadState('networkidle')
  await page.goto('about:blank')
  await controls.ask('POST', 'tokens/expire')
  await controls.misbehave({ path: '/v1/auth/refresh', times: 1, delayMs: 8000 })
  await page.goto('/')
  await page.getByRole('navigation').getByRole('button', { name: 'Home' }).tap()
  const idsWith = async (status: number) =>
    (await controls.requests('/v1/*'))
      .filter(request => request.status === status)
      .map(({ headers }) => headers['x-request-id'])
  await expect.poll(async () => (await idsWith(401)).length).toBeGreaterThan(5)
  await expect.poll(() => idsWith(200)).toEqual(expect.arrayContaining(await idsWith(401)))
  expect((await controls.requests('/v1/auth/refresh')).length).toBe(1)
})
