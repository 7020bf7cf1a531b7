import {
  ConnectionQuality,
  ConnectionState,
  createRoom,
  DisconnectReason,
  LogLevel,
  type ReconnectPolicy,
  type RemoteParticipant,
  RoomEvent,
  setLogLevel,
  Track,
  video,
} from 'livekit-client/core'
import { startWithTouch } from '@/platform/sound/start_with_touch'
import { after } from '@/platform/timers'
import type { RoomConnection } from './room_connection'
import type { RoomVideo } from './room_video'
import { SentTrack } from './sent_track'

/** Nothing is heard of a room that was left. */
export interface RoomListener {
  /** Somebody has come or gone, or shows something else. */
  changed(): void
  reconnecting(): void
  reconnected(): void
  /** For good. */
  lost(why: string): void
}

interface RoomMember {
  readonly id: string
  /** Their line is gone; the service keeps their place for a while. */
  readonly isAway: boolean
  readonly video: RoomVideo | undefined
}

setLogLevel(LogLevel.silent)

/** In milliseconds. The client's own waits end as late, but grow so long that a call seems dead. */
const reconnectPolicy: ReconnectPolicy = {
  nextRetryDelayInMs: ({ elapsedMs }) => (elapsedMs < 45_000 ? 300 + Math.random() * 400 : null),
}

/** In milliseconds. */
const patience = 1_000

/** A place where members hear and see each other. The one door to the media client, which is loaded with it. */
export class MediaRoom {
  readonly #room = createRoom(
    {
      adaptiveStream: true,
      // Otherwise it leaves when the browser only asks the member whether to close the page.
      disconnectOnPageLeave: false,
      publishDefaults: { videoCodec: 'vp8', videoEncoding: { maxBitrate: 1_700_000, maxFramerate: 30 } },
      reconnectPolicy,
      stopLocalTrackOnUnpublish: false,
    },
    [video],
  )
  readonly microphone = new SentTrack(this.#room, Track.Source.Microphone)
  readonly camera = new SentTrack(this.#room, Track.Source.Camera)
  #listener: RoomListener | undefined
  #joining: Promise<void> = Promise.resolve()
  #stopWaiting = () => {}

  constructor(listener: RoomListener) {
    this.#listener = listener
    const room = this.#room
    const changes = [
      RoomEvent.ParticipantConnected,
      RoomEvent.ParticipantDisconnected,
      RoomEvent.ConnectionQualityChanged,
      RoomEvent.TrackSubscribed,
      RoomEvent.TrackUnsubscribed,
      RoomEvent.TrackMuted,
      RoomEvent.TrackUnmuted,
    ] as const
    for (const change of changes) room.on(change, () => this.#listener?.changed())
    room.on(RoomEvent.SignalReconnecting, () => this.#listener?.reconnecting())
    room.on(RoomEvent.Reconnecting, () => this.#listener?.reconnecting())
    room.on(RoomEvent.Reconnected, () => this.#listener?.reconnected())
    room.on(RoomEvent.Disconnected, (reason = DisconnectReason.UNKNOWN_REASON) =>
      this.#listener?.lost(DisconnectReason[reason]),
    )
    room.on(RoomEvent.TrackSubscribed, track => {
      if (track.kind === Track.Kind.Audio && this.#listener) track.attach()
    })
    room.on(RoomEvent.AudioPlaybackStatusChanged, () => {
      this.#stopWaiting()
      if (!room.canPlaybackAudio) this.#stopWaiting = startWithTouch(room.startAudio)
    })
  }

  get isConnected() {
    return this.#room.state === ConnectionState.Connected
  }

  /** In the order in which they came. */
  get others(): RoomMember[] {
    return Array.from(this.#room.remoteParticipants.values(), other => ({
      id: other.identity,
      isAway: other.connectionQuality === ConnectionQuality.Lost,
      video: videoOf(other),
    }))
  }

  connect({ url, token }: RoomConnection): Promise<void> {
    this.#joining = this.#room.connect(url, token)
    return this.#joining
  }

  /** At once silent. Settles when nothing of it is left, or soon, on a line that is dead. */
  leave(): Promise<void> {
    this.#listener = undefined
    this.#stopWaiting()
    for (const other of this.#room.remoteParticipants.values())
      for (const { track } of other.audioTrackPublications.values()) track?.detach()
    // Interrupted while it joins, the client may be there all the same, for good.
    const end = async () => {
      await this.#joining.catch(() => {})
      await this.#room.disconnect(false)
      await this.#room.dispose()
    }
    return new Promise((settle, fail) => {
      const stopWaiting = after(patience, settle)
      end().then(settle, fail).finally(stopWaiting)
    })
  }
}

function videoOf(other: RemoteParticipant): RoomVideo | undefined {
  for (const { track, isMuted } of other.videoTrackPublications.values())
    if (track && !isMuted) return { track, mirrored: false, hidden: false }
  return undefined
}
