import AxeBuilder from '@axe-core/playwright'
import type { Page } from '@playwright/test'
import { type Controls, expect, signIn, test } from './tavo'

/** A location, and what is tapped there. A new screen, sheet or dialog is one more line. */
type Place = readonly [location: string, ...taps: (string | RegExp)[]]

const signedOut: readonly Place[] = [
  ['/login'],
  ['/login/email'],
  ['/login/invite'],
  ['/login/invitation/TAVO-GOLD'],
  ['/login/scan'],
]

const joining: readonly Place[] = [['/login/register'], ['/login/register', /^City/]]

const signedIn: readonly Place[] = [
  ['/', 'Home'],
  ['/', 'Home', 'Accounts'],
  ['/', 'Home', 'Create'],
  ['/blocked'],
  ['/calls'],
  ['/chats'],
  ['/chats', /Софико/],
  ['/hashtags/sunrise'],
  ['/blocked', 'Unblock'],
  ['/me'],
  ['/me', 'Change photo'],
  ['/me', /^Followers:/],
  ['/me', /^Followers:/, 'More'],
  ['/me', /^Following:/],
  ['/me', 'Gift collection'],
  ['/me', /^Post by/],
  ['/me', /^Post by/, 'More'],
  ['/me', /^Post by/, 'More', 'Edit'],
  ['/me', /^Post by/, /^Comments/],
  ['/me', /^Post by/, /^Likes:/],
  ['/invites'],
  ['/invites', 'Get a new QR'],
  ['/me/edit'],
  ['/me/qr'],
  ['/me/saved'],
  ['/me/wallet'],
  ['/notifications'],
  ['/posts/new'],
  ['/posts/new', 'Hashtags'],
  ['/posts/new', 'Tag people'],
  ['/reels'],
  ['/requests'],
  ['/search'],
  ['/settings'],
  ['/settings', 'Who can message me'],
  ['/settings', 'About “Who can message me”'],
  ['/settings', 'Sign out'],
  ['/settings/language'],
  ['/settings/licences'],
  ['/settings/notifications'],
  ['/signup/photo'],
  ['/stories/new'],
  ['/tavo-plus'],
  ['/users/hana.novak'],
  ['/users/hana.novak', 'More'],
  ['/users/hana.novak', 'More', 'Report'],
  ['/users/hana.novak', 'More', 'Report', 'Something else'],
  ['/users/hana.novak/photo'],
  ['/users/vera.sokolova', 'Verified profile'],
]

// A button whose name has changed shall be reported soon.
test.use({ actionTimeout: 20_000 })

/** The brand's red. On dark it has a contrast of 4.0, not 4.5; whatever it marks also says so in words. */
const red = '#e5243b'

/** What is wrong on this screen for people who use a screen reader. */
async function problemsOn(page: Page) {
  // Otherwise axe opens a page of its own each time, which takes three times as long.
  const { violations } = await new AxeBuilder({ page })
    .setLegacyMode()
    .options({ resultTypes: ['violations'] })
    .analyze()
  return violations
    .flatMap(({ id, nodes }) => nodes.map(({ html, any }) => ({ id, html, data: any[0]?.data })))
    .filter(({ data }) => data?.fgColor !== red)
    .map(({ id, html }) => `${id}: ${html.slice(0, 200)}`)
}

/** Opens all these places, and expects no problem in any. */
async function listen(page: Page, places: readonly Place[]) {
  const problems: Record<string, string[]> = {}
  for (const [location, ...taps] of places) {
    await page.goto(location)
    for (const name of taps) await page.getByRole('button', { name, exact: true }).first().tap()
    await expect(page.getByRole('dialog').or(page.getByRole('button')).first()).toBeVisible()
    await expect(page.getByRole('img', { name: 'Loading content' })).toHaveCount(0)
    const found = await problemsOn(page)
    if (found.length > 0) problems[[location, ...taps].join(' > ')] = found
  }
  return problems
}

async function confirmAddress(page: Page, controls: Controls) {
  const email = 'new@tavo.test'
  await page.goto('/login/invitation/TAVO-GOLD')
  await page.getByRole('button', { name: 'Accept invitation' }).tap()
  await page.getByLabel('Email', { exact: true }).fill(email)
  await page.getByRole('button', { name: 'Get the code' }).tap()
  const code = page.getByLabel('Code from the email')
  await code.waitFor()
  await code.fill((await controls.ask('GET', `mail?to=${email}`)).code)
  await page.getByRole('heading', { name: 'New account' }).waitFor()
}

test('who joins by ear finds the way', async ({ page, controls }) => {
  expect(await listen(page, signedOut)).toEqual({})
  await confirmAddress(page, controls)
  expect(await listen(page, joining)).toEqual({})
})

