import type { RoomConnection } from '@/core/livekit/room_connection'
import type { RoomVideo } from '@/core/livekit/room_video'

/**
 * 'peerAway' and 'peerBack': whether anybody else is in the room, with a line, by who is there and not by who came and went.
 * 'devices': `micOn` or `cameraOn` has changed, whoever has wished it. After 'lost' nothing comes back.
 */
export type CallMediaEvent = 'lost' | 'peerAway' | 'peerBack' | 'reconnecting' | 'reconnected' | 'devices'

export interface CallVideos {
  /** The other one's picture. */
  readonly remote?: RoomVideo
  readonly local?: RoomVideo
}

/** Microphone, camera and room of one call. */
export interface CallMedia {
  /**
   * Opens what the call needs, before anybody's phone rings: the browser may ask the member first. What it brings is
   * what the room will be sent. A refusal is a `UserFacingError`.
   */
  openDevices(video: boolean): Promise<void>
  /** Joins the room once, with microphone and camera as they are wished by then. */
  connect(connection: RoomConnection): Promise<void>
  /** What the other one can hear and see of the member; before the room is joined, what it will be. */
  readonly micOn: boolean
  readonly cameraOn: boolean
  /** Settles when it is so. The latest wish wins. */
  setMicrophone(on: boolean): Promise<void>
  setCamera(on: boolean): Promise<void>
  /** From the front to the back, or the other way round. */
  flipCamera(): Promise<void>
  listen(heard: (event: CallMediaEvent) => void): () => void
  readonly videos: CallVideos
  /** Hears of every change of the videos. */
  listenToVideos(heard: () => void): () => void
  readonly isRoomConnected: boolean
  /** Deaf and mute at once. Settles when camera, microphone and room are given back; called again, it tries again. */
  close(): Promise<void>
}
