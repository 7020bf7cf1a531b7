import { wait } from '../timers'
import { openQrReader } from './qr_reader'

const pause = 300

/** Looks for codes in what a video shows, until told to stop. */
export async function readQrCodes(
  video: HTMLVideoElement,
  found: (texts: string[]) => void,
  signal: AbortSignal,
) {
  const reader = await openQrReader()
  try {
    while (!signal.aborted) {
      if (video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) {
        const texts = await reader.read(await createImageBitmap(video))
        if (texts.length > 0 && !signal.aborted) found(texts)
      }
      await wait(pause)
    }
  } finally {
    reader.close()
  }
}
