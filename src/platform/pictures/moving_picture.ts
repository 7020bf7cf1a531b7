/** One frame after the other. Whoever opens one closes it, and each frame. */
export interface MovingPicture {
  readonly frameCount: number
  frame(index: number): Promise<PictureFrame>
  close(): void
}

export interface PictureFrame {
  readonly image: CanvasImageSource
  /** In milliseconds since the first one. */
  readonly start: number
  readonly duration: number
  close(): void
}

const marks = { 'image/webp': 'WEBP', 'image/gif': 'GIF8', 'image/png': 'PNG', 'image/avif': 'ftypavi' }

/** Undefined in browsers that take no picture apart: there, only an `<img>` plays it. */
export async function openMovingPicture(file: Blob): Promise<MovingPicture | undefined> {
  if (!globalThis.ImageDecoder) return undefined
  const data = await file.arrayBuffer()
  const start = String.fromCharCode(...new Uint8Array(data.slice(0, 16)))
  const type = Object.entries(marks).find(([, mark]) => start.includes(mark))?.[0] ?? file.type
  const decoder = new ImageDecoder({ type, data })
  try {
    await decoder.tracks.ready
    // Only then does the decoder know how many frames there are.
    await decoder.completed
  } catch (error) {
    decoder.close()
    throw error
  }
  return {
    frameCount: decoder.tracks.selectedTrack?.frameCount ?? 0,
    async frame(frameIndex) {
      const { image } = await decoder.decode({ frameIndex })
      const [start, duration] = [image.timestamp, image.duration ?? 0].map(each => each / 1000)
      return { image, start: start!, duration: duration!, close: () => image.close() }
    },
    close: () => decoder.close(),
  }
}
