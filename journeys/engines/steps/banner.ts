import { holdBanners } from '../../held_banners'
import type { Visit } from '../visit'

/** News lie over whatever is open, and leave by themselves. */
export async function hearOfMessage({ hand, page, controls }: Visit) {
  const [{ userId: from }, { userId: to }] = await Promise.all(
    ['nino', 'mira'].map(username => controls.ask('POST', 'logins', { username })),
  )
  const isThere = (isWanted: boolean) =>
    [...document.querySelectorAll('[role=status] button')].some(each =>
      each.textContent.includes('Look outside!'),
    ) === isWanted
  await page.run(holdBanners)
  await controls.ask('POST', 'messages', { from, to, text: 'Look outside!' })
  await hand.until(isThere, true)
  await page.run(() => window.letBannersGo())
  await hand.until(isThere, false)
}
