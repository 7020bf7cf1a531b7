import { pickPhoto } from '../pick_photo'
import type { Visit } from '../visit'

/** A photo arrives in a conversation, and opens on a page of its own. */
export async function sendPhotoToFriend(visit: Visit) {
  const { hand, page } = visit
  await hand.tap('Messages')
  await hand.title('Messages')
  await hand.tap('Sofia Marques')
  await pickPhoto(visit, () => hand.tap('Send a photo from gallery'))
  await hand.tap('Open photo')
  await hand.until(
    () => document.querySelector<HTMLImageElement>('[role=img][aria-label=Photo] img')?.naturalWidth,
  )
  await page.back()
  await hand.find('Message…', { kind: 'textarea' })
  await page.back()
  await hand.title('Messages')
  await page.back()
  await hand.find('Home', { kind: 'nav button' })
}
