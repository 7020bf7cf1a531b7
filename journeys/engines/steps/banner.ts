import { holdBanners } from '../../held_banners'
import type { Visit } from '../visit'

/** News lie over whatever is open, and leave by themselves. */
export async function hearOfMessage({ hand, page, controls }: Visit) {
  const [from, to] = [await controls.idOf('nino'), await controls.idOf('mira')]
  const isThere = (isWanted: boolean) =>
    [...document.querySelectorAll('[role=status] button')].some(each =>
      each.textContent.includes('Look outside!'),
    ) === isWanted
  await page.run(holdBanners, 4_000)
  await controls.ask('POST', 'messages', { from, to, text: 'Look outside!' })
  await hand.until(isThere, true)
  await page.run(() => window.letBannersGo())
  await hand.until(isThere, false)
}
