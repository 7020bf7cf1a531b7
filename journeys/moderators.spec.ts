import type { Page } from '@playwright/test'
import { test as base, type Controls, expect, hearsNews, scrollTo, signIn, standsStill } from './tavo'

/** `page` is the phone of Tom, a moderator. Beside it lies that of Viktor, an admin. */
const test = base.extend<{ viktors: Page }>({
  viktors: async ({ browser, controls }, use, { slow }) => {
    slow()
    const context = await browser.newContext()
    const page = await context.newPage()
    await signIn(page, controls, 'viktor.yartsev')
    await use(page)
    await context.close()
  },
})

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
const row = (page: Page, text: RegExp) => page.getByRole('listitem').filter({ hasText: text })
const read = (controls: Controls, path: string) => controls.as('viktor.yartsev', 'GET', `moderation/${path}`)

/** The case that was reported for this. */
async function caseFor(controls: Controls, reason: string, targetType = 'POST') {
  const { items } = await read(controls, 'cases?status=OPEN')
  return items.find((each: { topReason: string; targetType: string }) => {
    return each.topReason === reason && each.targetType === targetType
  })
}

const decisions = async (controls: Controls, id: string) =>
  (await controls.requests(`/v1/moderation/cases/${id}/resolve`)).map(({ status }) => status)

test('a case is read before its pictures have come, and decided once, though the answer is lost', async ({
  page,
  controls,
}) => {
  const { id, targetUser } = await caseFor(controls, 'SPAM')
  await signIn(page, controls, 'tom.hale')
  await button(page, 'Profile')
    .or(page.getByRole('link', { name: 'Profile' }))
    .first()
    .tap()
  await button(page, 'Menu').tap()
  await button(page, 'Moderation').tap()
  // A browser asks this service for no more than six things at a time.
  await controls.misbehave({ path: '/media/*', delayMs: 600_000, times: 5 })
  await row(page, /Spam\s· reports: 4/)
    .getByRole('button')
    .tap()
  await expect(page.getByText('The link asks for a card number')).toBeVisible()
  await expect(page.getByText('Strikes in 90 days: 0')).toBeVisible()
  await button(page, 'Take the report').dblclick()
  await expect(page.getByText('in progress').last()).toBeVisible()
  await expect(button(page, 'Take the report')).toHaveCount(0)
  expect(await controls.requests(`/v1/moderation/cases/${id}/assign`)).toHaveLength(1)

  await button(page, 'Decision').tap()
  await button(page, /^Sanction/).tap()
  await button(page, 'No writing or posting').tap()
  const submit = button(page, 'Submit the decision')
  await expect(submit).toBeDisabled()
  await page.getByLabel('Reason — the user will see it').fill('No advertising, please')
  await page.getByLabel('Days').fill('3')
  // A field that is hidden is not sent either.
  await button(page, 'No violation').tap()
  await button(page, 'Violation').tap()
  await expect(button(page, /^Sanction/)).toContainText('No sanction')
  await button(page, /^Sanction/).tap()
  await button(page, 'Warning').tap()
  await page.getByLabel('Reason — the user will see it').fill('No advertising, please')
  await controls.misbehave({ path: `/moderation/cases/${id}/resolve`, drop: 'after', times: 1 })
  await submit.dblclick()
  await expect(page.getByText('violation', { exact: true })).toBeVisible()
  await expect(page.getByText(/^Decided /)).toBeVisible()
  await expect(button(page, 'Decision')).toHaveCount(0)
  const { strikes, sanctions } = await read(controls, `users/${targetUser.id}`)
  expect(strikes).toHaveLength(1)
  expect(sanctions).toMatchObject([{ type: 'WARNING', reason: { text: 'No advertising, please' } }])
  await page.goBack()
  await expect(row(page, /Spam\s· reports: 4/)).toHaveCount(0)
})

test('of two decisions at once one stands, and both moderators see it where they are', async ({
  page,
  viktors,
  controls,
}) => {
  const { id } = await caseFor(controls, 'VIOLENCE')
  await signIn(page, controls, 'tom.hale')
  for (const phone of [page, viktors]) {
    await phone.goto(`/staff/cases/${id}`)
    await button(phone, 'Decision').tap()
    await phone.getByLabel('Note for moderators').fill('Seen to the end')
  }
  await button(viktors, 'No violation').tap()
  await Promise.all([page, viktors].map(phone => button(phone, 'Submit the decision').tap()))
  const statusNow = async () => (await read(controls, `cases/${id}`)).status
  await expect.poll(statusNow).not.toBe('OPEN')
  const isViolation = (await statusNow()) === 'ACTIONED'
  for (const phone of [page, viktors])
    await expect(phone.getByText(isViolation ? 'violation' : 'no violation', { exact: true })).toBeVisible()
  const late = isViolation ? viktors : page
  await expect(late.getByText('Not sent: 1 decision. This report has already been decided')).toBeVisible()
  expect((await decisions(controls, id)).sort()).toEqual([200, 409])
})

