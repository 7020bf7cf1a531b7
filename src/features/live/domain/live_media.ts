import type { OwnMedia } from '@/core/livekit/own_media'
import type { RoomConnection } from '@/core/livekit/room_connection'
import type { PlayerVideo, RoomVideo } from '@/core/livekit/room_video'

/**
 * 'network': the line to the room is lost. 'ended': there is no such room any more, or not for us. Of playlists,
 * 'stalled': nothing more comes of it; 'unreadable': the phone does not understand what comes.
 */
export type LiveDrop = 'network' | 'ended' | 'stalled' | 'unreadable'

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

/** The room of one stream, for one role: who hosts publishes, who watches joins. Whatever fails is a `LiveMediaException`. */
export interface LiveMedia extends WatchedMedia {
  readonly isRoomConnected: boolean
  /** Shows hosts their own picture. */
  show(own: OwnMedia): void
  /** Brings what the host sends into this room, and out of the last one. A failed attempt leaves no room behind. */
  publish(connection: RoomConnection): Promise<void>
  watch(connection: RoomConnection, hostId: string): Promise<void>
  /** Leaves the room alone, which the others see at once. `publish` leads back. */
  leaveRoom(): Promise<void>
  /** Lets a viewer be seen and heard, too, as the guest with this id. Settles when they are. */
  goOnAir(guestId: string, own: OwnMedia): Promise<void>
  /** The guest only watches again. Camera and microphone are free at once. */
  leaveAir(): void
}

/** Whether the stream comes from a room, where viewers can go on air. Playlists only play. */
export const isRoomMedia = (media: WatchedMedia): media is LiveMedia => 'goOnAir' in media
