import { chromium } from '@playwright/test'
import { filmingDevices } from '../../journeys/fake_camera'
import { expectPicture, goLive } from '../../journeys/streams'
import { Controls, hearsNews, signIn } from '../../journeys/tavo'
import { startService } from '../../service/service'
import { within } from './expecting'
import { watchFrames } from './frames'

const slowness = 4
const seconds = 10

/** Mira watches a stream of Tom's. Nobody else is there to disturb a figure. */
export async function openStream() {
  const service = await startService()
  const controls = new Controls(service.address)
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? 'chromium',
    args: filmingDevices(30),
  })
  const phone = {
    baseURL: service.address,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  }
  const toms = await browser.newPage({ ...phone, permissions: ['camera', 'microphone'] })
  await signIn(toms, controls, 'tom.hale')
  await goLive(toms)
  const page = await browser.newPage(phone)
  await signIn(page, controls)
  const { userId: memberId } = await controls.ask('POST', 'logins', { username: 'mira' })
  await hearsNews(controls, memberId)
  const [stream] = await controls.as('mira', 'GET', 'live')
  await page.goto(`/live/${stream.id}`)
  await within('the picture', expectPicture(page))

  const tell = (name: string, payload: object) => controls.ask('POST', 'events', { memberId, name, payload })

  /** A video of 30 frames a second would hold the whole page to that rate. So a dot moves in its place. */
  const moveDot = async () => {
    await page.addStyleTag({ content: 'video { display: none }' })
    await page.evaluate(() => {
      const dot = document.body.appendChild(document.createElement('p'))
      dot.textContent = '.'
      dot.style.cssText = 'position: fixed; top: 0'
      dot.animate([{ left: 0 }, { left: '300px' }], { duration: 2000, iterations: Number.POSITIVE_INFINITY })
    })
  }

  /** Frames a second, with the processor slowed four times, while something happens twice a second. */
  async function framesWhile(act: () => Promise<unknown>) {
    const wait = () => new Promise(resolve => setTimeout(resolve, 500))
    const { frames, seconds: length } = await watchFrames(browser, page, slowness, async () => {
      for (let i = 0; i < seconds * 2; i++) await Promise.all([act(), wait()])
    })
    return frames / length
  }

  async function close() {
    await browser.close()
    await service.close()
    process.exit()
  }
  return { page, stream, tell, moveDot, framesWhile, close }
}

export const row = (...cells: string[]) => console.log(cells.map(cell => cell.padEnd(32)).join(''))
