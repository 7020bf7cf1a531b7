import { present } from '@/core/json'
import { ApiException } from '@/core/network/api_exception'
import { provider } from '@/platform/container/container'
import type { FilmEdit, FilmFacts } from '@/platform/films/film_edit'
import { FilmProblem } from '@/platform/films/film_problem'
import { filmSize } from '@/platform/films/film_size'
import { type FilmOptions, type Films, filmsProvider } from '@/platform/films/films'
import { type Lifecycle, lifecycleProvider } from '@/platform/page/lifecycle'
import { type PhotoCrop, type PhotoEdit, printSize, type Size } from '@/platform/photos/photo_edit'
import { notLoaded, PhotoUnreadable } from '@/platform/photos/photo_problem'
import { type Darkroom, darkroomProvider, type OpenedPhoto } from '@/platform/photos/photos'
import { tooLarge } from '@/platform/pictures/vast'
import { filmFailure } from '../domain/film_failure'
import { MediaUnprocessable } from '../domain/media_unprocessable'
import type { PreparedMedia } from '../domain/prepared_media'
import { acrossAbsences } from './across_absences'

const size = { shortSide: 1080, quality: 0.8 }
const thumbnail = { shortSide: 320, quality: 0.7 }
const avatarSize = { shortSide: 512, quality: 0.85 }

/** Makes of picked photos what is sent. What cannot be read fails with a `MediaUnprocessable`. */
export class MediaCompressor {
  constructor(
    private readonly darkroom: Darkroom,
    private readonly films: Films,
    private readonly lifecycle: Lifecycle,
  ) {}

  async preparePhoto(photo: Blob): Promise<PreparedMedia> {
    const developed = await this.#inFront(() => this.darkroom.develop(photo, { size, thumbnail }))
    return { kind: 'image', ...developed }
  }

  /** Makes a small photo of a video's still, no side longer than `longestSide`. The still is used up. */
  async preparePreview(still: ImageBitmap, longestSide: number): Promise<PreparedMedia> {
    const [short, long] = [still.width, still.height].sort((a, b) => a - b) as [number, number]
    const shortSide = short * Math.min(1, longestSide / long)
    const developed = await this.darkroom.develop(still, { size: { shortSide, quality: 0.8 } }).catch(explain)
    return { kind: 'image', ...developed }
  }

  /** For the editor. What no phone could play afterwards is refused at once. */
  openVideo(video: Blob, signal: AbortSignal): Promise<FilmFacts> {
    return this.films.inspect(video, signal).catch(explainFilm)
  }

  /** `drawLayers`: what lies over the video, in exactly this size. */
  async renderVideo(
    video: Blob,
    { size, ...edit }: FilmEdit & { readonly size: Size },
    drawLayers: (size: Size) => Promise<ImageBitmap | undefined>,
    options: FilmOptions,
  ): Promise<PreparedMedia> {
    const finished = filmSize(size, edit.look)
    if (!finished) throw new MediaUnprocessable('videoUnreadable', 'TOO_SMALL')
    // The cover needs it at the end of what may take minutes.
    await this.#inFront(() => this.darkroom.getReady())
    const render = async () =>
      this.films.render(video, { ...edit, layers: await drawLayers(finished) }, options)
    const { cover, durationMs, sha256, ...file } = await acrossAbsences(
      this.lifecycle,
      render,
      // A phone may take the codecs from an app that is not in front.
      error => error instanceof FilmProblem && !options.signal.aborted,
    ).catch(explainFilm)
    const { thumbnail: small, blurhash } = await this.darkroom
      .develop(cover, { size: thumbnail, thumbnail })
      .catch(error => explain(error, 'videoCoverFailed'))
    return present({ kind: 'video' as const, file, sha256, thumbnail: small, blurhash, durationMs })
  }

  /** `drawLayers`: what lies over the photo, in exactly this size. */
  async exportPhotoEdit(
    photo: OpenedPhoto,
    edit: PhotoEdit,
    drawLayers: (size: Size) => Promise<ImageBitmap | undefined>,
  ): Promise<PreparedMedia> {
    const developed = await this.#inFront(async () => {
      const layers = await drawLayers(printSize(photo.size, size.shortSide, edit))
      return photo.develop({ edit, layers, size, thumbnail })
    })
    return { kind: 'image', ...developed }
  }

  /** Opens a photo for a screen on which the member changes it. */
  openPhoto(photo: Blob): Promise<OpenedPhoto> {
    return this.#inFront(() => this.darkroom.open(photo))
  }

  async prepareAvatar(photo: OpenedPhoto, crop: PhotoCrop): Promise<PreparedMedia> {
    const developed = await this.#inFront(() => photo.develop({ edit: crop, size: avatarSize }))
    return { kind: 'image', ...developed }
  }

  /** A phone may take the graphics from an app that is not in front. */
  #inFront<T>(work: () => Promise<T>) {
    const isOfPhoto = (error: unknown) => error instanceof PhotoUnreadable && error.code !== notLoaded
    return acrossAbsences(this.lifecycle, work, isOfPhoto).catch(explain)
  }
}

function explain(error: unknown, problem: MediaUnprocessable['problem'] = 'photoNotProcessed'): never {
  if (!(error instanceof PhotoUnreadable)) throw error
  if (error.code === notLoaded) throw ApiException.ofFailure(error)
  if (error.code === tooLarge) throw fileTooLarge(error)
  throw new MediaUnprocessable(problem, error.code)
}

/** In the words of the service, which would refuse such a file, too. */
const fileTooLarge = (cause: Error) => new ApiException({ statusCode: 413, code: 'media_too_large', cause })

const filmProblems = {
  unreadable: 'videoUnreadable',
  notConverted: 'videoNotCompressed',
  noCover: 'videoCoverFailed',
} as const

function explainFilm(error: unknown): never {
  if (!(error instanceof FilmProblem) || error.kind === 'notLoaded') throw filmFailure(error)
  if (error.code === tooLarge) throw fileTooLarge(error)
  throw new MediaUnprocessable(filmProblems[error.kind], error.code)
}

export const mediaCompressorProvider = provider(
  'mediaCompressor',
  ref =>
    new MediaCompressor(ref.watch(darkroomProvider), ref.watch(filmsProvider), ref.watch(lifecycleProvider)),
)
