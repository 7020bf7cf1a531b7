import type { Page } from '@playwright/test'
import { type Controls, expect, signIn, test } from './tavo'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })

/** Enters the address and the code from the mail, which leads to the form for a new account. */
async function confirm(page: Page, controls: Controls, email: string) {
  await field(page, 'Email').fill(email)
  await button(page, 'Get the code').tap()
  await expect(page.getByText(`We sent a code to ${email}`)).toBeVisible()
  const { code } = await controls.ask('GET', `mail?to=${email}`)
  await field(page, 'Code from the email').fill(code)
  await expect(page.getByRole('heading', { name: 'New account' })).toBeVisible()
}

async function fillIn(page: Page, name: string, username: string) {
  await field(page, 'Name').fill(name)
  await field(page, 'Username').fill(username)
  await field(page, 'Date of birth').pressSequentially('12251990')
  await expect(page.getByText('December 25, 1990')).toBeVisible()
  await button(page, 'Female').tap()
}

const expectFilledIn = async (page: Page, name: string, username: string) => {
  await expect(field(page, 'Name')).toHaveValue(name)
  await expect(field(page, 'Username')).toHaveValue(username)
  await expect(field(page, 'Date of birth')).toHaveValue('12/25/1990')
  await expect(button(page, 'Female')).toHaveAttribute('aria-pressed', 'true')
}

const expectJoined = (page: Page) => expect(page).toHaveURL(/\/signup\/photo$/)

/** On every real line the first screen is there before the service's rules. Here they would come first. */
const startAsElsewhere = (controls: Controls) => controls.misbehave({ path: '/v1/app-config', delayMs: 300 })

test('somebody follows an invitation link and joins', async ({ page, controls }) => {
  await startAsElsewhere(controls)
  await page.goto('/i/TAVO-GOLD')
  await expect(page.getByRole('heading', { name: 'invites you to Tavo' })).toBeVisible()
  await button(page, 'Accept invitation').tap()
  await confirm(page, controls, 'anna@tavo.test')

  await button(page, 'Create an account').tap()
  await expect(page.getByText('Enter a name')).toBeVisible()
  await expect(field(page, 'Name')).toBeFocused()
  // So Safari tells of an Enter that has chosen a composed word.
  await field(page, 'Name').dispatchEvent('keydown', { key: 'Enter', keyCode: 229 })
  await expect(field(page, 'Name')).toBeFocused()
  await field(page, 'Name').press('Enter')
  await expect(field(page, 'Username'), 'the keyboard says "Next"').toBeFocused()
  await fillIn(page, 'Anna Bright', 'Anna.Bright')
  await page.getByRole('button', { name: 'City (optional)' }).tap()
  await page.getByRole('searchbox').fill('málag')
  await button(page, 'Málaga').tap()
  await expect(page.getByRole('button', { name: 'City (optional)' })).toHaveText('Málaga')

  await button(page, 'Create an account').tap()
  await expectJoined(page)
  const [request] = await controls.requests('/v1/auth/register')
  expect(request!.status).toBe(200)
})

test('an invitation that was opened on a lost line is there as soon as the line is back', async ({
  page,
  context,
}) => {
  await page.goto('/login/invite')
  await field(page, 'Code').fill('TAVO-GOLD')
  await context.setOffline(true)
  await button(page, 'Continue').tap()
  await expect(button(page, 'Retry')).toBeVisible({ timeout: 20_000 })
  await context.setOffline(false)
  await expect(page.getByRole('heading', { name: 'invites you to Tavo' })).toBeVisible()
})

test('a code is typed as it is read aloud, and offered again after a reload', async ({ page }) => {
  await page.goto('/')
  await button(page, 'Enter invitation code').tap()
  await field(page, 'Code').pressSequentially(' tav gol')
  for (const _ of ' gol') await page.keyboard.press('ArrowLeft')
  await page.keyboard.type('.o')
  await expect(field(page, 'Code')).toHaveValue(' tavo gol')
  await expect(button(page, 'Continue')).toBeDisabled()
  await page.keyboard.press('End')
  await page.keyboard.type('d')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('heading', { name: 'invites you to Tavo' })).toBeVisible()

  await page.goto('/login')
  await expect(page.getByText('Invitation from')).toBeVisible()
  await button(page, 'Continue with the invitation').tap()
  await expect(page.getByRole('heading', { name: 'Your email' })).toBeVisible()
})

test('the answer to the registration is lost, and the page with it', async ({ page, controls }) => {
  await page.goto('/login/invitation/TAVO-GOLD')
  await button(page, 'Accept invitation').tap()
  await confirm(page, controls, 'anna@tavo.test')
  await fillIn(page, 'Anna Bright', 'anna')
  await controls.misbehave({ path: '/v1/auth/register', drop: 'after' })
  await button(page, 'Create an account').tap()
  await expect.poll(async () => (await controls.requests('/v1/auth/register')).length).toBeGreaterThan(0)

  await page.reload()
  await controls.behave()
  await expectFilledIn(page, 'Anna Bright', 'anna')
  await button(page, 'Create an account').tap()
  await expectJoined(page)
})

