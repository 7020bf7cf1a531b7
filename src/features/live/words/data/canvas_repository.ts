/*
 * Asks the service for the canvas of a stream and sends changes to it, answering with the whole
 * canvas as it then is. The three requests that change something carry the revision the caller
 * knows. Answers pass through a reader bound to the stream that was asked for, so a canvas of
 * another stream ends in a FormatError.
 */
import type { ApiClient } from '@/core/network/api_client'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { provider } from '@/platform/container/container'
import {
  type CanvasLayer,
  type CanvasWords,
  readCanvasOf,
  readLiveCanvas,
  writeWords,
} from '../domain/canvas_words'

/** The words on the picture of a stream. Each change answers with all of them, and says what it was made to. */
export class CanvasRepository {
  constructor(private readonly api: ApiClient) {}

  canvas(streamId: string) {
    return this.api.getObject(path`/live/${streamId}/canvas`, readCanvasOf(streamId))
  }

  /** `expectedRevision`: 0 for new ones. */
  save(streamId: string, layerId: string, expectedRevision: number, content: CanvasWords) {
    const body = { expectedRevision, content: writeWords(content) }
    const read = readCanvasOf(streamId)
    return this.api.send('PUT', path`/live/${streamId}/canvas/${layerId}`, { body, read })
  }

  /**
   * The caller passes the layer as it holds it, so the revision sent is that of the layer and not
   * of the canvas, unlike in `move`.
   */
  remove(streamId: string, { id, revision: expectedRevision }: CanvasLayer) {
    const [body, read] = [{ expectedRevision }, readCanvasOf(streamId)]
    return this.api.send('DELETE', path`/live/${streamId}/canvas/${id}`, { body, read })
  }

  /** `expectedRevision`: of the whole canvas. */
  move(streamId: string, layerId: string, expectedRevision: number, position: number) {
    const [body, read] = [{ expectedRevision, position }, readCanvasOf(streamId)]
    return this.api.send('PUT', path`/live/${streamId}/canvas/${layerId}/order`, { body, read })
  }
}

export const canvasRepositoryProvider = provider(
  'canvasRepository',
  ref => new CanvasRepository(ref.watch(apiClientProvider)),
)

/**
 * `readLiveCanvas` checks the form alone, not the stream: `streamId` in the result tells whose
 * canvas it is.
 */
export const canvasEventsProvider = realtimeEvents('canvasEvents', { 'live:canvas': readLiveCanvas })
