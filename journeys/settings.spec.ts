import type { Page } from '@playwright/test'
import { type Controls, expect, signIn, test } from './tavo'

async function openSettings(page: Page, controls: Controls) {
  await signIn(page, controls)
  await page.getByRole('button', { name: 'Profile' }).tap()
  await page.getByRole('button', { name: 'Menu' }).tap()
  await page.getByRole('button', { name: 'Settings' }).tap()
}

const dialog = (page: Page) => page.getByRole('alertdialog')

test('the app speaks another language at once, and after a restart', async ({ page, controls }) => {
  await openSettings(page, controls)
  await expect(page.getByText('System (English)')).toBeVisible()
  await page.getByRole('button', { name: 'Language', exact: true }).tap()
  await expect(page.getByRole('radio', { name: 'System' })).toBeChecked()
  await page.getByText('Русский').tap()
  await expect(page.getByRole('heading', { name: 'Язык' })).toBeVisible()
  await page.getByRole('button', { name: 'Назад' }).tap()
  await expect(page.getByRole('heading', { name: 'Настройки' })).toBeVisible()
  await page.reload()
  await expect(page.getByRole('heading', { name: 'Настройки' })).toBeVisible()
  await expect(page.locator('html')).toHaveAttribute('lang', 'ru')
})

test('two settings changed quickly reach the service one after the other', async ({ page, controls }) => {
  await openSettings(page, controls)
  const steps: unknown[] = []
  const isChange = (each: { url(): string }) => each.url().endsWith('/v1/privacy')
  page.on('request', request => isChange(request) && steps.push(request.postDataJSON()))
  page.on('response', response => isChange(response) && steps.push(response.status()))

  await controls.misbehave({ path: '/v1/privacy', delayMs: 1500 })
  const isPrivate = page.getByRole('switch', { name: 'Private account' })
  const isOnline = page.getByRole('switch', { name: 'Show when I am online' })
  await expect(isPrivate).toBeChecked()
  await isPrivate.dblclick()
  await isOnline.press('Space')
  await expect(isPrivate).not.toBeChecked()
  await expect(isOnline).not.toBeChecked()
  await expect.poll(() => steps).toEqual([{ isPrivate: false }, 200, { showActivity: false }, 200])
  // Saving takes the focus from nobody.
  await expect(isOnline).toBeFocused()

  await page.reload()
  await expect(isPrivate).not.toBeChecked()
  await expect(isOnline).not.toBeChecked()
})

test('a switch goes back when the service refuses', async ({ page, controls }) => {
  await openSettings(page, controls)
  await controls.misbehave({ path: '/v1/privacy', status: 403, delayMs: 60_000 })
  const isPrivate = page.getByRole('switch', { name: 'Private account' })
  await isPrivate.tap()
  await expect(isPrivate).not.toBeChecked()
  await expect.poll(async () => (await controls.requests('/v1/privacy')).length).toBe(1)
  await controls.behave()
  await expect(page.getByText('Access denied')).toBeVisible()
  await expect(isPrivate).toBeChecked()
})

test('what was changed on another phone stands so when its page opens', async ({ page, controls }) => {
  await signIn(page, controls)
  await page.getByRole('button', { name: 'Profile' }).tap()
  await page.getByRole('button', { name: 'Menu' }).tap()
  const settings = page.getByRole('button', { name: 'Settings' })
  await settings.waitFor()
  await controls.as('mira', 'PUT', 'privacy', { showActivity: false })
  await settings.tap()
  await expect(page.getByRole('switch', { name: 'Show when I am online' })).not.toBeChecked()
  await controls.as('mira', 'PATCH', 'notifications/settings', { likes: false })
  await page.getByRole('button', { name: 'Notifications', exact: true }).tap()
  await expect(page.getByRole('switch', { name: 'Likes' })).not.toBeChecked()
})

test('what was set on a dead line is in force after a restart', async ({ page, controls }) => {
  await openSettings(page, controls)
  await controls.misbehave({ path: '/v1/privacy', drop: 'before', times: 50 })
  const isPrivate = page.getByRole('switch', { name: 'Private account' })
  await isPrivate.tap()
  await page.reload()
  await expect(isPrivate).not.toBeChecked()
  await controls.behave()
  await expect(isPrivate).not.toHaveAttribute('aria-busy', 'true')
  await expect
    .poll(async () => (await controls.requests('/v1/privacy')).some(({ status }) => status === 200))
    .toBe(true)
})

