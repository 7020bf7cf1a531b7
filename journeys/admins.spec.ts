import { expect, signIn, test } from './tavo'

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

  const { id: tomId } = await controls.as('tom.hale', 'GET', 'users/me')
  await controls.as('viktor.yartsev', 'PUT', `admin/users/${tomId}/role`, { role: 'USER' })
  await expect(page.getByRole('button', { name: /sign in/ })).toBeVisible()
  await expect(traces).toHaveCount(0)
  await page.goBack()
  await expect(traces).toHaveCount(0)
})
