import type { Visit } from '../visit'

/** Where every member lands: the next reel takes the place of the first, and its player. */
export async function swipeReels({ hand, page }: Visit) {
  await hand.find('', { kind: 'article' })
  await page.run(() => {
    const list = document.querySelector('[data-snaps]')!
    list.scrollBy({ top: list.clientHeight, behavior: 'smooth' })
  })
  await hand.until(() => {
    const list = document.querySelector('[data-snaps]')!
    const current = list.querySelector<HTMLElement>(':scope > div > :not([inert])')
    return current?.offsetTop === list.clientHeight && current.querySelector('video')
  })
}
