/** In frames of the screen. */
const patience = 200

/** Pictures of a film at these times, in microseconds, each as soon as it is there. For phones without codecs. */
export async function* stillsOf(film: Blob, times: readonly number[], signal: AbortSignal) {
  const video = document.createElement('video')
  const url = URL.createObjectURL(film)
  try {
    video.muted = true
    video.playsInline = true
    video.preload = 'auto'
    await come(video, 'loadeddata', () => {
      video.src = url
    })
    const { videoWidth: width, videoHeight: height } = video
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
    video.addEventListener(event, () => resolve(), { once: true })
    video.addEventListener('error', () => reject(video.error), { once: true })
    begin()
  })
