import type { Visit } from '../visit'

/** Where every member lands: the next reel takes the place of the first, and its player. */
export async function swipeReels({ hand }: Visit) {
  await hand.find('', { kind: 'article' })
  await hand.until(() => {
    const list = document.querySelector('[data-snaps]')!
    // Again, if the next one was not there yet.
    if (list.scrollTop === 0) list.scrollTo({ top: list.clientHeight, behavior: 'smooth' })
    const current = list.querySelector<HTMLElement>(':scope > div > :not([inert])')
    return current?.offsetTop === list.clientHeight && current.querySelector('video')
  })
}
