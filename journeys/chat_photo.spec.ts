import { expect, signIn, test } from './tavo'

test('a photo sent on a bad line arrives once, and is opened, zoomed and saved', async ({
  page,
  controls,
  browser,
}) => {
  const [mira, tom] = [await controls.idOf('mira'), await controls.idOf('tom.hale')]
  await controls.ask('POST', 'messages', { from: tom, to: mira, text: 'Show me' })
  await signIn(page, controls)
  await page.goto('/chats')
  await page.getByText('Show me').tap()
  const photos = page.getByRole('button', { name: 'Open photo' })

  await controls.misbehave({ path: '/v1/media/*', drop: 'after' })
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Send a photo from gallery' }).tap()
  await (await chooser).setFiles('service/content/photos/coffee.webp')
  await expect(page.getByText('📷')).toBeVisible()
  // After a restart of the app, the photo is still on its way.
  await page.reload()
  await expect(page.getByText('📷')).toBeVisible()
  await controls.behave()
  await expect(photos).toHaveCount(1)
  await expect(page.getByText('📷')).toHaveCount(0)
  // The sender sees the copy on their own phone.
  const picture = page.getByRole('listitem').filter({ has: photos }).locator('img')
  await expect(picture).toHaveAttribute('src', /^blob:/)

  const toms = await browser.newPage()
  await signIn(toms, controls, 'tom.hale')
  await toms.goto('/chats')
  await toms.getByText('Photo').first().tap()
  await toms.getByRole('button', { name: 'Open photo' }).tap()
  const photo = toms.getByRole('img', { name: 'Photo' })
  const widthOf = () =>
    photo
      .locator('img')
      .last()
      .evaluate(each => each.getBoundingClientRect().width)
  await expect(photo.locator('img').last()).toBeVisible()
  const width = await widthOf()
  await photo.dblclick()
  await expect.poll(widthOf).toBeGreaterThan(2 * width)
  const download = toms.waitForEvent('download')
  await toms.getByRole('button', { name: 'Save photo' }).tap()
  expect((await download).suggestedFilename()).toBe('photo.webp')
  await expect(toms.getByText('Photo saved to your phone')).toBeVisible()
  await toms.close()
})
