import { takeSidewaysPhoto } from '../sideways_photo'
import type { Visit } from './visit'

/** Hands the app a photo as the phone's own picker would, which nobody can answer. `open`: taps what opens that. */
export async function pickPhoto({ hand, page }: Pick<Visit, 'hand' | 'page'>, open: () => Promise<void>) {
  await page.run(() => {
    HTMLInputElement.prototype.click = () => {}
  })
  await open()
  await hand.until(() => document.querySelector('input[type=file]'))
  await page.run(
    bytes => {
      const picked = new DataTransfer()
      picked.items.add(new File([new Uint8Array(bytes)], 'IMG_0001.jpg', { type: 'image/jpeg' }))
      const input = document.querySelector<HTMLInputElement>('input[type=file]')!
      input.files = picked.files
      input.dispatchEvent(new Event('change'))
    },
    await page.run(takeSidewaysPhoto),
  )
}
