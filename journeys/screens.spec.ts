// What a member sees while a page's file is on its way, or does not come.
import { expect, signIn, test } from './tavo'

for (const [what, file] of [
  ['file', '**/licences_screen-*.js'],
  ['style sheet', '**/licences_screen-*.css'],
] as const)
  test(`a page has its way back before its ${what}, and asks for it again`, async ({ page, controls }) => {
    await signIn(page, controls)
    await page.goto('/settings')
    const settings = page.getByRole('heading', { name: 'Settings' })
    const licences = page.getByRole('button', { name: 'Open source licenses', exact: true })
    await settings.waitFor()
    let isOnWay = true
    const answers: (() => Promise<void>)[] = []
    await page.route(file, async route => {
      if (isOnWay) answers.push(() => route.abort())
      else await route.fallback()
    })

    await licences.tap()
    const back = page.getByRole('button', { name: 'Back' })
    await expect(settings).toHaveCount(0)
    await expect(page.getByRole('heading', { name: 'Open source licenses' })).toBeVisible()
    await back.tap()
    await settings.waitFor()

    await licences.tap()
    await expect.poll(() => answers.length).toBeGreaterThan(0)
    for (const fail of answers.splice(0)) await fail()
    await expect(page.getByText("This part of the app couldn't be loaded").last()).toBeVisible()
    isOnWay = false
    // The app asks for the file again by itself.
    await expect(page.getByText('blurhash', { exact: true })).toBeVisible()
    const styles = () => [...document.styleSheets].some(sheet => sheet.href?.includes('licences_screen'))
    expect(await page.evaluate(styles)).toBe(true)
  })