test('the member chooses who may write', async ({ page, controls }) => {
  await openSettings(page, controls)
  const row = page.getByRole('button', { name: 'Who can message me', exact: true })
  await expect(row).toHaveAccessibleDescription('Everyone')
  await row.tap()
  await page.getByRole('dialog').getByRole('button', { name: 'People I follow' }).tap()
  await expect(row).toHaveAccessibleDescription('People I follow')
  await page.reload()
  await expect(row).toHaveAccessibleDescription('People I follow')
})

test('a member signs out, and is told when the phone cannot forget the login', async ({ page, controls }) => {
  await openSettings(page, controls)
  const signOut = page.getByRole('button', { name: 'Sign out', exact: true }).first()
  const confirm = dialog(page).getByRole('button', { name: 'Sign out' })
  await signOut.tap()
  await dialog(page).getByRole('button', { name: 'Cancel' }).tap()
  await expect(dialog(page)).toHaveCount(0)

  // The report of what is broken here on purpose is no failure.
  page.removeAllListeners('console')
  await page.evaluate(() => {
    const { delete: remove } = IDBObjectStore.prototype
    IDBObjectStore.prototype.delete = function (key) {
      if (this.name === 'secrets') throw new DOMException('The disk is broken', 'UnknownError')
      return remove.call(this, key)
    }
    Object.assign(window, { repair: () => Object.assign(IDBObjectStore.prototype, { delete: remove }) })
  })
  await signOut.tap()
  await confirm.tap()
  await expect(page.getByText("Couldn't sign out. Try again.")).toBeVisible()
  await expect(page.getByRole('heading', { name: 'Settings' })).toBeVisible()

  await page.evaluate('repair()')
  await signOut.tap()
  await confirm.tap()
  const signIn = page.getByRole('button', { name: 'I have an account — sign in' })
  await expect(signIn).toBeVisible()
  await expect.poll(() => controls.requests('/v1/auth/logout')).toHaveLength(1)
  await page.reload()
  await expect(signIn).toBeVisible()
})

test('who signs out before a comment that they took back is removed hears that others may see it', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  const authorId = await controls.idOf('mira')
  const [postId] = await controls.ask('POST', 'posts', { authorId, count: 1, kind: 'photo' })
  const path = `/v1/posts/${postId}/comments`
  await page.goto(`/posts/${postId}/comments`)
  await controls.misbehave({ method: 'POST', path, drop: 'after' })
  await controls.misbehave({ method: 'DELETE', path: '/v1/comments/*', status: 503 })
  await page.getByRole('textbox', { name: 'Add a comment…' }).fill('Not like this')
  await page.getByRole('button', { name: 'Send', exact: true }).tap()
  const comments = async () => (await controls.as('mira', 'GET', `posts/${postId}/comments`)).items
  await expect.poll(comments).toHaveLength(1)
  await page.getByText('Not like this').click({ button: 'right' })
  await page.getByRole('button', { name: 'Delete' }).tap()

  await page.goto('/settings')
  const signOut = page.getByRole('button', { name: 'Sign out', exact: true }).first()
  await signOut.tap()
  await expect(dialog(page)).toContainText('Not deleted yet: 1 comment.')
  await dialog(page).getByRole('button', { name: 'Cancel' }).tap()
  await controls.behave()
  // What was refused a moment ago may rest for some seconds before it is asked for again.
  await expect(async () => {
    await signOut.tap()
    const question = await dialog(page).textContent()
    if (question!.includes('Not deleted yet'))
      await dialog(page).getByRole('button', { name: 'Cancel' }).tap()
    expect(question).toContain('To sign in again')
  }).toPass()
  expect(await comments()).toEqual([])
})

