// Picks photos and videos and prepares photos, without the app around it.
import { mediaCompressorProvider } from '@/features/media/data/media_compressor'
import { pickMedia } from '@/features/media/data/media_picker'
import { createScope } from '@/platform/container/container'

const compressor = createScope().read(mediaCompressorProvider)

const media = {
  prepare: (photo: Blob) => compressor.preparePhoto(photo),
  /** Opens the picker with the next tap on the button, since browsers want a touch for that. */
  pick: (allowed: number) =>
    new Promise<string[]>(resolve => {
      document.querySelector('button')!.onclick = async () => {
        const picked = await pickMedia(allowed)
        resolve(picked.map(({ file, isVideo }) => `${isVideo ? 'video' : 'photo'} ${file.name}`))
      }
    }),
}

declare global {
  interface Window {
    media: typeof media
  }
}

window.media = media
