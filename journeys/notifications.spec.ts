import { expect, hearsNews, signIn, signInByMail, stopTime, test } from './tavo'

test('who signs in right after the start hears what came before the news were loaded, and is asked for more', async ({
  page,
  controls,
}) => {
  await page.addInitScript(() => {
    const asked = { permission: 'default', requestPermission: async () => void (document.title = 'Asked') }
    for (const [name, value] of Object.entries(asked)) Object.defineProperty(Notification, name, { value })
  })
  const file = '**/start_announcers-*.js'
  let lost = 0
  await page.route(file, route => {
    lost++
    return route.abort()
  })
  const { id: nora } = await controls.ask('POST', 'members', { username: 'nora' })
  const [kenji, tom] = [await controls.idOf('kenji.mori'), await controls.idOf('tom.hale')]
  await controls.ask('POST', 'messages', { from: tom, to: nora, text: 'Hello' })
  await signInByMail(page, controls, 'nora@tavo.test')
  // An open chat hears of calls already, and takes nothing of the rest away.
  await page.getByRole('navigation').getByRole('button', { name: 'Home', exact: true }).tap()
  await page.getByRole('button', { name: 'Messages' }).tap()
  await page.getByRole('button', { name: 'Tom Hale' }).tap()
  await page.getByRole('textbox', { name: 'Message…' }).waitFor()
  await hearsNews(controls, nora)
  await controls.ask('POST', 'messages', { from: kenji, to: nora, text: 'Welcome!' })
  await expect.poll(() => lost).toBeGreaterThan(0)

  // A network that is back is a reason to try again at once.
  await page.context().setOffline(true)
  await page.unroute(file)
  await page.context().setOffline(false)
  await page.getByRole('status', { name: 'News' }).getByRole('button', { name: 'Welcome!' }).tap()
  await expect(page.getByRole('heading', { name: 'Kenji Mori' })).toBeVisible()
  await expect(page).toHaveTitle('Asked')
})

test('what others do stands behind the bell, leads there, and is read once it was seen', async ({
  page,
  controls,
}) => {
  const { id } = await controls.ask('POST', 'members', { username: 'nora' })
  const [post] = await controls.ask('POST', 'posts', { authorId: id, count: 1, kind: 'photo' })
  const like = (method: string) => controls.as('kenji.mori', method, `posts/${post}/like`)

  await signIn(page, controls, 'nora')
  const bell = page.getByRole('button', { name: 'Notifications' })
  await page.getByRole('navigation').getByRole('button', { name: 'Home', exact: true }).tap()
  await like('POST')
  await expect(bell.locator('..')).toContainText('1')

  await bell.tap()
  const entry = page.getByRole('listitem').filter({ hasText: 'Liked your post' })
  await expect(entry).toBeVisible()
  await expect.poll(() => controls.requests('/v1/notifications/read')).toHaveLength(1)
  const news = page.getByRole('img', { name: 'New', exact: true })
  await expect(news).toHaveCount(1)
  // Most people tap the picture of an entry.
  const { x, y, width, height } = (await entry.boundingBox())!
  await page.touchscreen.tap(x + width - 38, y + height / 2)
  await expect(page.getByRole('heading', { name: 'Post' })).toBeVisible()
  // The inbox is covered now: the next entry is new until its reader comes back.
  await controls.ask('POST', 'notifications', { memberId: id, type: 'FOLLOW' })
  await page.getByRole('button', { name: 'Back' }).tap()
  await expect(page.getByText('Started following you')).toBeVisible()
  await expect(news).toHaveCount(2)
  await expect.poll(() => controls.requests('/v1/notifications/read')).toHaveLength(2)
  await page.getByRole('button', { name: 'Back' }).tap()
  // Whoever is back within a moment finds the list as they left it.
  await page.reload()
  await bell.tap()
  await expect(page.getByText('Started following you')).toBeVisible()
  await expect(news).toHaveCount(0)

  await like('DELETE')
  await expect(entry).toHaveCount(0)
  await page.getByRole('button', { name: 'Back' }).tap()
  await expect(bell.locator('..')).not.toContainText(/\d/)
})

test('nothing comes above the notifications once they are there', async ({ page, controls }) => {
  const { id } = await controls.ask('POST', 'members', { username: 'nora' })
  await controls.ask('POST', 'notifications', { memberId: id, type: 'FOLLOW' })
  await page.clock.install()
  await signIn(page, controls, 'nora')
  await page.getByRole('navigation').getByRole('button', { name: 'Home', exact: true }).tap()
  await controls.misbehave({ path: '/v1/live/invitations', delayMs: 600_000 })
  // Nobody waits for invitations for long.
  await stopTime(page)
  await page.getByRole('button', { name: 'Notifications' }).tap()
  const answers = () => controls.requests('/v1/notifications')
  await expect.poll(async () => (await answers()).some(({ status }) => status === 200)).toBe(true)
  await expect(page.getByText('Started following you')).toHaveCount(0)
  await controls.behave()
  await expect(page.getByText('Started following you')).toBeVisible()
})

test('quick changes of what may notify all count, and a refused one jumps back', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  await page.goto('/settings/notifications')
  const on = (name: string) => page.getByRole('switch', { name })
  await controls.misbehave({ path: '/v1/notifications/settings', method: 'PATCH', times: 1, delayMs: 2000 })
  await on('Likes').tap()
  await on('Tags').tap()
  await expect(on('Likes')).not.toBeChecked()
  await controls.behave()
  const changes = async () =>
    (await controls.requests('/v1/notifications/settings')).filter(({ method }) => method === 'PATCH')
  await expect.poll(changes).toHaveLength(2)
  await page.reload()
  await expect(on('Comments')).toBeChecked()
  await expect(on('Likes')).not.toBeChecked()
  await expect(on('Tags')).not.toBeChecked()

  await controls.misbehave({ path: '/v1/notifications/settings', method: 'PATCH', times: 1, status: 403 })
  await on('Calls').tap()
  await expect(on('Calls')).toBeChecked()

  await on('Pause all').tap()
  await page.getByRole('button', { name: '2 hours' }).tap()
  await expect(page.getByText(/^Until \d\d:\d\d$/)).toBeVisible()
  await page.goto('/settings')
  await expect(page.getByText(/^Paused until \d\d:\d\d$/)).toBeVisible()
})
