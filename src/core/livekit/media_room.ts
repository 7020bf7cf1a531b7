import {
  ConnectionQuality,
  ConnectionState,
  type CoreRoom,
  createRoom,
  DisconnectReason,
  LogLevel,
  type ReconnectPolicy,
  type RemoteParticipant,
  type RemoteTrackPublication,
  type RemoteVideoTrack,
  RoomEvent,
  setLogLevel,
  Track,
  type TrackPublishDefaults,
  VideoPreset,
  VideoQuality,
  video,
} from 'livekit-client/core'
import { startWithTouch } from '@/platform/sound/start_with_touch'
import { after } from '@/platform/time/timers'
import { memberOf, type RoomConnection } from './room_connection'
import type { RoomVideo } from './room_video'
import { SentTrack } from './sent_track'

/** Nothing is heard of a room that was left. */
export interface RoomListener {
  /** Somebody has come or gone, or shows something else. */
  changed(): void
  reconnecting(): void
  reconnected(): void
  /** The line to the room is gone for good. */
  lost(why: string): void
}

interface RoomMember {
  readonly id: string
  /** The member's line is gone; the service keeps their place for a while. */
  readonly isAway: boolean
  readonly video: RoomVideo | undefined
}

setLogLevel(LogLevel.silent)

/**
 * In milliseconds. The client's own waits end as late, but grow so long that a call seems dead. It also tells how long
 * the line is gone, but not since when: after the browser was offline, that may be any earlier loss, or none.
 */
function patientPolicy(): ReconnectPolicy {
  let start = 0
  return {
    nextRetryDelayInMs({ retryCount }) {
      if (retryCount <= 1) start = Date.now()
      return Date.now() - start < 45_000 ? 300 + Math.random() * 400 : null
    },
  }
}

/** In milliseconds: how long `leave` waits for the end of a room. */
const patience = 1_000

/** What a room is made for. */
interface Purpose {
  /** How what is sent there is encoded. */
  readonly publishDefaults: TrackPublishDefaults
  /** Whoever watches by a bad line gets a smaller picture at once. */
  readonly heedsLine?: boolean
  /** A member who is there by another device, too, is seen here, though not heard. */
  readonly showsOwnDevices?: boolean
}

const call: Purpose = {
  publishDefaults: { videoCodec: 'vp8', videoEncoding: { maxBitrate: 1_700_000, maxFramerate: 30 } },
}

/** For streams. `efficientVp9`: this phone makes such pictures without trouble. */
export const streamRoom = (efficientVp9: boolean): Purpose => ({
  publishDefaults: efficientVp9
    ? { videoCodec: 'vp9', backupCodec: { codec: 'vp8' }, videoEncoding: encoding(2_000_000, 30) }
    : {
        videoCodec: 'vp8',
        videoEncoding: encoding(2_500_000, 30),
        videoSimulcastLayers: [
          new VideoPreset({ width: 320, height: 180, ...encoding(160_000, 15) }),
          new VideoPreset({ width: 640, height: 360, ...encoding(450_000, 20) }),
        ],
      },
  heedsLine: true,
  showsOwnDevices: true,
})

function encoding(maxBitrate: number, maxFramerate: number) {
  return { maxBitrate, maxFramerate }
}

const qualities: Partial<Record<ConnectionQuality, VideoQuality>> = {
  [ConnectionQuality.Excellent]: VideoQuality.HIGH,
  [ConnectionQuality.Good]: VideoQuality.MEDIUM,
  [ConnectionQuality.Poor]: VideoQuality.LOW,
  [ConnectionQuality.Lost]: VideoQuality.LOW,
  [ConnectionQuality.Unknown]: VideoQuality.LOW,
}

/** A place where members hear and see each other. The one door to the media client, which is loaded with it. */
export class MediaRoom {
  readonly #room: CoreRoom
  readonly microphone: SentTrack
  readonly camera: SentTrack
  readonly #showsOwnDevices: boolean
  #isHeard = true
  #listener: RoomListener | undefined
  #joining: Promise<void> = Promise.resolve()
  #stopWaiting = () => {}