test('a member signs out also of a phone that cannot read what still waits there', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  // The reports of what is broken here on purpose are no failures.
  page.removeAllListeners('console')
  await page.addInitScript(() => {
    const { getAllKeys } = IDBObjectStore.prototype
    IDBObjectStore.prototype.getAllKeys = function (keys?: IDBKeyRange | null) {
      if (`${keys?.lower}`.startsWith('sent')) throw new DOMException('The disk is broken', 'UnknownError')
      return getAllKeys.call(this, keys)
    }
  })
  await page.goto('/settings')
  await page.getByRole('button', { name: 'Sign out', exact: true }).first().tap()
  await dialog(page).getByRole('button', { name: 'Sign out' }).tap()
  await expect(page.getByRole('button', { name: 'I have an account — sign in' })).toBeVisible()
  await expect.poll(() => controls.requests('/v1/auth/logout')).toHaveLength(1)
})

test('an account is deleted only after a question, and only when the service agrees', async ({
  page,
  controls,
}) => {
  await openSettings(page, controls)
  const remove = async () => {
    await page.getByRole('button', { name: 'Delete account', exact: true }).tap()
    await expect(dialog(page)).toContainText('Your messages will remain with the recipients.')
    await dialog(page).getByRole('button', { name: 'Delete for good' }).tap()
  }
  await controls.misbehave({ path: '/v1/users/me', method: 'DELETE', times: 1, status: 500 })
  await remove()
  await expect(page.getByText("The server isn't responding")).toBeVisible()
  await remove()
  await expect(page.getByRole('button', { name: 'I have an account — sign in' })).toBeVisible()
  // To the service, the address belongs to nobody any more.
  await controls.ask('POST', 'members', { email: 'mira@tavo.test' })
})

test('everybody whose work is in the app is named', async ({ page, controls }) => {
  await openSettings(page, controls)
  await page.getByRole('button', { name: 'Open source licenses', exact: true }).tap()
  for (const component of ['blurhash', '@fontsource-variable/onest', 'lucide-react'])
    await expect(page.getByText(component, { exact: true })).toBeVisible()
  await expect(page.getByText(/SIL OPEN FONT LICENSE/)).toBeHidden()
  await page.getByText('@fontsource-variable/onest').tap()
  await expect(page.getByText(/SIL OPEN FONT LICENSE/)).toBeVisible()
})

test.describe('with the largest letters of a phone, in Russian', () => {
  test.use({ locale: 'ru-RU', viewport: { width: 360, height: 740 } })

  /** The words on the page with this heading that go on in another line. */
  const brokenWords = (page: Page, title: string) =>
    page.getByRole('heading', { name: title, exact: true }).evaluate(heading => {
      const texts = document.createTreeWalker(heading.closest('[data-kind]')!, NodeFilter.SHOW_TEXT)
      const range = document.createRange()
      const found: string[] = []
      while (texts.nextNode()) {
        const text = texts.currentNode as Text
        for (const { 0: word, index } of text.data.matchAll(/\p{L}+/gu)) {
          range.setStart(text, index)
          range.setEnd(text, index + word.length)
          if (new Set([...range.getClientRects()].map(({ top }) => top)).size > 1) found.push(word)
        }
      }
      return found
    })

  test('no word of the settings breaks, and a switch stays beside its name', async ({ page, controls }) => {
    await signIn(page, controls)
    await page.goto('/settings')
    await expect(page.getByRole('switch', { name: 'Закрытый аккаунт' })).toBeVisible()
    await page.addStyleTag({ content: ':root { font-size: 200% }' })
    expect(await brokenWords(page, 'Настройки')).toEqual([])
    for (const each of await page.getByRole('switch').all()) {
      const [button, name] = await Promise.all([
        each.boundingBox(),
        each.evaluate((input: HTMLInputElement) => input.labels![0]!.getBoundingClientRect().toJSON()),
      ])
      expect(button!.y).toBeLessThan(name.bottom)
    }
  })

  for (const [path, title] of [
    ['/me/wallet', 'Кошелёк'],
    ['/tavo-plus', 'Tavo+'],
  ] as const)
    test(`the cards of ${path} stay on the screen, and break no word`, async ({ page, controls }) => {
      await signIn(page, controls)
      await page.goto(path)
      await expect(page.getByText(/Баланс|Просмотр профилей/).first()).toBeVisible()
      await page.addStyleTag({ content: ':root { font-size: 200% }' })
      expect(await brokenWords(page, title)).toEqual([])
      for (const card of await page.getByRole('region').all()) {
        const { x, width } = (await card.boundingBox())!
        expect(360 - x - width, 'as far from one edge as from the other').toBeCloseTo(x, 0)
      }
    })
})
