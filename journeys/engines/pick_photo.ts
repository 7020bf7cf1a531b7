import { takeSidewaysPhoto } from '../sideways_photo'
import type { Visit } from './visit'

type Picker = Pick<Visit, 'hand' | 'page'>

/** Hands the app a file as the phone's own picker would, which nobody can answer. `open`: taps what opens that. */
export async function pickFile(
  { hand, page }: Picker,
  file: { name: string; type: string; bytes: readonly number[] },
  open: () => Promise<void>,
) {
  await page.run(() => {
    HTMLInputElement.prototype.click = () => {}
  })
  await open()
  await hand.until(() => document.querySelector('input[type=file]'))
  await page.run(({ name, type, bytes }) => {
    const picked = new DataTransfer()
    picked.items.add(new File([new Uint8Array(bytes)], name, { type }))
    const input = document.querySelector<HTMLInputElement>('input[type=file]')!
    input.files = picked.files
    input.dispatchEvent(new Event('change'))
  }, file)
}

export const pickPhoto = async (visit: Picker, open: () => Promise<void>) =>
  pickFile(
    visit,
    { name: 'IMG_0001.jpg', type: 'image/jpeg', bytes: await visit.page.run(takeSidewaysPhoto) },
    open,
  )
