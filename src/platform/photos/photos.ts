import { provider } from '../container/container'
import { isVastFile } from '../pictures/vast'
import { Turns } from '../time/turns'
import { checkPhotoEdit, type PhotoEdit, type Size } from './photo_edit'
import { notLoaded, PhotoUnreadable } from './photo_problem'

interface PrintSize {
  /** In pixels, of the shorter side. What is smaller stays as it is. */
  readonly shortSide: number
  /** From 0 to 1. */
  readonly quality: number
}

export interface PhotoOrder {
  /** What to make of the photo. Absent: it stays whole, as it is. */
  readonly edit?: PhotoEdit
  /** What lies over the photo, as large as the print will be. The bitmap is used up. */
  readonly layers?: ImageBitmap | undefined
  readonly size: PrintSize
  readonly thumbnail?: PrintSize
}

interface Print extends Size {
  readonly content: Blob
}

/** WebP files, upright, and without what the camera noted down about the place and the phone. */
export interface DevelopedPhoto {
  readonly file: Print
  /** Of the file's content, in 64 lower-case hexadecimal digits. */
  readonly sha256: string
  readonly thumbnail?: Print
  /** Present when there is a thumbnail. */
  readonly blurhash?: string
}

/** A photo that was opened takes memory until it is closed. */
export interface OpenedPhoto {
  /** Upright, for the screen: a file, since phones take away what canvases show while the app is not in front. */
  readonly preview: Blob
  /** The size of what prints are made from, which is larger than the preview. */
  readonly size: Size
  /** Draws a changed photo for the screen. The preview would not do: it knows little of a small piece. */
  show(edit: PhotoEdit, shortSide?: number): Promise<Blob>
  develop(order: PhotoOrder): Promise<DevelopedPhoto>
  close(): void
}

/** Turns photos as phones take them into small ones. What it cannot read fails with a `PhotoUnreadable`. */
export interface Darkroom {
  open(photo: Blob): Promise<OpenedPhoto>
  /** A bitmap is used up. */
  develop(photo: Blob | ImageBitmap, order: PhotoOrder): Promise<DevelopedPhoto>
  /** Brings all that this phone needs for photos, so that they can be made without a network, too. */
  getReady(): Promise<unknown>
}

/** A job of the worker. The photo comes first, also alone; without an order the answer is a preview or a picture. */
export interface DarkroomJob {
  readonly photo?: Blob | ImageBitmap
  /** By what the browser says of its size: then the photo must never be opened whole. */
  readonly looksVast?: boolean
  readonly order?: PhotoOrder
  readonly shown?: { readonly edit: PhotoEdit; readonly shortSide?: number | undefined }
}

export type PhotoPreview = Pick<OpenedPhoto, 'preview' | 'size'>

export type DarkroomAnswer =
  { readonly done: PhotoPreview | Blob | DevelopedPhoto } | { readonly problem: string }

/** Each photo has a worker of its own: the page goes on moving, and with the worker all of its memory goes. */
class PhotoWorker {
  readonly #worker = new Worker(new URL('./darkroom.ts', import.meta.url), { type: 'module' })
  readonly #turns = new Turns()

  /** One job at a time. */
  do<T extends PhotoPreview | Blob | DevelopedPhoto>(job: DarkroomJob): Promise<T> {
    return this.#turns.take('job', async () => {
      const { photo, order: { edit, layers } = {} } = job
      if (edit) checkPhotoEdit(edit)
      const worker = this.#worker
      const answer = await new Promise<DarkroomAnswer>((resolve, reject) => {
        worker.onmessage = ({ data }) => resolve(data)
        // An error without a message means that the worker's file could not be loaded. It comes early, and only once.
        worker.onerror = ({ message }) =>
          reject(message ? new Error(`The darkroom failed: ${message}`) : new PhotoUnreadable(notLoaded))
        const begin = (looksVast: boolean) =>
          worker.postMessage(
            { ...job, looksVast } satisfies DarkroomJob,
            [layers, photo].filter(each => each instanceof ImageBitmap),
          )
        if (photo instanceof Blob) isVastFile(photo).then(begin).catch(reject)
        else begin(false)
      })
      if ('problem' in answer) throw new PhotoUnreadable(answer.problem)
      return answer.done as T
    })
  }

  readonly end = () => this.#worker.terminate()
}

export const darkroomProvider = provider<Darkroom>('darkroom', () => ({
  async open(photo) {
    const worker = new PhotoWorker()
    try {
      const opened = await worker.do<PhotoPreview>({ photo })
      return {
        ...opened,
        show: (edit, shortSide) => worker.do({ shown: { edit, shortSide } }),
        develop: order => worker.do({ order }),
        close: worker.end,
      }
    } catch (error) {
      worker.end()
      throw error
    }
  },
  develop(photo, order) {
    const worker = new PhotoWorker()
    return worker.do<DevelopedPhoto>({ photo, order }).finally(worker.end)
  },
  async getReady() {
    const dot = await createImageBitmap(new ImageData(1, 1))
    return this.develop(dot, { size: { shortSide: 1, quality: 0 } })
  },
}))
