import type { Browser, Page } from '@playwright/test'
import { test as base, enterByMail, expect, signIn } from './tavo'

/** `page` is the phone of Viktor, an admin. */
const test = base.extend<{ phoneOf: (username: string, locale?: string) => Promise<Page> }>({
  phoneOf: async ({ browser, controls }, use) => {
    const opened: Awaited<ReturnType<Browser['newContext']>>[] = []
    await use(async (username, locale = 'en-US') => {
      const context = await browser.newContext({ locale })
      opened.push(context)
      const page = await context.newPage()
      await signIn(page, controls, username)
      return page
    })
    await Promise.all(opened.map(context => context.close()))
  },
})

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
const field = (page: Page, name: string | RegExp) => page.getByRole('textbox', { name })
test('an admin appoints a moderator, who is signed out everywhere and finds "Moderation" on their return', async ({
  page,
  phoneOf,
  controls,
}) => {
  const phones = [await phoneOf('hana.novak'), await phoneOf('hana.novak')]
  await signIn(page, controls, 'viktor.yartsev')
  await page.goto('/staff')
  await page.getByRole('tab', { name: 'People' }).tap()
  await page.getByRole('searchbox').fill('hana')
  await button(page, 'Hana Novák').tap()
  await button(page, 'Moderator').tap()
  await button(page, 'Cancel').tap()
  await expect(button(page, 'User')).toHaveAttribute('aria-pressed', 'true')
  await button(page, 'Moderator').tap()
  await button(page, 'Assign').tap()
  await expect(page.getByText('Role changed')).toBeVisible()
  await expect(button(page, 'Moderator')).toHaveAttribute('aria-pressed', 'true')

  for (const phone of phones) await expect(button(phone, 'I have an account — sign in')).toBeVisible()
  const phone = phones[0]!
  await button(phone, 'I have an account — sign in').tap()
  await enterByMail(phone, controls, 'hana.novak@tavo.test')
  await phone.goto('/me')
  await button(phone, 'Menu').tap()
  await button(phone, 'Moderation').tap()
  await expect(phone.getByRole('tab', { name: 'Queue' })).toBeVisible()
  await expect(phone.getByRole('tab', { name: 'Log' })).toHaveCount(0)
})

test('a common allowance below the number who have joined closes the invitation that is already out', async ({
  page,
  phoneOf,
  controls,
}) => {
  const { id: invitedBy } = await controls.ask('POST', 'members', { username: 'nora', displayName: 'Nora' })
  for (let i = 0; i < 3; i++) await controls.ask('POST', 'members', { invitedBy })
  const noras = await phoneOf('nora')
  await noras.goto('/invites')
  await expect(noras.getByText('You can invite 2 more of 5')).toBeVisible()

  await signIn(page, controls, 'viktor.yartsev')
  await page.goto('/staff')
  await page.getByRole('tab', { name: 'Invitations' }).tap()
  const allowance = field(page, 'Total lifetime invitations')
  for (const wrong of ['1e2', '-1', '2.5', '', '1001']) {
    await allowance.fill(wrong)
    await allowance.press('Enter')
    await expect(page.getByText('Enter a whole number between 0 and 1000')).toBeVisible()
    await allowance.fill('5')
    await allowance.press('Enter')
    await expect(page.getByText('Enter a whole number between 0 and 1000')).toHaveCount(0)
  }
  await allowance.fill(' 2 ')
  await button(page, 'Save allowance').dblclick()
  await expect(page.getByText('Invitation allowance saved')).toBeVisible()
  await expect(allowance).toHaveValue('2')
  const saved = await controls.requests('/v1/admin/invites/policy')
  expect(saved.filter(({ method }) => method === 'PUT')).toHaveLength(1)

  await noras.reload()
  await expect(noras.getByText(/There are currently no invitation places available/)).toBeVisible()
  await expect(noras.getByText('Joined through your invitations: 3')).toBeVisible()
})