  constructor(listener: RoomListener, purpose: Purpose = call) {
    const { publishDefaults, heedsLine = false, showsOwnDevices = false } = purpose
    this.#listener = listener
    this.#showsOwnDevices = showsOwnDevices
    const room = createRoom(
      {
        adaptiveStream: true,
        // Otherwise the client leaves the room when the browser only asks the member whether to close the page.
        disconnectOnPageLeave: false,
        publishDefaults,
        reconnectPolicy: patientPolicy(),
        stopLocalTrackOnUnpublish: false,
      },
      [video],
    )
    this.#room = room
    this.microphone = new SentTrack(room, Track.Source.Microphone)
    this.camera = new SentTrack(room, Track.Source.Camera)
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
    room.on(RoomEvent.TrackSubscribed, (track, _, from) => {
      if (track.kind === Track.Kind.Video) return heedsLine && this.#heedLine()
      if (this.#listener && this.#isOther(from)) track.attach().muted = !this.#isHeard
    })
    if (heedsLine) room.on(RoomEvent.ConnectionQualityChanged, () => this.#heedLine())
    room.on(RoomEvent.AudioPlaybackStatusChanged, () => {
      this.#stopWaiting()
      if (!room.canPlaybackAudio) this.#stopWaiting = startWithTouch(room.startAudio)
    })
  }

  get isConnected() {
    return this.#room.state === ConnectionState.Connected
  }

  /** The others in the room, in the order in which they came. */
  get others(): RoomMember[] {
    const all = [...this.#room.remoteParticipants.values()]
    return (this.#showsOwnDevices ? all : all.filter(this.#isOther)).map(other => ({
      id: other.identity,
      isAway: other.connectionQuality === ConnectionQuality.Lost,
      video: videoOf(other),
    }))
  }

  /** How many pictures of this member have been decoded here until now. */
  async countPictures(id: string): Promise<number | undefined> {
    for (const { videoTrack } of this.#room.remoteParticipants.get(id)?.videoTrackPublications.values() ?? [])
      if (videoTrack) return (await (videoTrack as RemoteVideoTrack).getReceiverStats())?.framesDecoded
    return undefined
  }

  /** Whether the others are heard here. */
  setSound(on: boolean) {
    this.#isHeard = on
    for (const other of this.#room.remoteParticipants.values())
      for (const { track } of other.audioTrackPublications.values())
        for (const element of track?.attachedElements ?? []) element.muted = !on
  }

  /** Leaves out the member's own other devices: beside each other, the two would howl. */
  readonly #isOther = ({ identity }: RemoteParticipant) =>
    memberOf(identity) !== memberOf(this.#room.localParticipant.identity)

  #heedLine() {
    const quality = qualities[this.#room.localParticipant.connectionQuality]
    if (quality === undefined) return
    for (const other of this.#room.remoteParticipants.values())
      for (const shown of other.videoTrackPublications.values())
        if (shown.track) (shown as RemoteTrackPublication).setVideoQuality(quality)
  }

  /** Settles when the service lets somebody send who came to watch. Fails when it doesn't within so many milliseconds. */
  mayPublish(within: number): Promise<void> {
    const room = this.#room
    return new Promise((settle, fail) => {
      const end = (tell: () => void) => {
        stopWaiting()
        room.off(RoomEvent.ParticipantPermissionsChanged, look)
        tell()
      }
      const stopWaiting = after(within, () => end(() => fail(new Error('The room lets nobody send here'))))
      const look = () => {
        if (room.localParticipant.permissions?.canPublish) end(settle)
      }
      room.on(RoomEvent.ParticipantPermissionsChanged, look)
      look()
    })
  }

  connect({ url, token }: RoomConnection): Promise<void> {
    this.#joining = this.#room.connect(url, token)
    return this.#joining
  }

  /** Silences the room at once. Settles when nothing of it is left, or soon, on a line that is dead. */
  leave(): Promise<void> {
    this.#listener = undefined
    this.#stopWaiting()
    for (const other of this.#room.remoteParticipants.values())
      for (const { track } of other.audioTrackPublications.values()) track?.detach()
    // The client may still be joining. Interrupted there, it may stay in the room for good.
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
