import Hls, { ErrorDetails, Events } from 'hls.js/light'

/** 'unreadable': the phone does not understand what comes. */
export type PlaylistProblem = 'unreadable' | 'lost'

const unreadable: readonly ErrorDetails[] = [
  ErrorDetails.MANIFEST_INCOMPATIBLE_CODECS_ERROR,
  ErrorDetails.BUFFER_ADD_CODEC_ERROR,
]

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

  /** `failed`: for good; what passes is its own business. */
  constructor(url: string, video: HTMLVideoElement, failed: (problem: PlaylistProblem) => void) {
    this.#hls.on(Events.ERROR, (_, { fatal, details }) => {
      if (fatal) failed(unreadable.includes(details) ? 'unreadable' : 'lost')
    })
    this.#hls.loadSource(url)
    this.#hls.attachMedia(video)
  }

  end() {
    this.#hls.destroy()
  }
}
