import { FakeShade, see } from './fake_shade'
import { type Controls, expect, signIn, test } from './tavo'

test.use({ serviceWorkers: 'allow' })

/** Nora, whose phone may show notifications, and Kenji, who writes to her. */
async function pair(controls: Controls) {
  const { id: nora } = await controls.ask('POST', 'members', { username: 'nora' })
  const { userId: kenji } = await controls.ask('POST', 'logins', { username: 'kenji.mori' })
  const write = (text: string) => controls.ask('POST', 'messages', { from: kenji, to: nora, text })
  const isReachable = () => expect.poll(() => controls.requests('/v1/push/token')).not.toEqual([])
  return { nora, kenji, write, isReachable }
}

test('a conversation goes on while its reader leaves the app, comes back and closes it', async ({
  page,
  context,
  controls,
}) => {
  const shade = await FakeShade.of(context)
  const { nora, write, isReachable } = await pair(controls)
  await signIn(page, controls, 'nora')
  await isReachable()
  const banner = page.getByRole('status', { name: 'News' })
  // It stays for five seconds, which a busy machine may miss.
  await expect(async () => {
    await write('Are you there?')
    await banner.getByRole('button', { name: 'Kenji Mori Are you there?' }).tap({ timeout: 4_000 })
  }).toPass()
  const conversation = page.getByRole('main')
  await expect(conversation.getByText('Are you there?').last()).toBeVisible()

  await see(page, 'hidden')
  await write('Hello?')
  await write('I am outside')
  await expect.poll(shade.notes).toEqual(['Kenji Mori: I am outside\nHello?'])
  await see(page, 'visible')
  await expect(conversation).toContainText('I am outside')
  await expect.poll(shade.notes).toEqual([])

  await page.close()
  const pushed = await controls.ask('GET', `pushes?memberId=${nora}`)
  await shade.push({ ...pushed[0].data, text: 'Bye', alertId: 'closed' })
  await expect.poll(shade.notes).toEqual(['Kenji Mori: Bye'])
  await shade.tap('Kenji Mori')
  const again = await context.newPage()
  await again.goto('/')
  await expect(again.getByRole('heading', { name: 'Kenji Mori' })).toBeVisible()
})
