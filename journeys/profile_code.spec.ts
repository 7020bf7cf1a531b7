import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { firstMembers } from '../service/areas/people/first_members'
import { Chance } from '../service/kit/random'
import { cameraShowing } from './fake_camera'
import { readPicture } from './read_picture'
import { expect, signIn, test } from './tavo'

/** The local world begins with the same people each time, and Mira is the first of them. */
const link = `https://tavo.test/u/${firstMembers(new Chance(7))[0]!.id}`

test.use(cameraShowing(link))

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

async function openCode(page: Page) {
  await button(page, 'Profile').tap()
  await button(page, 'Profile QR code').tap()
}

test('a shared code opens the profile from the scanner of somebody else', async ({ page, controls }) => {
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write', 'camera'])
  await signIn(page, controls)
  await openCode(page)
  const saving = page.waitForEvent('download')
  await button(page, 'Share profile').tap()
  await expect(page.getByText('QR code saved, link copied')).toBeVisible()
  const picture = await readFile(await (await saving).path())
  expect(await readPicture(page, picture)).toBe(link)
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(link)

  await signIn(page, controls, 'tom.hale')
  await openCode(page)
  await button(page, 'Scan QR code').tap()
  await expect(page.getByRole('heading', { name: 'mira', exact: true })).toBeVisible()
  await button(page, 'Back').tap()
  await expect(page.getByRole('heading', { name: 'Profile QR code' })).toBeVisible()
})

test('the phone’s share sheet gets the picture and the link, and closing it is no failure', async ({
  page,
  controls,
}) => {
  await page.addInitScript(() => {
    const shared: unknown[] = []
    Object.assign(window, { shared })
    Object.assign(navigator, {
      canShare: () => true,
      share: async ({ text, files }: ShareData) => {
        shared.push([text, files![0]!.type, navigator.userActivation.isActive])
        throw new DOMException('closed', 'AbortError')
      },
    })
  })
  await signIn(page, controls)
  await openCode(page)
  await button(page, 'Share profile').tap()
  await expect.poll(() => page.evaluate('shared')).toEqual([[link, 'image/png', true]])
  await expect(page.getByRole('status').getByRole('paragraph')).toHaveCount(0)
  await expect(button(page, 'Share profile')).toBeEnabled()
})
