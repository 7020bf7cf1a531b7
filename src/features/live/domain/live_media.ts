import type { RoomConnection } from '@/core/livekit/room_connection'
import type { RoomVideo } from '@/core/livekit/room_video'

/**
 * 'network': the line to the room is lost. 'ended': there is no such room any more, or not for us. 'microphone': it is
 * gone, and all else goes on.
 */
export type LiveDrop = 'network' | 'ended' | 'microphone'

/** Whatever keeps camera, microphone or room from doing what they should. Recoveries try again after it. */
export class LiveMediaException extends Error {
  override readonly name = 'LiveMediaException'
}

export interface LiveVideos {
  /** The host's own camera on their phone, what comes of it elsewhere. */
  readonly host?: RoomVideo
  /** By member. */
  readonly guests: Readonly<Record<string, RoomVideo>>
}

/**
 * Camera, microphone and room of one stream, for one role: who hosts opens the camera and publishes, who watches joins.
 * Whatever fails is a `LiveMediaException`.
 */
export interface LiveMedia {
  readonly videos: LiveVideos
  /** Hears of every change of the videos. */
  listenToVideos(heard: () => void): () => void
  listenToDrops(heard: (drop: LiveDrop) => void): () => void
  readonly isRoomConnected: boolean
  openCamera(): Promise<void>
  /** Sends camera and microphone into the room. A failed attempt leaves no room behind. */
  publish(connection: RoomConnection, microphoneOn: boolean): Promise<void>
  /** The same into a new room; the camera stays open. */
  republish(connection: RoomConnection, microphoneOn: boolean): Promise<void>
  watch(connection: RoomConnection, hostId: string): Promise<void>
  /** Of everybody else. */
  setSound(on: boolean): void
  setMicrophone(on: boolean): Promise<void>
  flipCamera(): Promise<void>
  /** Gives everything back, for good. Asked again after a failure, it tries again. */
  leave(): Promise<void>
}
