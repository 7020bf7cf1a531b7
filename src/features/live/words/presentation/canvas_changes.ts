import { sessionUserIdProvider } from '@/core/auth/session'
import { ApiException } from '@/core/network/api_exception'
import type { LoadedValue } from '@/core/values/loaded_value'
import { Controller, controllerFamily, family } from '@/platform/container/container'
import { isAmongStage } from '../../domain/live_room_state'
import { liveMuteProvider, liveRoomProvider } from '../../presentation/live_room'
import { type CanvasRepository, canvasRepositoryProvider } from '../data/canvas_repository'
import { type CanvasLayer, type CanvasWords, type LiveCanvas, newerCanvas } from '../domain/canvas_words'
import { liveCanvasProvider } from './live_canvas'

/** What the member may do with the words on a picture: write, and remove what others have written. */
export const canvasRightsProvider = family('canvasRights', (ref, streamId: string) => {
  const memberId = ref.watch(sessionUserIdProvider)
  const room = liveRoomProvider(streamId)
  const isOnStage = ref.watch(room, ({ value }) => value !== undefined && isAmongStage(value, memberId))
  const keepsOrder = ref.watch(room, ({ value }) => value?.ended === false && value.canModerateChat)
  const isMuted = ref.watch(liveMuteProvider(streamId)) !== undefined
  const isOwn = ({ ownerId }: CanvasLayer) => ownerId === memberId
  return { mayWrite: isOnStage && !isMuted, isMuted, keepsOrder, isOwn }
})

type Layers = readonly CanvasLayer[]

/** Changes the words on a picture, one after the other: the state tells whether one is under way. */
export class CanvasChanges extends Controller<boolean> {
  constructor(
    private readonly streamId: string,
    private readonly repository: Pick<CanvasRepository, 'save' | 'remove' | 'move'>,
    private readonly canvas: Pick<LoadedValue<LiveCanvas>, 'state' | 'update' | 'refresh'>,
  ) {
    super(false)
  }

  /** `revision`: of the layer as the member knows it, 0 for a new one. */
  readonly save = (id: string, revision: number, words: CanvasWords) =>
    this.#make(
      () => this.repository.save(this.streamId, id, revision, words),
      layers => isSame(layers.find(each => each.id === id)?.content, words),
    )

  readonly remove = (layer: CanvasLayer) =>
    this.#make(
      () => this.repository.remove(this.streamId, layer),
      layers => layers.every(({ id }) => id !== layer.id),
    )

  /** `revision`: of the whole canvas. */
  readonly move = (id: string, revision: number, position: number) =>
    this.#make(
      () => this.repository.move(this.streamId, id, revision, position),
      layers => layers[position]?.id === id,
    )

  async #make(change: () => Promise<LiveCanvas>, isMade: (layers: Layers) => boolean) {
    if (this.state) throw new Error('A layer change is already in progress')
    this.state = true
    try {
      const canvas = await change()
      this.canvas.update(held => newerCanvas(held, canvas))
    } catch (error) {
      if (!isInDoubt(error)) throw error
      await this.canvas.refresh()
      // If the change is there, only its answer was lost, and the second attempt was refused because of the first.
      if (!isMade(this.canvas.state.value?.elements ?? [])) throw error
    } finally {
      this.state = false
    }
  }
}

/** Whether only the canvas can tell what became of a change: others were faster, or there was no answer. */
const isInDoubt = (error: unknown) =>
  error instanceof ApiException && [undefined, 404, 409].includes(error.statusCode)

const isSame = (one: CanvasWords | undefined, other: CanvasWords) =>
  one !== undefined && Object.entries(other).every(([key, value]) => one[key as keyof CanvasWords] === value)

export const canvasChangesProvider = controllerFamily(
  'canvasChanges',
  (ref, streamId: string) =>
    new CanvasChanges(
      streamId,
      ref.watch(canvasRepositoryProvider),
      ref.watch(liveCanvasProvider(streamId).controller),
    ),
)
