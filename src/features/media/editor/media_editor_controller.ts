import { present } from '@/core/json'
import { Controller, controllerFamily } from '@/platform/container/container'
import type { OpenedPhoto } from '@/platform/photos/photos'
import { type MediaCompressor, mediaCompressorProvider } from '../data/media_compressor'
import { addStep, closeStep, type History, moved, noHistory, stepOf } from '../domain/edit/history'
import { coloursOf, isSameLook, type Look } from '../domain/edit/look'
import type { MediaEditResult, OpeningMedia } from '../domain/edit/media_edit'
import { drawLayers } from './draw_layers'

export type Tool = 'crop' | 'tune' | 'filter' | 'text' | 'paint'

const sampleSize = { shortSide: 160, quality: 0.8 }

interface EditorState {
  /** What is edited, as soon as it has been read. */
  readonly photo?: OpenedPhoto
  /** It cannot be read. */
  readonly error?: unknown
  readonly history: History
  readonly tool?: Tool | undefined
}

/** One photo on its way through the editor. */
export class MediaEditorController extends Controller<EditorState> {
  readonly #atOpening: Look
  /** The step before the open tool. */
  #before: History
  #export: { cancel: () => void; readonly result: Promise<MediaEditResult | undefined> } | undefined

  constructor(
    private readonly compressor: Pick<MediaCompressor, 'exportPhotoEdit'>,
    private readonly media: OpeningMedia,
  ) {
    const history = media.initial?.history ?? noHistory
    super({ history })
    this.#before = history
    this.#atOpening = stepOf(history).look
    media.photo.then(
      photo => {
        this.state = { ...this.state, photo }
      },
      error => {
        this.state = { ...this.state, error }
      },
    )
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

  /** A small picture of what is in the frame, in its own colours. */
  readonly sample = async () => {
    const photo = await this.media.photo
    const { file } = await photo.develop({ edit: this.look.frame, size: sampleSize })
    return file.content
  }

  openTool(tool: Tool) {
    this.#before = this.state.history
    this.state = { ...this.state, tool }
  }

  /** What was done with it stays; or it is taken back, and can be had again with "Redo". */
  closeTool({ keeps }: { keeps: boolean }) {
    const { history } = this.state
    const position = keeps ? history.position : Math.min(history.position, this.#before.position)
    this.state = { ...this.state, history: closeStep({ ...history, position }), tool: undefined }
  }

  /** Nothing comes of an export that was cancelled. One that runs is not begun again. */
  export(): Promise<MediaEditResult | undefined> {
    this.#export ??= this.#begin()
    return this.#export.result
  }

  readonly cancelExport = () => {
    this.#export?.cancel()
  }

  override dispose() {
    this.cancelExport()
  }

  #begin() {
    let cancel = () => {}
    const cancelled = new Promise<undefined>(resolve => {
      cancel = () => resolve(undefined)
    })
    const { history } = this.state
    const { look } = this
    const edit = { ...look.frame, ...present({ colorMatrix: coloursOf(look) }) }
    const exported = this.media.photo.then(async photo => {
      const prepared = await this.compressor.exportPhotoEdit(photo, edit, size =>
        drawLayers(look, photo.size, size),
      )
      return { prepared, editState: { history: closeStep(history) } }
    })
    const result = Promise.race([exported, cancelled]).finally(() => {
      this.#export = undefined
    })
    return { cancel, result }
  }

  #go(history: History) {
    this.state = { ...this.state, history }
  }
}

/** Each opening has its own. */
export const mediaEditorControllerProvider = controllerFamily(
  'mediaEditorController',
  (ref, media: OpeningMedia) => new MediaEditorController(ref.watch(mediaCompressorProvider), media),
)
