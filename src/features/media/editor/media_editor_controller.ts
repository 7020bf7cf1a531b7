import { present } from '@/core/json'
import { Controller, controllerFamily } from '@/platform/container/container'
import type { OpenedPhoto } from '@/platform/photos/photos'
import { swallowRestOfDoubleTap } from '@/platform/touch/double_tap'
import { type MediaCompressor, mediaCompressorProvider } from '../data/media_compressor'
import type { FilmCut } from '../domain/edit/film_cut'
import { addStep, closeStep, type History, moved, noHistory, stepOf } from '../domain/edit/history'
import { coloursOf, isSameLook, type Look } from '../domain/edit/look'
import { isFilm, type MediaEditResult, type OpenedFilm, type OpeningMedia } from '../domain/edit/media_edit'
import { drawLayers } from './layers/draw_layers'

export type Tool = 'crop' | 'tune' | 'filter' | 'text' | 'paint'

/** In pixels: the shorter side of the sample on which filters are shown. */
const sampleSide = 160

interface EditorState {
  /** What is edited, as soon as it has been read. */
  readonly opened?: OpenedPhoto | OpenedFilm
  /** Why the file could not be read. */
  readonly error?: unknown
  readonly history: History
  readonly tool?: Tool | undefined
  /** How much of the export is done, from 0 to 1, as far as it is known. */
  readonly progress?: number | undefined
}

/** One photo or video on its way through the editor. */
export class MediaEditorController extends Controller<EditorState> {
  readonly #atOpening: Look
  /** The step before the open tool. */
  #before: History
  #export: { cancel: () => void; readonly result: Promise<MediaEditResult | undefined> } | undefined

  constructor(
    private readonly compressor: Pick<MediaCompressor, 'exportPhotoEdit' | 'renderVideo' | 'openPhoto'>,
    private readonly media: OpeningMedia,
  ) {
    const history = media.initial?.history ?? noHistory
    super({ history })
    this.#before = history
    this.#atOpening = stepOf(history).look
    void this.open()
  }

  /** Called again after a failure. */
  readonly open = async () => {
    try {
      this.state = { ...this.state, opened: await this.media.open() }
    } catch (error) {
      this.state = { ...this.state, error }
    }
  }

  get look() {
    return stepOf(this.state.history).look
  }

  get hasChanges() {
    return !isSameLook(this.look, this.#atOpening)
  }

  /** Changes of the same thing, while a tool is open, are one step. */
  change(change: Partial<Look>, about?: string) {
    const look = { ...this.look, ...change }
    if (!isSameLook(look, this.look)) this.#go(addStep(this.state.history, look, about))
  }

  get undo() {
    const { history, tool } = this.state
    // An open tool takes back what was done with it.
    const first = tool ? this.#before.position : 0
    const back = history.position > first && moved(history, -1)
    return back ? () => this.#go(back) : null
  }

  get redo() {
    const next = moved(this.state.history, 1)
    return next ? () => this.#go(next) : null
  }

  /** A small picture of what is in the frame, in its own colours. `still`: one of a film's pictures. */
  readonly sample = async (still?: () => Promise<Blob>): Promise<Blob> => {
    const opened = await this.media.open()
    const photo = isFilm(opened) ? await this.compressor.openPhoto(await still!()) : opened
    const picture = await photo.show(this.look.frame, sampleSide)
    if (photo !== opened) photo.close()
    return picture
  }

  openTool(tool: Tool) {
    swallowRestOfDoubleTap()
    // Without this, the tool's first change would replace the last one of its previous use.
    this.#before = closeStep(this.state.history)
    this.state = { ...this.state, history: this.#before, tool }
  }

  /** `keeps`: what was done with the tool stays. Otherwise it is taken back, and "Redo" brings it again. */
  closeTool({ keeps }: { keeps: boolean }) {
    swallowRestOfDoubleTap()
    const { history } = this.state
    const position = keeps ? history.position : Math.min(history.position, this.#before.position)
    this.state = { ...this.state, history: { ...history, position }, tool: undefined }
  }

  /** Answers undefined when the export was cancelled. Called again while it runs, it begins no other. */
  export(cut?: FilmCut): Promise<MediaEditResult | undefined> {
    this.#export ??= this.#begin(cut)
    return this.#export.result
  }

  readonly cancelExport = () => {
    this.#export?.cancel()
  }

  override dispose() {
    this.cancelExport()
  }

  #begin(cut?: FilmCut) {
    const end = new AbortController()
    const cancelled = new Promise<undefined>(resolve => {
      end.signal.addEventListener('abort', () => resolve(undefined))
    })
    const { history } = this.state
    const exported = this.media.open().then(async opened => {
      const prepared = isFilm(opened)
        ? await this.#render(opened, cut!, end.signal)
        : await this.#develop(opened)
      return { prepared, editState: { history, ...present({ cut }) } }
    })
    const result = Promise.race([exported, cancelled]).finally(() => {
      this.#export = undefined
      this.state = { ...this.state, progress: undefined }
    })
    return { cancel: () => end.abort(), result }
  }

  get #edit() {
    const { look } = this
    return { ...look.frame, ...present({ colorMatrix: coloursOf(look) }) }
  }

  #develop(photo: OpenedPhoto) {
    const { look } = this
    return this.compressor.exportPhotoEdit(photo, this.#edit, size => drawLayers(look, photo.size, size))
  }

  #render({ content, size }: OpenedFilm, cut: FilmCut, signal: AbortSignal) {
    const { look } = this
    const { start, end, isMuted, audio } = cut
    const volume = isMuted ? 0 : cut.volume
    const added = audio && { ...audio, sound: audio.source }
    const onProgress = (progress: number) => {
      if (!signal.aborted) this.state = { ...this.state, progress }
    }
    return this.compressor.renderVideo(
      content,
      { size, start, end, volume, added, look: this.#edit },
      finished => drawLayers(look, size, finished),
      { signal, onProgress },
    )
  }

  #go(history: History) {
    this.state = { ...this.state, history }
  }
}

/** Each opening of the editor has a controller of its own. */
export const mediaEditorControllerProvider = controllerFamily(
  'mediaEditorController',
  (ref, media: OpeningMedia) => new MediaEditorController(ref.watch(mediaCompressorProvider), media),
)
