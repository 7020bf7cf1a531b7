import type { Size } from '../photos/photo_edit'
import { after } from '../time/timers'
import { FilmProblem } from './film_problem'

/** In frames of the screen. */
const patience = 200
/** In milliseconds: after this, a player has lost its way for good. */
const longestWait = 30_000

interface StillOptions {
  readonly signal: AbortSignal
  /** Without it, the pictures are as large as the film. */
  readonly sizeOf?: (film: Size) => Size
}

/** Pictures of a film at these times, in microseconds, each as soon as it is there. For phones without codecs. */
export async function* stillsOf(
  film: Blob,
  times: readonly number[],
  { signal, sizeOf = film => film }: StillOptions,
) {
  const video = document.createElement('video')
  const url = URL.createObjectURL(film)
  try {
    video.muted = true
    video.playsInline = true
    video.preload = 'auto'
    await come(video, 'loadeddata', () => {
      video.src = url
    })
    const { width, height } = sizeOf({ width: video.videoWidth, height: video.videoHeight })
    const canvas = new OffscreenCanvas(width, height)
    const context = canvas.getContext('2d', { willReadFrequently: true })!
    const draw = () => {
      context.clearRect(0, 0, width, height)
      context.drawImage(video, 0, 0, width, height)
      return context.getImageData(0, 0, 1, 1).data[3] !== 0
    }
    for (const time of times) {
      signal.throwIfAborted()
      await come(video, 'seeked', () => {
        video.currentTime = time / 1e6
      })
      // A busy phone says that it has reached the place a moment before the picture can be drawn.
      for (let frame = 0; !draw() && frame < patience; frame++) await new Promise(requestAnimationFrame)
      yield await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 })
    }
  } finally {
    video.removeAttribute('src')
    video.load()
    URL.revokeObjectURL(url)
  }
}

const come = (video: HTMLVideoElement, event: string, begin: () => void) =>
  new Promise<void>((resolve, reject) => {
    const fail = () => reject(new FilmProblem('unreadable', 'NOT_SHOWN'))
    const stopWaiting = after(longestWait, fail)
    const arrive = () => {
      stopWaiting()
      resolve()
    }
    video.addEventListener(event, arrive, { once: true })
    video.addEventListener('error', fail, { once: true })
    begin()
  })