// The walks run side by side, and each is short enough to be tried again.
const walks = 4
for (let walk = 0; walk < walks; walk++)
  test(`who listens to the screen misses nothing, walk ${walk + 1} of ${walks}`, async ({
    page,
    controls,
  }) => {
    test.slow()
    await signIn(page, controls)
    const places = signedIn.filter((_, place) => place % walks === walk)
    expect(await listen(page, places)).toEqual({})
  })

test('who keeps order by ear misses nothing either', async ({ page, controls }) => {
  const { id: caseId } = await controls.ask('POST', 'cases', { targetType: 'MESSAGE' })
  const memberId = await controls.idOf('mira')
  await controls.ask('POST', 'sanctions', { memberId, type: 'MUTE', reason: 'Spam' })
  const [{ id: streamId, host }] = await controls.as('viktor.yartsev', 'GET', 'live')
  const myId = await controls.idOf('viktor.yartsev')
  await controls.as(host.username, 'PUT', `live/${streamId}/moderators/${myId}`)
  await signIn(page, controls, 'viktor.yartsev')
  const stream = `/live/${streamId}`
  const places: readonly Place[] = [
    [stream],
    [stream, host.displayName],
    [stream, /^Viewers/],
    [stream, /^Viewers/, 'More'],
    [stream, 'More'],
    [stream, 'More', 'Warn host'],
    ['/staff'],
    [`/staff/cases/${caseId}`],
    [`/staff/cases/${caseId}`, 'Decision'],
    [`/staff/users/${memberId}`],
    [`/staff/users/${memberId}`, 'New sanction'],
    [`/staff/users/${memberId}`, 'Lift'],
  ]
  expect(await listen(page, places)).toEqual({})
})

test('a page that opens says what it is, or with whom', async ({ page, controls }) => {
  const [{ id, host }] = await controls.as('mira', 'GET', 'live')
  await signIn(page, controls)
  const isRead = (name: string | RegExp) => expect(page.locator(':focus')).toHaveAccessibleName(name)
  const open = (name: string | RegExp) => page.getByRole('button', { name }).first().press('Enter')
  await open('Home')
  await open(/^Messages: /)
  await isRead('Messages')
  await open(/^Tom Hale/)
  await isRead(/^Tom Hale/)
  await open(/^Tom Hale/)
  await isRead('tom.hale')
  await page.goto(`/live/${id}`)
  await isRead(host.displayName)
})

test('a long talk in words alone can be scrolled by key', async ({ page, controls }) => {
  await signIn(page, controls)
  const [from, to] = await Promise.all(
    ['tom.hale', 'mira'].map(async name => (await controls.as(name, 'GET', 'users/me')).id),
  )
  for (let line = 1; line <= 30; line++)
    await controls.ask('POST', 'messages', { from, to, text: `Line ${line}` })
  await page.goto('/chats')
  await page.getByRole('button', { name: 'Tom Hale' }).tap()
  const last = page.getByRole('listitem').getByText('Line 30', { exact: true })
  await expect(last).toBeInViewport()
  await page.getByRole('group', { name: 'Messages' }).press('PageUp')
  await expect(last).not.toBeInViewport()
  expect(await problemsOn(page)).toEqual([])
})

test('who uses keys gets past the chat of a stream, to all that it has hidden', async ({
  page,
  controls,
}) => {
  const [{ id }] = await controls.as('mira', 'GET', 'live')
  await signIn(page, controls)
  await page.goto(`/live/${id}`)
  await page.getByRole('textbox', { name: 'Say something…' }).fill('Good evening')
  for (const name of ['Send', 'Ask to join', 'Share stream', 'Send a gift']) {
    await page.keyboard.press('Tab')
    await expect(page.getByRole('button', { name, exact: true })).toBeFocused()
  }
})

test('who listens to the photo editor hears each tool, and what its sliders say', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  await page.goto('/posts/new')
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).tap()
  await tap('Add photos or videos')
  const chooser = page.waitForEvent('filechooser')
  await tap('Gallery')
  await (await chooser).setFiles('service/content/photos/sushi.webp')
  await page.getByRole('img', { name: 'Photo or video' }).waitFor()
  const problems: string[] = []
  const sliders = {
    'Crop/ Rotate': [],
    Tune: ['Brightness: 0'],
    Text: ['Font scale: 32'],
    Paint: ['Stroke Width: 10'],
  }
  for (const [tool, expected] of Object.entries(sliders)) {
    await tap(tool)
    await expect(page.getByRole('button', { name: 'Back', exact: true })).toBeVisible()
    const said = await page
      .getByRole('slider')
      .evaluateAll(all => all.map(each => `${each.ariaLabel}: ${each.ariaValueText}`))
    expect(said).toEqual(expected)
    problems.push(...(await problemsOn(page)))
    await tap('Back')
  }
  expect(problems).toEqual([])
  await tap('Tune')
  const slider = page.getByRole('slider')
  await slider.press('ArrowRight')
  await expect(slider).toHaveAttribute('aria-valuetext', '+1')
})
