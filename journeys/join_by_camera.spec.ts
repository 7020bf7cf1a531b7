import { cameraShowing } from './fake_camera'
import { expect, test } from './tavo'

test.use(cameraShowing('https://tavo.test/i/FROMTAVO'))

test('an invitation is scanned', async ({ page }) => {
  await page.goto('/')
  await page.getByRole('button', { name: 'Scan invitation QR' }).tap()
  await expect(page.getByRole('heading', { name: 'Tavo invites you' })).toBeVisible()
  // The scanner has given way: Back does not start it again.
  await page.getByRole('button', { name: 'Back' }).tap()
  await expect(page.getByText('Invitation from Tavo')).toBeVisible()
})
