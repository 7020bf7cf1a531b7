// Reels on a line like 4G: how soon the next one moves, beside a bare player whose film nobody has prepared, and what a
// reel that only waits has loaded of itself. And what 200 of them leave in the page.
import { type Browser, chromium, type Page } from '@playwright/test'
import { Controls, signIn } from '../journeys/tavo'
import { startService } from '../service/service'
import { atMost } from './kit/budget'
import { expecting } from './kit/expecting'

const rounds = 5
const viewport = { width: 390, height: 844 }
/**
 * The latency is in milliseconds and the throughputs are in bytes a second: 8 Mbit/s down and 1.5
 * Mbit/s up.
 */
const line = { offline: false, latency: 70, downloadThroughput: 1_000_000, uploadThroughput: 187_500 }

const service = await startService()
const controls = new Controls(service.address)
const browser = await chromium.launch({
  executablePath: process.env.CHROMIUM ?? 'chromium',
})
/**
 * Sorts a copy and takes the middle, index 2 of 5. With an even count it would be the upper of the
 * two in the middle.
 */
const median = (list: number[]) => list.toSorted((a, b) => a - b)[list.length >> 1]!
const wait = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))

const author = await controls.ask('POST', 'members', {})

/**
 * Publishes one film and reads the post back as its author, since the first answer holds only the
 * id. If the film is shorter than asked, it publishes another and tries again, without a limit.
 * The short ones stay published. With the default of 0 the first film will do.
 */
async function publishFilm(leastMs = 0): Promise<{ id: string; media: { id: string; url: string }[] }> {
  const [id] = await controls.ask('POST', 'posts', { authorId: author.id, count: 1, kind: 'video' })
  const headers = { authorization: `Bearer ${author.accessToken}` }
  const post = await (await fetch(`${service.address}/v1/posts/${id}`, { headers })).json()
  return post.media[0].durationMs < leastMs ? publishFilm(leastMs) : post
}

/** On that line from now on. */
async function slowDown(page: Page) {
  // The limits belong to this session and page. The session is returned because `measureWaiting`
  // listens to the same one for network events.
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Network.enable')
  await devtools.send('Network.emulateNetworkConditions', line)
  return devtools
}

async function openReels(browser: Browser, location = '/reels') {
  const context = await browser.newContext({
    viewport,
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
    baseURL: service.address,
  })
  // tsx keeps the names of functions by a helper that the page does not have.
  await context.addInitScript('globalThis.__name = each => each')
  const page = await context.newPage()
  await signIn(page, controls)
  await page.goto(location)
  // Polls until a film has really begun: a missing list, a missing video and a time of 0 all count
  // as not yet. The last list in the document is kept on the window, where the later measurements
  // find it. All this still happens at full speed, as the line is slowed only afterwards.
  await page.waitForFunction(() => {
    window.scroller = [...document.querySelectorAll('[data-snaps]')].at(-1)!
    return window.scroller?.querySelector('video')?.currentTime
  })
  return page
}

/** From when the scrolling rests until the next reel moves, in milliseconds. */
const timeToNext = (page: Page) =>
  expecting('the next reel, moving', page).evaluate(
    () =>
      new Promise<number>(moves => {
        const list = window.scroller
        // The scrolling is smooth, so its end comes later as an event, and the listener that is
        // added below is still in time for it.
        list.scrollBy({ top: list.clientHeight, behavior: 'smooth' })
        const rested = () => {
          // The clock starts only when the list rests, so the length of the scrolling isn't
          // counted. If the film already plays by then, the result is close to 0.
          const start = performance.now()
          const look = () => {
            const current = list.querySelector<HTMLElement>(':scope > div > :not([inert])')
            // The reel that isn't inert must also lie exactly at the scroll position. Otherwise
            // the previous reel, still playing, could be taken for the next one.
            const video = current?.offsetTop === list.scrollTop && current.querySelector('video')
            // A `readyState` above 2 means that there is data beyond the current picture, so a
            // film that has stalled on its first picture doesn't count.
            if (video && !video.paused && video.readyState > 2 && video.currentTime > 0)
              moves(performance.now() - start)
            else requestAnimationFrame(look)
          }
          look()
        }
        list.addEventListener('scrollend', rested, { once: true })
      }),
  )

