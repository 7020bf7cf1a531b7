import { LoadedValue } from '@/core/values/loaded_value'
import { Controller, controllerFamily } from '@/platform/container/container'
import { liveRoomProvider } from '../../presentation/live_room'
import { streamValue } from '../../presentation/stream_value'
import { canvasEventsProvider, canvasRepositoryProvider } from '../data/canvas_repository'
import { type LiveCanvas, newerCanvas } from '../domain/canvas_words'

/** The words on the picture of a stream that is open. */
export const liveCanvasProvider = controllerFamily('liveCanvas', (ref, streamId: string) => {
  const repository = ref.watch(canvasRepositoryProvider)
  const isThere = ref.watch(liveRoomProvider(streamId), ({ value }) => value?.ended === false)
  const canvas: LoadedValue<LiveCanvas> = new LoadedValue(async () =>
    newerCanvas(canvas.state.value, await repository.canvas(streamId)),
  )
  ref.onDispose(
    ref.watch(canvasEventsProvider).listen(news => {
      if (news.streamId === streamId) canvas.learn(held => newerCanvas(held, news))
    }),
  )
  return isThere ? streamValue(ref, streamId, canvas) : canvas
})

class Editing extends Controller<boolean> {
  constructor() {
    super(false)
  }

  readonly set = (isOpen: boolean) => {
    this.state = isOpen
  }
}

/** The editor lies over the stream: it shows the words itself, and everything else makes room for it. */
export const canvasEditingProvider = controllerFamily(
  'canvasEditing',
  (_, _streamId: string) => new Editing(),
)
