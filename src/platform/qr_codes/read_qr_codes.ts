import { wait } from '../time/timers'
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
      const picture = await pictureOf(video)
      const texts = picture ? await reader.read(picture) : []
      if (texts.length > 0 && !signal.aborted) found(texts)
      await wait(pause)
    }
  } finally {
    reader.close()
  }
}

/** Undefined while the video has no picture to take. A busy phone may say so only when asked for one. */
async function pictureOf(video: HTMLVideoElement): Promise<ImageBitmap | undefined> {
  if (video.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) return undefined
  try {
    return await createImageBitmap(video)
  } catch (error) {
    if (error instanceof DOMException && error.name === 'InvalidStateError') return undefined
    throw error
  }
}