test('a decision that was refused stands in its sheet again', async ({ page, controls }) => {
  const { id } = await caseFor(controls, 'SPAM')
  await signIn(page, controls, 'tom.hale')
  await page.goto(`/staff/cases/${id}`)
  await button(page, 'Decision').tap()
  await button(page, /^Rule broken/).tap()
  await button(page, 'Scam or fraud').tap()
  await page.getByRole('switch', { name: 'Strike' }).uncheck()
  await button(page, /^Sanction/).tap()
  await button(page, 'No going live').tap()
  await page.getByLabel('Days').fill('30')
  await page.getByLabel('Reason — the user will see it').fill('Please read the rules')
  // The keyboard's Enter leads to the next field that is still empty.
  await page.keyboard.press('Enter')
  await expect(page.getByLabel('Note for moderators')).toBeFocused()
  await page.getByLabel('Note for moderators').fill('The third time')
  await controls.misbehave({ path: `/moderation/cases/${id}/resolve`, status: 400, times: 1 })
  await button(page, 'Submit the decision').tap()
  await expect(page.getByText(/^Not sent: 1 decision/)).toBeVisible()
  await page.reload()
  await button(page, 'Decision').tap()
  await expect(button(page, /^Rule broken/)).toContainText('Scam or fraud')
  await expect(page.getByRole('switch', { name: 'Strike' })).not.toBeChecked()
  await expect(page.getByLabel('Days')).toHaveValue('30')
  await expect(page.getByLabel('Reason — the user will see it')).toHaveValue('Please read the rules')
  await expect(page.getByLabel('Note for moderators')).toHaveValue('The third time')
  // The answer comes while the sheet still moves down: it must not say there that somebody else was quicker.
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  const contradiction = page
    .getByText('already been decided')
    .waitFor()
    .then(
      () => 'said',
      () => 'none',
    )
  await button(page, 'Submit the decision').tap()
  await expect(page.getByText(/^Decided /)).toBeVisible()
  expect(await Promise.race([contradiction, 'none'])).toBe('none')
  expect(await read(controls, `cases/${id}`)).toMatchObject({
    targetStrikes: 0,
    resolution: expect.anything(),
  })
})

test('the queue has what happened while the line was lost, and fifty changes move nobody who reads it', async ({
  page,
  controls,
}) => {
  await page.setViewportSize({ width: 360, height: 560 })
  await signIn(page, controls, 'tom.hale')
  const memberId = await controls.idOf('tom.hale')
  await page.goto('/staff')
  await expect(row(page, /reports: /).first()).toBeVisible()
  await controls.ask('POST', 'sockets', { memberId, refuse: 2, cut: true })
  await controls.ask('POST', 'cases', { targetType: 'COMMENT', reason: 'CHILD_SAFETY' })
  await expect(page.getByText(/^Harm to children/)).toBeVisible()

  await hearsNews(controls, memberId)
  const low = row(page, /Something else/)
  await scrollTo(low, 100)
  await standsStill(low)
  const place = (await low.boundingBox())!.y
  const asked = () => controls.requests('/v1/moderation/cases').then(all => all.length)
  const before = await asked()
  await controls.ask('POST', 'cases', { targetType: 'STORY', reason: 'CHILD_SAFETY' })
  for (let i = 0; i < 50; i++)
    await controls.ask('POST', 'events', { memberId, name: 'moderation:case', payload: {} })
  await expect.poll(asked).toBeGreaterThan(before)
  // When the app asks once more, it has done all that the answer before could change.
  await controls.ask('POST', 'events', { memberId, name: 'moderation:case', payload: {} })
  await expect.poll(asked).toBe(before + 2)
  expect((await low.boundingBox())!.y).toBeCloseTo(place, 0)
  await scrollTo(page.getByText(/^Harm to children/).first(), -300)
  await expect(page.getByText(/^Harm to children/)).toHaveCount(2)
})

test('whoever is signed out leaves nothing of a case behind, and others find nothing there', async ({
  page,
  controls,
}) => {
  const { id } = await caseFor(controls, 'IMPERSONATION', 'USER')
  await signIn(page, controls, 'tom.hale')
  await page.goto('/staff')
  await row(page, /Pretending to be someone else/)
    .getByRole('button')
    .tap()
  const words = page.getByText('Это не она', { exact: false })
  await expect(words).toBeVisible()
  const memberId = await controls.idOf('tom.hale')
  await controls.ask('DELETE', `logins?memberId=${memberId}`)
  await expect(button(page, 'I have an account — sign in')).toBeVisible()
  await expect(words).toHaveCount(0)
  await page.goBack()
  await expect(words).toHaveCount(0)

  await signIn(page, controls, 'nino')
  const files: string[] = []
  page.on('request', request => files.push(request.url()))
  await page.goto(`/staff/cases/${id}`)
  await expect(page.getByText('Access denied')).toBeVisible()
  expect(files.filter(url => /case_screen|staff_screen/.test(url))).toEqual([])
  expect(await controls.requests(`/v1/moderation/cases/${id}`)).toHaveLength(1)
})