/** From the address until the picture moves, in milliseconds. */
const timeOfBarePlayer = (page: Page, url: string) =>
  expecting('a bare player, moving', page).evaluate(
    url =>
      new Promise<number>(moves => {
        const start = performance.now()
        const video = document.createElement('video')
        // Browsers let a muted video play without a gesture, and no one taps here.
        video.muted = true
        video.src = url
        const look = () => {
          if (video.currentTime > 0) {
            moves(performance.now() - start)
            // Taking the address away and loading again ends the download, which would otherwise
            // share the slow line with the next round.
            video.removeAttribute('src')
            video.load()
          } else requestAnimationFrame(look)
        }
        void video.play()
        look()
      }),
    url,
  )

async function measureStarts() {
  const page = await openReels(browser)
  await slowDown(page)
  const prepared: number[] = []
  const bare: number[] = []
  for (let round = 0; round < rounds; round++) {
    const film = await publishFilm()
    // Gives the page four seconds on the slow line to get the next reel ready before the swipe.
    // The same pause after the swipe keeps its loading from weighing on the bare player.
    await wait(4000)
    prepared.push(await timeToNext(page))
    await wait(4000)
    // The player runs in the same page, and so on the same slowed line, with the film published in
    // this round.
    bare.push(await timeOfBarePlayer(page, film.media[0]!.url))
  }
  await page.context().close()
  return { prepared: median(prepared), bare: median(bare) }
}

async function measureMany() {
  const page = await openReels(browser)
  const count = () =>
    // In the head, the files of screens are still being copied ahead, each once.
    page.evaluate(() => [
      document.body.querySelectorAll('*').length,
      document.querySelectorAll('video').length,
    ])
  const swipe = async (times: number) => {
    for (let i = 0; i < times; i++) {
      // Goes on only when at least half a screen lies beyond the next one. With a height of 844
      // and a position of 844, the list has to be taller than 2110: two reels (1688) make it wait,
      // three (2532) let it pass. So the swipes can't outrun the loading of further reels.
      await page.waitForFunction(() => {
        const { scrollTop, scrollHeight, clientHeight } = window.scroller
        return scrollHeight > scrollTop + 1.5 * clientHeight
      })
      await page.evaluate(() => {
        window.scroller.scrollTop += window.scroller.clientHeight
      })
    }
    await wait(1500)
  }
  await swipe(5)
  const few = await count()
  // Together with the first five this makes 200. The first count is taken after a few swipes, not
  // at the start, so that it already includes the neighbours a list in use keeps.
  await swipe(195)
  const many = await count()
  await page.context().close()
  return { few, many }
}

/** The share of a video that has come while another one played. */
async function measureWaiting() {
  // The film that waits lasts at least 20 seconds, so that there is enough of it left to not load.
  // The page is then opened on the other one.
  const [waiting, playing] = [await publishFilm(20_000), await publishFilm()]
  const { id, url } = waiting.media[0]!
  const size = Number((await fetch(url)).headers.get('content-length'))
  const page = await openReels(browser, `/reels/${playing.id}?userId=${author.id}`)
  const devtools = await slowDown(page)
  // The events with data carry only a request's id, not its address. So the ids are collected when
  // requests for this film start, and a film fetched in several pieces is added up in full.
  const mine = new Set<string>()
  let received = 0
  devtools.on('Network.requestWillBeSent', ({ requestId, request }) => {
    if (request.url.includes(id)) mine.add(requestId)
  })
  devtools.on('Network.dataReceived', ({ requestId, dataLength }) => {
    if (mine.has(requestId)) received += dataLength
  })
  // The first opening ran at full speed and without listeners. Loading again puts the whole start
  // on the slow line and into the count.
  await page.reload()
  await wait(8000)
  await page.context().close()
  return { received, size }
}

const row = (...cells: string[]) => console.log(cells.map(cell => cell.padEnd(36)).join(''))
row('Reels', 'measured', 'budget')

const { prepared, bare } = await measureStarts()
row(
  'moves after the swipe',
  `${prepared.toFixed(0)} ms, bare and unprepared ${bare.toFixed(0)} ms`,
  `${atMost(0.33, prepared / bare)} of that`,
)

const { received, size } = await measureWaiting()
row(
  'loaded while it waits',
  `${((received / size) * 100).toFixed(0)}% of ${(size / 1024).toFixed(0)} KiB`,
  atMost(25, (received / size) * 100, '%'),
)

const { few, many } = await measureMany()
// The worse of the two ratios counts. From 400 elements and 3 players to 400 and 6, the result is
// 2, though the elements didn't grow.
row(
  'elements, players after 5 and 200',
  `${few.join(', ')} and ${many.join(', ')}`,
  `${atMost(1, Math.max(...many.map((each, i) => each / few[i]!)))} times as many`,
)
await browser.close()
await service.close()

declare global {
  interface Window {
    scroller: Element
  }
}
