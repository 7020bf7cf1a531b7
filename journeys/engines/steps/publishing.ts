import { pickPhoto } from '../pick_photo'
import type { Visit } from '../visit'

/** A photo with a few words is the first post of the feed. */
export async function publishPhoto(visit: Visit) {
  const { hand } = visit
  await hand.tap('Home', { kind: 'nav button' })
  await hand.tap('Create', { exact: true })
  await hand.tap('Post', { exact: true })
  await pickPhoto(visit, async () => {
    await hand.tap('Add photos or videos')
    await hand.tap('Gallery', { exact: true })
  })
  await hand.tap('Done', { exact: true })
  await hand.type('Write a caption…', 'From this phone, too')
  await hand.until(() => document.querySelector('[aria-label=Share]:enabled'))
  await hand.tap('Share', { exact: true })
  await hand.find('From this phone, too', { kind: 'article p' })
}
