import { cameraShowing } from './fake_camera'
import { expect, test } from './pages/kit_test'

const link = 'https://tavo.example/i/ABCD-EFGH'

test.use(cameraShowing(link))

test('a code is read, and the camera is on only while it is looked at', async ({ page }) => {
  const isOn = () =>
    page.evaluate(() => {
      const { srcObject } = document.querySelector('video')!
      return (srcObject as MediaStream | null)?.getTracks().some(track => track.readyState === 'live')
    })
  await page.getByRole('button', { name: 'Scan' }).tap()
  await expect(page.getByText(link)).toBeVisible()
  expect(await isOn()).toBe(true)

  await page.getByRole('button', { name: 'Cover' }).tap()
  await expect.poll(isOn).toBe(false)
  await page.getByRole('button', { name: 'No' }).tap()
  await expect.poll(isOn).toBe(true)
})

test('without permission the screen can say so', async ({ page }) => {
  await page.evaluate(() => {
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('', 'NotAllowedError'))
  })
  await page.getByRole('button', { name: 'Scan' }).tap()
  await expect(page.getByText('denied')).toBeVisible()
})
