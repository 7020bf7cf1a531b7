import type { VideoPlayer } from '@/platform/video/video_player'

/** A picture that any video element can show: the media client's tracks are such. */
interface PictureTrack {
  attach(element: HTMLMediaElement): HTMLMediaElement
  detach(element: HTMLMediaElement): HTMLMediaElement
}

/** One picture of a media room, for `RoomVideoView`. */
export interface RoomVideo {
  readonly track: PictureTrack
  /** True for one's own camera, while it looks at its owner. */
  readonly mirrored: boolean
  /** True for one's own camera, while it turns. */
  readonly hidden: boolean
}

/** A video from a player, whose picture is in one place at a time: the last that has asked for it. */
export interface PlayerVideo {
  readonly player: Pick<VideoPlayer, 'element' | 'showIn'>
}
