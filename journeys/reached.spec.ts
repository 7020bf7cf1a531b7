import type { BrowserContext, Page } from '@playwright/test'
import { FakeShade, hearsPushes, see } from './fake_shade'
import { type Controls, expect, signIn, signInByMail, test } from './tavo'

test.use({ serviceWorkers: 'allow' })

const protocol = 'presence-v1'

/** Nora, whose phone rings, and Kenji, who calls her. */
async function called(page: Page, context: BrowserContext, controls: Controls) {
  const shade = await FakeShade.of(context)
  const { id: userId } = await controls.ask('POST', 'members', { username: 'nora' })
  await signIn(page, controls, 'nora')
  await hearsPushes(page, controls)
  const kenji = (method: string, path: string, body?: object) => controls.as('kenji.mori', method, path, body)
  const call = async (kind = 'AUDIO') =>
    (await kenji('POST', 'calls', { userId, kind, protocol })).call.id as string
  /** Brings the last push of this kind, as a push server would to a phone whose app is closed. */
  const bringPush = async (kind: string) => {
    const pushes: { data: { kind: string } }[] = await controls.ask('GET', `pushes?memberId=${userId}`)
    await shade.push(pushes.findLast(({ data }) => data.kind === kind)!.data)
  }
  return { shade, kenji, call, bringPush }
}

test('a closed phone falls silent when another one answers, and tells of a call that was missed', async ({
  page,
  context,
  controls,
}) => {
  const { shade, kenji, call, bringPush } = await called(page, context, controls)
  await page.close()
  const taken = await call('VIDEO')
  await bringPush('call')
  expect(await shade.notes()).toEqual(['Kenji Mori: Incoming video call'])
  await controls.as('nora', 'POST', `calls/${taken}/accept`, { protocol })
  await bringPush('call_over')
  expect(await shade.notes()).toEqual([])
  await kenji('POST', `calls/${taken}/hangup`, { connectionId: null })

  const missed = await call()
  await bringPush('call')
  await kenji('POST', `calls/${missed}/hangup`, { connectionId: null })
  await bringPush('call_over')
  expect(await shade.notes()).toEqual(['Kenji Mori: Missed call'])
  await shade.tap('Kenji Mori')
  const opened = await context.newPage()
  await opened.goto('/')
  await expect(opened.getByRole('heading', { name: 'Calls' })).toBeVisible()
})

test('a tap on a ringing call opens its screen before the app knows of it, and the member need not wait', async ({
  page,
  context,
  controls,
}) => {
  const { shade, call, bringPush } = await called(page, context, controls)
  await page.close()
  await call()
  await bringPush('call')
  await shade.tap('Kenji Mori')
  await controls.misbehave({ path: '/v1/calls/ringing', delayMs: 60_000, times: 9 })
  const opened = await context.newPage()
  await opened.goto('/')
  await expect(opened.getByText('Connecting…')).toBeVisible()
  await opened.getByRole('button', { name: 'Cancel' }).tap()
  await expect(opened.getByRole('navigation')).toBeVisible()
  await controls.behave()
  await expect(opened.getByRole('button', { name: 'Accept' })).toBeVisible()
})

test('a call rings by one notification while the app is in the background, and in the app when that comes', async ({
  page,
  context,
  controls,
}) => {
  const { shade, call } = await called(page, context, controls)
  await see(page, 'hidden')
  await call()
  await expect.poll(shade.notes).toEqual(['Kenji Mori: Incoming voice call'])
  await see(page, 'visible')
  await expect(page.getByRole('button', { name: 'Accept' })).toBeVisible()
  await expect.poll(shade.notes).toEqual([])
  await see(page, 'hidden')
  await expect.poll(shade.notes).toEqual(['Kenji Mori: Incoming voice call'])
})

test('of two accounts on one phone, it rings for the one in front, and for the other as soon as that comes', async ({
  page,
  context,
  controls,
}) => {
  const { shade, call } = await called(page, context, controls)
  const openAccounts = async () => {
    await page.getByRole('navigation').getByRole('button', { name: 'Home' }).tap()
    await page.getByRole('button', { name: 'Accounts' }).tap()
  }
  await openAccounts()
  await page.getByRole('button', { name: 'Sign in to another account' }).tap()
  await expect(page.getByRole('heading', { name: 'Your email' })).toBeVisible()
  await signInByMail(page, controls, 'tom.hale@tavo.test')
  await expect.poll(() => controls.requests('/v1/push/token')).toHaveLength(2)

  await call()
  await openAccounts()
  await expect(page.getByRole('button', { name: 'Accept' })).toBeHidden()
  await page.getByRole('button', { name: 'nora' }).tap()
  await expect(page.getByRole('button', { name: 'Accept' })).toBeVisible()
  await see(page, 'hidden')
  await expect.poll(shade.notes).toEqual(['Kenji Mori: Incoming voice call'])
})
