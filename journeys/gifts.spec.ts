import { expect, signIn, test } from './tavo'

test('a gift goes from the collection to the profile and back, and away under the eyes of a guest', async ({
  page,
  browser,
  baseURL,
  controls,
}) => {
  const { id } = await controls.ask('POST', 'members', { username: 'nora', displayName: 'Nora' })
  await controls.ask('POST', 'members', { username: 'ilya', displayName: 'Ilya' })
  await controls.ask('POST', 'gifts', { recipientId: id, giftId: 'crown' })
  await signIn(page, controls, 'nora')
  await page.goto('/me')
  const guest = await browser.newPage({ baseURL: baseURL! })
  await signIn(guest, controls, 'ilya')
  await guest.goto(`/users/${id}/gifts`)
  await expect(guest.getByText('Crown')).toBeVisible()

  await page.getByRole('button', { name: 'Gift collection' }).tap()
  await page.getByRole('button', { name: 'Crown' }).tap()
  await page.getByRole('button', { name: 'Show on profile' }).tap()
  await expect(page.getByText('Featured gift')).toBeVisible()
  await guest.goto(`/users/${id}`)
  const shown = guest.getByRole('button', { name: 'Gift collection' }).locator('img')
  await expect(shown).toBeVisible()

  // A new gift shows by itself while somebody looks at the collection.
  await controls.ask('POST', 'gifts', { recipientId: id, giftId: 'heart' })
  await expect(page.getByText('Heart')).toBeVisible()

  await page.getByRole('button', { name: 'Crown' }).tap()
  await page.getByRole('button', { name: 'Delete gift' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete gift' }).tap()
  await expect(page.getByText('Crown')).toBeHidden()
  await guest.reload()
  await expect(guest.getByRole('button', { name: 'Gift collection' })).toBeVisible()
  await expect(shown).toBeHidden()
})
