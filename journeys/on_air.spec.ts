import type { Page } from '@playwright/test'
import { filming } from './fake_camera'
import { FakeShade, hearsPushes, see } from './fake_shade'
import { begunStream, expectPicture, goLive, takeOnAir, watch } from './streams'
import { expect, hearsNews, signIn } from './tavo'
import { test } from './two_phones'
import { nextBuild } from './versions'

test.use(filming)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const tile = (page: Page, title: string) => page.getByRole('region', { name: title })

/** Tells, from the next page on, how many cameras and microphones are open. */
async function noteDevices(page: Page) {
  await page.addInitScript(() => {
    const tracks: MediaStreamTrack[] = []
    Reflect.set(window, 'tracks', tracks)
    const { getUserMedia } = MediaDevices.prototype
    MediaDevices.prototype.getUserMedia = async function (wishes) {
      const stream = await getUserMedia.call(this, wishes)
      tracks.push(...stream.getTracks())
      return stream
    }
  })
  return () =>
    page.evaluate(() => {
      const tracks = Reflect.get(window, 'tracks') as MediaStreamTrack[]
      return tracks.filter(each => each.readyState === 'live').length
    })
}

/** On a profile or in a chat, the small window shows the stream, what of it is on, and how to end it. */
async function readsElsewhere(page: Page, title: string, end: string) {
  const open = async () => {
    await page.getByRole('link', { name: 'Tom Hale' }).first().tap()
    await expect(tile(page, title)).toBeVisible()
    await expect(page.getByRole('tab', { name: 'Tagged' })).toBeSeen()
  }
  await open()
  await expect(tile(page, title).getByRole('button', { name: end, exact: true })).toBeVisible()
  await tile(page, title).getByRole('button', { name: 'Turn off the mic' }).tap()
  await page.goBack()
  await expect(tile(page, title)).toBeHidden()
  await button(page, 'Turn on the mic').tap()
  await open()
  await button(page, 'Expand').tap()
  await expect(tile(page, title)).toBeHidden()
  await expect(button(page, end)).toBeSeen()
}

test('whoever is filmed or heard sees so on every page, and can end it there', async ({
  page,
  toms,
  controls,
}) => {
  test.slow()
  const [mirasDevices, tomsDevices] = [await noteDevices(page), await noteDevices(toms)]
  await signIn(page, controls)
  // Also for who wants no small windows beside what they read.
  await toms.goto('/settings')
  const smallWindows = toms.getByRole('switch', { name: 'Picture in picture' })
  await smallWindows.tap()
  await expect(smallWindows).not.toBeChecked()
  await goLive(page)
  await watch(toms)
  const { id, host } = await begunStream(controls)
  const tom = await controls.idOf('tom.hale')

  // Camera and microphone open only while the stream is in view: taken on air elsewhere, the guest has to come back.
  await button(toms, 'Ask to join').tap()
  await toms.getByRole('button', { name: 'Camera and microphone' }).tap()
  await expect(button(toms, 'Asked · cancel')).toBeSeen()
  await expect.poll(tomsDevices).toBe(0)
  await toms.getByRole('button', { name: 'Мира Левина' }).first().tap()
  await expect(button(toms, 'Message')).toBeSeen()
  await takeOnAir(controls, 'mira', id, tom)
  await expect(page.getByRole('link', { name: 'Tom Hale' })).toBeVisible()
  await hearsNews(controls, tom)
  expect(await tomsDevices()).toBe(0)
  await toms.goBack()
  await expect.poll(tomsDevices).toBe(2)
  await expectPicture(page.locator('[data-place]').filter({ has: button(page, 'Take off air') }))

  await readsElsewhere(toms, 'Мира Левина', 'Leave the air')
  await readsElsewhere(page, 'Your stream', 'End')

  // Whoever is led to a tab by a message stays on air.
  await controls.misbehave({ path: '/v1/users/me/avatar', method: 'DELETE', status: 403 })
  await toms.getByRole('link', { name: 'Tom Hale' }).first().tap()
  await button(toms, 'Change photo').tap()
  await button(toms, 'Remove photo').tap()
  await toms.goBack()
  await button(toms, 'Open').tap()
  await expect(button(toms, 'Home')).toBeSeen()
  await expect(tile(toms, 'Мира Левина')).toBeVisible()
  expect(await tomsDevices()).toBe(2)
  await button(toms, 'Expand').tap()

  // A call that rings over a stream ends nothing of it.
  await controls.as('nino', 'POST', 'calls', { userId: host.id, kind: 'AUDIO', protocol: 'presence-v1' })
  await expect(tile(page, 'Your stream')).toBeVisible()
  await button(page, 'Decline').tap()
  await expect(tile(page, 'Your stream')).toBeHidden()

  // Nor does a message that leads the host away while they write on the picture.
  await button(page, 'More').tap()
  await button(page, 'Layers').tap()
  await expect(button(page, 'Add text')).toBeSeen()
  await controls.ask('POST', 'messages', { from: tom, to: host.id, text: 'Look at this' })
  await page.getByText('Look at this').tap()
  // What would end the stream asks first.
  await button(page, 'Voice call').tap()
  await button(page, 'Keep streaming').tap()
  await tile(page, 'Your stream').getByRole('button', { name: 'Turn off the mic' }).tap()
  await button(page, 'Expand').tap()
  await button(page, 'Turn on the mic').tap()

  await toms.getByRole('link', { name: 'Tom Hale' }).first().tap()
  // The X of a small window might only close the window, so leaving the air asks first.
  await tile(toms, 'Мира Левина').getByRole('button', { name: 'Leave the air' }).tap()
  await toms.getByRole('alertdialog').getByRole('button', { name: 'Leave the air' }).tap()
  await expect.poll(tomsDevices).toBe(0)
  await expect(tile(toms, 'Мира Левина')).toBeHidden()
  await toms.goBack()
  await expectPicture(toms)

  // A host who looks at somebody else's stream still sees their own, and a new start of the app wakes nothing.
  const [other] = (await controls.as('mira', 'GET', 'live')).filter(
    (each: { host: { id: string } }) => each.host.id !== host.id,
  )
  await controls.as(other.host.username, 'POST', `live/${id}/chat`, { text: 'Come to mine' })
  await page.getByRole('button', { name: 'Come to mine' }).tap()
  await button(page, 'Open profile').tap()
  await page.getByRole('button', { name: other.title }).last().tap()
  await expect(button(page, 'Share stream')).toBeSeen()
  await expectPicture(page)
  await expect(tile(page, 'Your stream')).toBeVisible()
  expect(await mirasDevices()).toBe(2)
  // A moderator of Tavo ends the other stream.
  await controls.as('tom.hale', 'POST', `live/${other.id}/end`, { connectionId: null })
  await button(page, 'Back to live streams').tap()
  await button(page, 'Home').tap()
  await button(page, 'Accounts').tap()
  await button(page, 'Sign in to another account').tap()
  await button(page, 'Keep streaming').tap()
  for (const each of ['Search', 'Reels', 'Home', 'Profile', 'Menu', 'Settings']) {
    await button(page, each).tap()
    await expect(tile(page, 'Your stream')).toBeSeen()
    expect(await mirasDevices()).toBe(2)
  }
  await button(page, 'Expand').tap()
  await page.getByRole('button', { name: 'Come to mine' }).tap()
  await button(page, 'Open profile').tap()
  await expect(button(page, 'Message')).toBeSeen()

  const window = await page.context().newPage()
  await window.goto('/')
  await button(window, 'Use here').tap()
  await expect(button(window, 'End it and continue here')).toBeSeen()
  await window.close()
  await page.bringToFront()
  expect(await mirasDevices()).toBe(2)

  page.on('dialog', dialog => dialog.accept())
  await page.reload()
  await expect(button(page, 'Message')).toBeSeen()
  expect(await mirasDevices()).toBe(0)
  await page.goBack()
  await expectPicture(page)
})

