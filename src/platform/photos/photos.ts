import { provider } from '../container/container'

/** A piece of a photo, in fractions of its width and height. */
export interface PhotoCrop {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly height: number
}

interface PrintSize {
  /** In pixels, of the shorter side. What is smaller stays as it is. */
  readonly shortSide: number
  /** From 0 to 1. */
  readonly quality: number
}

interface Print {
  readonly content: Blob
  readonly width: number
  readonly height: number
}

/** Upright, in a size that any phone can hold. Whoever opened it closes both. */
export interface OpenedPhoto {
  readonly whole: ImageBitmap
  /** For the screen, where the whole one would move slowly. */
  readonly preview: ImageBitmap
}

export interface PhotoOrder {
  /** A file of the phone, or an opened photo, which is used up. */
  readonly photo: Blob | ImageBitmap
  /** The whole photo when absent. */
  readonly region?: PhotoCrop
  readonly size: PrintSize
  readonly thumbnail?: PrintSize
}

/** WebP files, upright, and without what the camera noted down about the place and the phone. */
export interface DevelopedPhoto {
  readonly file: Print
  /** Of the file's content, in 64 lower-case hexadecimal digits. */
  readonly sha256: string
  readonly thumbnail?: Print
  /** Goes with the thumbnail. */
  readonly blurhash?: string
}

/** Turns photos as phones take them into small ones. What it cannot read fails with a `PhotoUnreadable`. */
export interface Darkroom {
  open(photo: Blob): Promise<OpenedPhoto>
  develop(order: PhotoOrder): Promise<DevelopedPhoto>
}

export class PhotoUnreadable extends Error {
  override readonly name = 'PhotoUnreadable'

  /** `code`: what the browser calls the problem. */
  constructor(readonly code: string) {
    super(`The photo could not be read: ${code}`)
  }
}

export type DarkroomAnswer = { readonly done: OpenedPhoto | DevelopedPhoto } | { readonly problem: string }

/** Each job has a worker of its own: the page goes on moving, and with the worker all of its memory goes. */
function work<T extends OpenedPhoto | DevelopedPhoto>(job: Blob | PhotoOrder): Promise<T> {
  const worker = new Worker(new URL('./darkroom.ts', import.meta.url), { type: 'module' })
  return new Promise<T>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<DarkroomAnswer>) =>
      'done' in data ? resolve(data.done as T) : reject(new PhotoUnreadable(data.problem))
    worker.onerror = event => reject(new Error(`The darkroom failed: ${event.message}`))
    const isOpen = 'photo' in job && job.photo instanceof ImageBitmap
    worker.postMessage(job, isOpen ? [job.photo] : [])
  }).finally(() => worker.terminate())
}

export const darkroomProvider = provider<Darkroom>('darkroom', () => ({ open: work, develop: work }))
