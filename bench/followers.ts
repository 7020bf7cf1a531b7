// The list of 10,000 followers beside one of 20, opened in turn with the processor slowed four times; then a long way
// down, and a press on one of its buttons.
import { type Browser, chromium, type Page } from '@playwright/test'
import { Controls, signIn } from '../journeys/tavo'
import { startService } from '../service/service'
import { atMost } from './kit/budget'
import { expecting } from './kit/expecting'

const turns = 25
const slowness = 4
const screensDown = 60
/**
 * `longer` is the ratio of the long list's median to the short one's, `rows` a plain count. With
 * the tolerance, 1.32 and 66 still pass.
 */
const budgets = { longer: 1.2, rows: 60 }

const service = await startService()
const controls = new Controls(service.address)
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' })

/**
 * This member and the 20 followers have to exist before `openProfile` looks for the profile.
 */
const { id } = await controls.ask('POST', 'members', { username: 'few_followers' })
await controls.ask('POST', 'relations', { memberId: id, followers: 20 })

async function openProfile(browser: Browser, username: string) {
  const context = await browser.newContext({
    baseURL: service.address,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  })
  const page = await context.newPage()
  await signIn(page, controls)
  await page.goto(`/users/${username}`)
  await page.getByRole('button', { name: /^Followers:/ }).waitFor()
  const devtools = await context.newCDPSession(page)
  // Slowed only now, so that signing in and loading the profile go at full speed. The session
  // stays open, and so everything measured on this page later is slowed.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness })
  return page
}

/** From the press until the first row is on the screen, in milliseconds. */
const openList = (page: Page) =>
  expecting('the first follower', page).evaluate(async () => {
    // The clock and the click are both within the page, so the way between the test and the
    // browser isn't counted. The loop looks once a frame, which makes the figure a matter of whole
    // frames. A list still there from the turn before would end it at once, hence `closeList`
    // after each turn.
    const start = performance.now()
    document.querySelector<HTMLElement>('button[aria-label^="Followers:"]')!.click()
    do await new Promise(requestAnimationFrame)
    while (!document.querySelector('[role=tabpanel] li[aria-posinset]'))
    return performance.now() - start
  })

async function closeList(page: Page) {
  const tab = page.getByRole('tab', { name: /^Followers/ })
  await tab.waitFor()
  // The last one in the document is taken, in case the page beneath has a button of the same name.
  await page.getByRole('button', { name: 'Back' }).last().tap()
  // Waits until the tab has left the document, not merely the view, because `openList` searches
  // the document for rows.
  await tab.waitFor({ state: 'detached' })
}

/**
 * The order matters: `few` and `many` are taken from here by position, and the second page is used
 * for the way down.
 */
const lists = [
  { name: '20 followers', page: await openProfile(browser, 'few_followers'), times: [] as number[] },
  { name: '10,000 followers', page: await openProfile(browser, 'eva.chernova'), times: [] as number[] },
]
for (let turn = 0; turn < turns; turn++)
  for (const { page, times } of lists) {
    // `requestAnimationFrame` rests in a hidden page, and `openList` would wait in vain.
    await page.bringToFront()
    times.push(await openList(page))
    await closeList(page)
  }

/**
 * With 25 turns this is index 12, the thirteenth of the sorted times. `toSorted` leaves the list
 * itself as it was.
 */
const median = (times: number[]) => times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)]!
const [few, many] = lists.map(({ times }) => median(times)) as [number, number]
for (const { name, times } of lists) console.log(`${name.padEnd(20)}${median(times).toFixed(0)} ms`)
console.log(
  `${'times as long'.padEnd(20)}${(many / few).toFixed(2)}   budget ${atMost(budgets.longer, many / few)}`,
)

const { page } = lists[1]!
// The last turn closed the list, so it is opened once more. It then stays open for the press, too.
await openList(page)
const mostRows = await expecting(`${screensDown} screens of followers`, page).evaluate(async screens => {
  let most = 0
  for (let screen = 0; screen < screens; ) {
    const list = document.querySelector('[role=tabpanel] ul')!
    const scroller = list.parentElement!
    const before = scroller.scrollTop
    scroller.scrollTop += scroller.clientHeight
    await new Promise(requestAnimationFrame)
    // Only a step that got further counts. Where the list ends for the moment, the loop tries
    // again in each frame until there are more rows; if none come, `expecting` ends the wait.
    if (scroller.scrollTop > before) screen++
    // The peak over the whole way, since rows may be taken out again before the end.
    most = Math.max(most, list.childElementCount)
  }
  return most
}, screensDown)
console.log(
  `${'rows in the page'.padEnd(20)}${mostRows}   budget ${atMost(budgets.rows, mostRows)}, ${screensDown} screens down`,
)

const press = await expecting('an answer to the press', page).evaluate(async () => {
  const scroller = document.querySelector('[role=tabpanel] ul')!.parentElement!
  const { top, bottom } = scroller.getBoundingClientRect()
  // Looks for a button that is wholly within the visible part and belongs to somebody not followed
  // yet. The list rests where the 60 screens ended; at least one such row has to be in view there.
  const button = [...scroller.querySelectorAll<HTMLElement>('li button')].find(each => {
    const box = each.getBoundingClientRect()
    return each.textContent === 'Follow' && box.top > top && box.bottom < bottom
  })!
  const row = button.closest('li')!
  const place = row.getBoundingClientRect().top
  const start = performance.now()
  button.click()
  await new Promise(requestAnimationFrame)
  // Read after a single frame, before any waiting for the answer: this is about the page's own
  // sign that it has noticed the press.
  const isShown = button.ariaBusy === 'true'
  const time = performance.now() - start
  // The label changes once the press has taken effect. The row's place is compared only then, so
  // the shift includes whatever the change moved; 0 means that the row stayed where it was.
  while (button.textContent === 'Follow') await new Promise(requestAnimationFrame)
  return { isShown, time, shift: row.getBoundingClientRect().top - place }
})
console.log(
  `${'a press shows'.padEnd(20)}${press.isShown ? 'in the next frame' : 'late'}, ${press.time.toFixed(0)} ms; the list moved by ${press.shift} px`,
)
await browser.close()
await service.close()
