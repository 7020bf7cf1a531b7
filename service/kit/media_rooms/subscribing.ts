import { type TrackInfo, type UpdateTrackSettings, VideoQuality } from '@livekit/protocol'
import type { Wire } from './media_peer'
import { OutgoingTrack } from './outgoing_track'
import type { PublishedTrack } from './published_track'
import { payloadIn, type Section } from './sdp'

type Kind = 'audio' | 'video'

/** What one participant gets. Each track needs a media section of its own, which only the client can make. */
export class Subscribing {
  readonly #tracks = new Map<string, OutgoingTrack>()
  #sections: readonly Section[] = []
  /** Sections whose track is gone. The client must hear so once before another track may use them. */
  readonly #emptied = new Set<string>()
  #isAsking = false

  constructor(
    private readonly wire: Wire,
    /** Makes the client offer again, with so many sections more. */
    private readonly ask: (missing: Record<Kind, number>) => void,
  ) {}

  add(track: PublishedTrack) {
    if (this.#tracks.has(track.info.sid)) return
    this.#tracks.set(track.info.sid, new OutgoingTrack(track, this.wire))
    queueMicrotask(() => this.#askForSections())
  }

  remove({ info }: PublishedTrack) {
    const track = this.#tracks.get(info.sid)
    if (!track) return
    track.close()
    this.#tracks.delete(info.sid)
    if (track.mid === undefined) return
    this.#emptied.add(track.mid)
    queueMicrotask(() => this.#askForSections())
  }

  close() {
    for (const track of this.#tracks.values()) track.close()
  }

  /** Gives waiting tracks the free sections of a new offer. */
  follow(sections: readonly Section[]) {
    this.#sections = sections
    this.#isAsking = false
    for (const kind of ['audio', 'video'] as const) {
      const free = this.#free(kind)
      for (const track of this.#waiting(kind)) {
        const section = free.shift()
        if (!section) break
        track.mid = section.mid
        track.payloadFor = codec => payloadIn(section, codec)
      }
    }
  }

  /** The client has got the answer to its offer. */
  answered() {
    this.#emptied.clear()
    this.steer()
    this.#askForSections()
  }

  trackIn({ mid }: Section) {
    return [...this.#tracks.values()].find(each => each.mid === mid)
  }

  /** The ids of the tracks by their sections. */
  get places(): Record<string, string> {
    const placed = [...this.#tracks.values()].filter(each => each.mid !== undefined)
    return Object.fromEntries(placed.map(each => [each.mid, each.track.info.sid]))
  }

  #free(kind: Kind) {
    return this.#sections.filter(
      each =>
        each.kind === kind &&
        each.receives &&
        !each.sends &&
        !each.isStopped &&
        !this.#emptied.has(each.mid) &&
        !this.trackIn(each),
    )
  }

  #waiting(kind: Kind) {
    return [...this.#tracks.values()].filter(
      each => each.mid === undefined && each.track.isVideo === (kind === 'video'),
    )
  }

  #askForSections() {
    const [audio, video] = [this.#waiting('audio').length, this.#waiting('video').length]
    const isWanted = audio + video + this.#emptied.size > 0
    if (!isWanted || this.#isAsking || this.#sections.length === 0) return
    this.#isAsking = true
    this.ask({
      audio: Math.max(0, audio - this.#free('audio').length),
      video: Math.max(0, video - this.#free('video').length),
    })
  }

  apply(settings: UpdateTrackSettings) {
    for (const id of settings.trackSids) {
      const track = this.#tracks.get(id)
      if (!track) continue
      const isResumed = track.isPaused && !settings.disabled
      track.isPaused = settings.disabled
      track.size = settings.width ? enoughFor(settings, track.track.info) : settings.quality
      if (isResumed) track.restart()
      else track.steer()
    }
  }

  steer() {
    for (const track of this.#tracks.values()) track.steer()
  }

  from(source: number) {
    return [...this.#tracks.values()].find(each => each.source === source)
  }
}

/** The smallest picture that still fills the place in which it is shown. */
function enoughFor({ width, height }: UpdateTrackSettings, { layers }: TrackInfo): VideoQuality {
  const enough = layers.filter(each => Math.max(each.width, each.height) >= Math.max(width, height))
  return Math.min(VideoQuality.HIGH, ...enough.map(each => each.quality))
}