test('an expired invitation gives way to another one', async ({ page }) => {
  await page.goto('/login/invite')
  await field(page, 'Code').fill('LAST-YEAR')
  await button(page, 'Continue').tap()
  await expect(page.getByText('This invitation has expired')).toBeVisible()
  await button(page, 'Use another invitation').tap()
  await expect(field(page, 'Code')).toHaveValue('LAST-YEAR')
  await field(page, 'Code').fill('TAVO-GOLD')
  await button(page, 'Continue').tap()
  await expect(page.getByRole('heading', { name: 'invites you to Tavo' })).toBeVisible()
})

test('the form waits for who has to find another invitation, or to confirm the address again', async ({
  page,
  controls,
}) => {
  const refuse = (code: string) =>
    controls.misbehave({ path: '/v1/auth/register', status: 400, body: { code }, times: 1 })
  await page.goto('/login/invitation/TAVO-GOLD')
  await button(page, 'Accept invitation').tap()
  await confirm(page, controls, 'anna@tavo.test')
  await fillIn(page, 'Anna Bright', 'anna')

  await refuse('invite_used_up')
  await button(page, 'Create an account').tap()
  await expect(page.getByText('This invitation has already been used')).toBeInViewport()
  await button(page, 'Enter invitation code').tap()
  await expect(page.getByText("There's no account for anna@tavo.test yet.")).toBeVisible()
  await field(page, 'Code').fill('FROM TAVO')
  await button(page, 'Continue').tap()
  await button(page, 'Accept invitation').tap()

  await refuse('registration_expired')
  await button(page, 'Create an account').tap()
  await button(page, 'Confirm email').tap()
  await confirm(page, controls, 'anna.bright@tavo.test')
  await expectFilledIn(page, 'Anna Bright', 'anna')
  await button(page, 'Create an account').tap()
  await expectJoined(page)
})

test('who adds an account and goes back by mistake finds the form as it was', async ({ page, controls }) => {
  await signIn(page, controls)
  await page.getByRole('navigation').getByRole('button', { name: 'Home' }).tap()
  await button(page, 'Accounts').tap()
  await button(page, 'Sign in to another account').tap()
  await field(page, 'Email').fill('anna@tavo.test')
  await button(page, 'Get the code').tap()
  await expect(page.getByText('We sent a code to anna@tavo.test')).toBeVisible()
  const { code } = await controls.ask('GET', 'mail?to=anna@tavo.test')
  await field(page, 'Code from the email').fill(code)
  await field(page, 'Code').fill('TAVO-GOLD')
  await button(page, 'Continue').tap()
  await button(page, 'Accept invitation').tap()
  await fillIn(page, 'Anna Bright', 'anna')
  await button(page, 'Back').tap()
  await button(page, 'Continue with the invitation').tap()
  await button(page, 'Get the code').tap()
  await expectFilledIn(page, 'Anna Bright', 'anna')
})

test('who opened a member’s link joins, goes back and forth on the way, and gets to that member', async ({
  page,
  controls,
}) => {
  const { id } = await controls.ask('POST', 'members', { displayName: 'Ada' })
  await startAsElsewhere(controls)
  await page.goto(`/u/${id}`)
  await button(page, 'Enter invitation code').tap()
  await field(page, 'Code').fill('TAVO-GOLD')
  await button(page, 'Continue').tap()
  await button(page, 'Accept invitation').tap()

  // The answer to the code is lost, and the page with it.
  await field(page, 'Email').fill('anna@tavo.test')
  await button(page, 'Get the code').tap()
  await expect(page.getByText('We sent a code to anna@tavo.test')).toBeVisible()
  const { code } = await controls.ask('GET', 'mail?to=anna@tavo.test')
  await controls.misbehave({ path: '/v1/auth/verify', drop: 'after' })
  await field(page, 'Code from the email').fill(code)
  await expect.poll(async () => (await controls.requests('/v1/auth/verify')).length).toBeGreaterThan(0)
  await page.reload()
  await controls.behave()
  await field(page, 'Code from the email').fill(code)
  await expect(page.getByRole('heading', { name: 'New account' })).toBeVisible()

  // The code is spent: Back leads past it, and the way on needs no other.
  await fillIn(page, 'Anna Bright', 'anna')
  await button(page, 'Back').tap()
  await expect(field(page, 'Email')).toHaveValue('anna@tavo.test')
  await button(page, 'Get the code').tap()
  await expectFilledIn(page, 'Anna Bright', 'anna')

  await button(page, 'Create an account').tap()
  await expectJoined(page)
  await button(page, 'Skip').tap()
  await expect(page).toHaveURL(`/users/${id}`)
})

test.describe('with the largest letters of a phone, in Russian', () => {
  test.use({ locale: 'ru-RU', viewport: { width: 320, height: 400 } })

  test('a button holds all of its words, however little room there is', async ({ page }) => {
    await page.goto('/login/scan')
    const other = page.getByRole('button', { name: 'Ввести код приглашения' })
    // It stands below the reason why there is nothing to scan.
    await page
      .getByText(/введите код/i)
      .first()
      .waitFor()
    await page.addStyleTag({ content: ':root { font-size: 200% }' })
    const [words, button] = await Promise.all(
      [other.getByText('Ввести код приглашения'), other].map(async each => (await each.boundingBox())!),
    )
    expect(words!.height).toBeLessThan(button!.height)
  })
})
