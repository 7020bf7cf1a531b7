import Hls, { ErrorDetails, Events } from 'hls.js/light'
import type { VideoProblem } from './video_player'

const unreadable: readonly ErrorDetails[] = [
  ErrorDetails.MANIFEST_INCOMPATIBLE_CODECS_ERROR,
  ErrorDetails.BUFFER_ADD_CODEC_ERROR,
]
/** Failures of a list. Without it there is nothing more, while a single piece may be missing. */
const lists: readonly ErrorDetails[] = [ErrorDetails.MANIFEST_LOAD_ERROR, ErrorDetails.LEVEL_LOAD_ERROR]

/** Brings a live playlist to a player that does not know such. Loaded only with the first of them. */
export class PlaylistLoader {
  readonly #hls = new Hls({
    // In pieces that players read as they are, there is nothing to do for a worker.
    enableWorker: false,
    // In seconds. A long evening must not fill the phone.
    backBufferLength: 10,
    // In pieces: how far it stays behind the present, and from where on it goes back there.
    liveSyncDurationCount: 3,
    liveMaxLatencyDurationCount: 8,
  })

  /** `failed`: called when the stream is lost for good. What passes, the loader mends by itself. */
  constructor(url: string, video: HTMLVideoElement, failed: (problem: VideoProblem) => void) {
    this.#hls.on(Events.ERROR, (_, { fatal, details, response }) => {
      // The library would begin anew with the same pieces, and stay paused.
      if (details === ErrorDetails.MEDIA_SOURCE_REQUIRES_RESET) return failed('unreadable')
      if (!fatal) return
      if (unreadable.includes(details)) failed('unreadable')
      else failed(lists.includes(details) && (response?.code ?? 0) >= 400 ? 'refused' : 'lost')
    })
    this.#hls.loadSource(url)
    this.#hls.attachMedia(video)
  }

  end() {
    this.#hls.destroy()
  }
}
