/** 'refused': the address gives no video. 'lost': no more of it. 'unreadable': the phone does not understand it. */
export type VideoProblem = 'refused' | 'lost' | 'unreadable'

/** What there is to know of a player at this moment; times in seconds. */
export interface VideoFacts {
  readonly position: number
  /** 0 until it is known. */
  readonly duration: number
  /** How far it could play without the network. */
  readonly bufferedTo: number
  readonly isPlaying: boolean
  /** The player would play, but nothing comes. */
  readonly isWaiting: boolean
  readonly hasEnded: boolean
  /** Whether there is a frame to show. */
  readonly hasPicture: boolean
  readonly problem: VideoProblem | undefined
  /** How many frames were shown. A player may tell that time goes on while its picture stands still. */
  readonly frames: number
}

/** One of the phone's few video players. It plays one source after the other. */
export interface VideoPlayer {
  readonly facts: VideoFacts
  /** Hears of every change of the facts until the returned function is called. */
  listen(heard: () => void): () => void
  /** Loads a video, but only little of it until it is to play. */
  load(url: string, at?: number): void
  /** Loads a live stream, which plays from the present on. */
  loadPlaylist(url: string): void
  /** Starts over at the end. */
  setLoop(loops: boolean): void
  /** The phone may refuse, and then it is paused: that is no failure. */
  play(): void
  pause(): void
  seek(position: number): void
  /** Goes to the present of a live stream after a pause: no player does so by itself. */
  seekPresent(): void
  /** Without sound the video plays on silently. */
  setSound(on: boolean): void
  /** For the phone's own floating window. */
  readonly element: HTMLVideoElement
  /** Moves the picture into this element. */
  showIn(place: HTMLElement): void
  /** Takes the picture away and ends every download. */
  release(): void
}