test('a mute from the record silences a member once, and lifted lets them write; the log tells both', async ({
  page,
  phoneOf,
  controls,
}) => {
  const miras = await phoneOf('mira')
  await miras.goto('/chats')
  await button(miras, /^Tom Hale/).tap()
  const write = async (text: string) => {
    await field(miras, 'Message…').fill(text)
    await button(miras, 'Send').tap()
  }
  await write('Before')
  const refusals = miras.getByText(/^Not sent: /)
  await expect(miras.getByRole('img', { name: 'Sent' }).last()).toBeVisible()

  const id = await controls.idOf('mira')
  await signIn(page, controls, 'viktor.yartsev')
  await page.goto(`/staff/users/${id}`)
  const path = `/v1/moderation/users/${id}/sanctions`
  await controls.misbehave({ path, status: 403, times: 1 })
  await button(page, 'New sanction').tap()
  await button(page, /^Sanction/).tap()
  await button(page, 'No writing or posting').tap()
  await field(page, 'Reason — the user will see it').fill('Let others speak')
  await button(page, 'Apply').tap()
  // The sanction was refused, and stands in its form again.
  await button(page, 'Open').tap()
  await expect(field(page, 'Reason — the user will see it')).toHaveValue('Let others speak')
  await controls.misbehave({ path, drop: 'after', times: 1 })
  await button(page, 'Apply').tap()
  await expect(page.getByText('Sanction issued')).toBeVisible()
  await expect(button(page, 'Lift')).toHaveCount(1)

  await expect(miras.getByRole('alertdialog')).toContainText('Reason: Let others speak')
  await button(miras, 'Got it').tap()
  await write('After')
  await expect(refusals).toBeVisible()
  await button(page, 'Lift').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Lift' }).tap()
  await expect(page.getByText('Sanction lifted')).toBeVisible()
  await expect(page.getByText(/Let others speak\s· .*\s· lifted/)).toBeVisible()
  await refusals.tap()
  await expect(refusals).toHaveCount(0)

  const russian = await phoneOf('viktor.yartsev', 'ru-RU')
  for (const [phone, log, words] of [
    [page, 'Log', ['Sanction lifted', 'Restriction imposed', 'Let others speak']],
    [russian, 'Журнал', ['Санкция снята', 'Санкция назначена', 'Let others speak']],
  ] as const) {
    await phone.goto('/staff')
    await phone.getByRole('tab', { name: log }).tap()
    for (const each of words) await expect(phone.getByText(each).first()).toBeVisible()
  }
})

test('the last of quick taps on the badge holds, and what is being lifted is lifted once', async ({
  page,
  controls,
}) => {
  const { id } = await controls.ask('POST', 'members', { displayName: 'Eva' })
  await controls.ask('POST', 'sanctions', { memberId: id, type: 'MUTE', reason: 'Spam' })
  await signIn(page, controls, 'viktor.yartsev')
  await page.goto(`/staff/users/${id}`)
  const record = () => controls.as('viktor.yartsev', 'GET', `moderation/users/${id}`)
  const badge = page.getByRole('switch', { name: 'Verified badge' })
  // The first request is the slowest: if the second did not wait for it, the first would win.
  await controls.misbehave({ path: `/v1/admin/users/${id}/verified`, delayMs: 1_000, times: 1 })
  for (const isOn of [true, false]) {
    await badge.setChecked(isOn)
    await expect(badge).toBeChecked({ checked: isOn })
  }
  const sent = async () =>
    (await controls.requests(`/v1/admin/users/${id}/verified`)).map(each => each.status)
  await expect.poll(sent).toEqual([200, 200])
  expect((await record()).user.isVerified).toBe(false)
  await expect(badge).not.toBeChecked()

  await controls.misbehave({ method: 'DELETE', path: '/v1/moderation/sanctions/*', delayMs: 600_000 })
  await button(page, 'Lift').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Lift' }).tap()
  await expect(button(page, 'Lift')).toBeDisabled()
  await controls.behave()
  await expect(page.getByText('Sanction lifted')).toBeVisible()
  expect(await controls.requests('/v1/moderation/sanctions/*')).toHaveLength(1)
  expect((await record()).sanctions[0].active).toBe(false)
})

test('each right opens its own part of the record and of the tabs, and nothing else', async ({
  page,
  controls,
}) => {
  const id = await controls.idOf('mira')
  const parts = {
    'moderators.manage': 'Role',
    'users.verify': 'Verification',
    'sanctions.temporary': 'New sanction',
    'platform.settings': 'Invitation allowance',
  }
  const tabs = { 'platform.settings': 'Invitations', 'audit.read': 'Log' }
  const { id: staffId } = await controls.ask('POST', 'members', {
    username: 'nora',
    permissions: ['reports.review'],
  })
  await signIn(page, controls, 'nora')
  for (const right of ['sanctions.permanent', ...Object.keys({ ...parts, ...tabs })]) {
    await controls.ask('PATCH', `members/${staffId}`, { permissions: ['reports.review', right] })
    await page.goto(`/staff/users/${id}`)
    await expect(page.getByRole('heading', { name: 'People they invited' })).toBeVisible()
    for (const [needed, name] of Object.entries(parts))
      await expect(
        page.getByRole('heading', { name }).or(button(page, name)),
        `${right}: ${name}`,
      ).toHaveCount(Number(needed === right))
    await page.goto('/staff')
    await expect(page.getByRole('tab', { name: 'Queue' })).toBeVisible()
    for (const [needed, name] of Object.entries(tabs))
      await expect(page.getByRole('tab', { name }), `${right}: ${name}`).toHaveCount(Number(needed === right))
  }
})