test.describe(() => {
  test.use({ serviceWorkers: 'allow' })

  test('a call under a chat lies above it', async ({ page, toms, context, controls }) => {
    const shade = await FakeShade.of(context)
    const openDevices = await noteDevices(page)
    await signIn(page, controls)
    await hearsPushes(page, controls)
    await page.goto('/chats')
    await page.getByRole('button', { name: 'Tom Hale' }).tap()
    await button(page, 'Voice call').tap()
    await button(toms, 'Accept').tap()
    await expect(page.getByText(/^0:\d\d$/)).toBeVisible()

    // While somebody calls, only the phone's own notifications lead elsewhere.
    const [from, to] = [await controls.idOf('kenji.mori'), await controls.idOf('mira')]
    await see(page, 'hidden')
    await controls.ask('POST', 'messages', { from, to, text: 'Are you there?' })
    await expect.poll(shade.notes).toHaveLength(1)
    await shade.tap('Kenji Mori')
    await see(page, 'visible')
    await expect(page.getByRole('textbox', { name: 'Message…' })).toBeSeen()
    await tile(page, 'Tom Hale').getByRole('button', { name: 'Turn off the mic' }).tap()
    await button(page, 'Expand').tap()
    await expect(button(page, 'Mic')).toHaveAttribute('aria-pressed', 'false')
    await expect(tile(page, 'Tom Hale')).toBeHidden()
    await button(page, 'End').tap()
    await expect.poll(openDevices).toBe(0)
  })

  test('an update says that it ends the call, which goes on until then', async ({ page, toms, controls }) => {
    const next = nextBuild()
    await signIn(page, controls)
    await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
    await page.goto('/chats')
    await page.getByRole('button', { name: 'Tom Hale' }).tap()
    await button(page, 'Voice call').tap()
    await button(toms, 'Accept').tap()
    await expect(page.getByText(/^0:\d\d$/)).toBeVisible()
    await button(page, 'Minimize').tap()
    await controls.ask('POST', 'releases', next)
    for (const each of ['Back', 'Back', 'Profile', 'Menu', 'Settings']) await button(page, each).tap()
    await page.getByRole('button', { name: /^Updates/ }).tap()
    // Said on the page, and often in a message, too.
    await page.getByText(`Version ${next.versionName} is out`).first().waitFor({ state: 'attached' })
    for (const each of ['Back', 'Home', 'Update']) await button(page, each).tap()
    const question = page.getByRole('alertdialog', { name: `Version ${next.versionName} is out` })
    await expect(question).toContainText('A call or a stream will end')
    await question.getByRole('button', { name: 'Later' }).tap()
    await button(page, 'Expand').tap()
    await expect(page.getByText(/^0:\d\d$/)).toBeVisible()
  })
})
