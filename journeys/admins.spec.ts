import { expect, hearsNews, signIn, test } from './tavo'

test('who loses the role in the middle of a case is signed out, and finds nothing of it behind Back', async ({
  page,
  controls,
}) => {
  const { id } = await controls.ask('POST', 'cases', { targetType: 'USER', reason: 'SCAM' })
  await signIn(page, controls, 'tom.hale')
  await page.goto(`/staff/cases/${id}`)
  const traces = page.getByText('Scam or fraud')
  await expect(traces.first()).toBeVisible()
  await page.getByRole('button', { name: 'Decision' }).tap()
  await page.getByLabel('Note for moderators').fill('Half a thought')

  const tomId = await controls.idOf('tom.hale')
  await controls.as('viktor.yartsev', 'PUT', `admin/users/${tomId}/role`, { role: 'USER' })
  await expect(page.getByRole('button', { name: /sign in/ })).toBeVisible()
  await expect(traces).toHaveCount(0)
  await page.goBack()
  await expect(traces).toHaveCount(0)
})

test('who is banned reads why and until when, also where they sign in again, and returns once it is lifted', async ({
  page,
  controls,
}) => {
  const memberId = await controls.idOf('mira')
  await signIn(page, controls)
  await hearsNews(controls, memberId)
  const ban = { memberId, type: 'BAN', reason: 'Spam', endsInMs: 3_600_000 }
  const { id } = await controls.ask('POST', 'sanctions', ban)
  const why = page.getByText(/^The account is blocked until .*\s+Reason: Spam$/)
  await expect(why).toBeVisible()

  await page.getByRole('button', { name: /sign in/ }).tap()
  await page.getByLabel('Email', { exact: true }).fill('mira@tavo.test')
  await page.getByRole('button', { name: 'Get the code' }).tap()
  const code = page.getByLabel('Code from the email')
  await code.waitFor()
  const mail = await controls.ask('GET', 'mail?to=mira@tavo.test')
  await code.fill(mail.code)
  await expect(why, 'also below the code').toHaveCount(2)

  await controls.as('viktor.yartsev', 'DELETE', `moderation/sanctions/${id}`)
  await code.fill('')
  await code.fill(mail.code)
  await page.getByRole('navigation').waitFor()
})

test('who loses the right to the log while they read it is left with neither an open entry nor an empty page', async ({
  page,
  controls,
}) => {
  const permissions = ['reports.review', 'audit.read', 'platform.settings']
  const { id: memberId } = await controls.ask('POST', 'members', { username: 'zoe', permissions })
  await signIn(page, controls, 'zoe')
  await page.goto('/staff')
  await page.getByRole('tab', { name: 'Log' }).tap()
  // The queue stays in the page behind it, if it has come by then.
  const log = page.getByRole('tabpanel', { name: 'Log' })
  await log.getByRole('listitem').getByRole('button').first().tap()
  const entry = page.getByRole('heading', { name: 'Action details' })
  await expect(entry).toBeVisible()
  await controls.ask('PATCH', `members/${memberId}`, { permissions: ['reports.review'] })
  await controls.ask('POST', 'sockets', { memberId, cut: true })
  await expect(entry).toHaveCount(0)
  await expect(page.getByRole('tab', { selected: true })).toHaveText('Queue')
  await expect(page.getByText('Live chat').first()).toBeVisible()
})
