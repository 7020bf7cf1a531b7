import type { RoomConnection } from '@/core/livekit/room_connection'
import type { PlayerVideo, RoomVideo } from '@/core/livekit/room_video'

/**
 * 'network': the line to the room is lost. 'ended': there is no such room any more, or not for us. 'microphone', and
 * 'camera' of a guest: it is gone, and all else goes on. Of playlists, 'stalled': nothing more comes of it;
 * 'unreadable': the phone does not understand what comes.
 */
export type LiveDrop = 'network' | 'ended' | 'microphone' | 'camera' | 'stalled' | 'unreadable'

/** Whatever keeps camera, microphone or room from doing what they should. Recoveries try again after it. */
export class LiveMediaException extends Error {
  override readonly name = 'LiveMediaException'
}

export interface LiveVideos {
  /** The host's own camera on their phone, what comes of it elsewhere. */
  readonly host?: RoomVideo | PlayerVideo
  /** The camera of each guest, by their id. */
  readonly guests: Readonly<Record<string, RoomVideo>>
  /** The host's picture shows everybody on stage. */
  readonly isWhole?: true
  /** The line is being mended, and nothing moves. */
  readonly isStill?: true
  /** Present while the browser has paused the video, and lets it go on only by a touch. */
  readonly goOn?: () => void
}

/** A stream as it comes to who watches it, by whatever way. */
export interface WatchedMedia {
  readonly videos: LiveVideos
  /** Hears of every change of the videos. */
  listenToVideos(heard: () => void): () => void
  listenToDrops(heard: (drop: LiveDrop) => void): () => void
  /** Whether everybody else can be heard. */
  setSound(on: boolean): void
  /** Grows as long as the host's picture really moves; undefined while there is none. */
  countPictures(): Promise<number | undefined>
  /** Gives everything back, for good. Asked again after a failure, it tries again. */
  leave(): Promise<void>
}

/**
 * Camera, microphone and room of one stream, for one role: who hosts opens the camera and publishes, who watches joins.
 * Whatever fails is a `LiveMediaException`.
 */
export interface LiveMedia extends WatchedMedia {
  readonly isRoomConnected: boolean
  openCamera(): Promise<void>
  /**
   * Sends camera and microphone into the room. A failed attempt leaves no room behind. It takes a while: `microphoneOn`
   * is asked when the sound is due.
   */
  publish(connection: RoomConnection, microphoneOn: () => boolean): Promise<void>
  /** The same into a new room; the camera stays open. */
  republish(connection: RoomConnection, microphoneOn: () => boolean): Promise<void>
  watch(connection: RoomConnection, hostId: string): Promise<void>
  /** Leaves the room alone, which the others see at once. `republish` leads back. */
  leaveRoom(): Promise<void>
  setMicrophone(on: boolean): Promise<void>
  flipCamera(): Promise<void>
  /** Lets a viewer be seen and heard, too, as the guest with this id. Settles when they are. */
  goOnAir(guestId: string, sends: { camera: boolean; microphone: boolean }): Promise<void>
  /** For a muted guest. Who only turns it off keeps the device: the browser may ask before it opens it again. */
  closeMicrophone(): void
  /** The guest only watches again. Camera and microphone are free at once. */
  leaveAir(): void
  /** Switches the camera of a guest. */
  setCamera(on: boolean): Promise<void>
}

/** Whether the stream comes from a room, where viewers can go on air. Playlists only play. */
export const isRoomMedia = (media: WatchedMedia): media is LiveMedia => 'goOnAir' in media
