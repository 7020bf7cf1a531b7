/** A picture of this folder. `file` is its path from here; `blurhash` stands in for it until it is loaded. */
interface Picture {
  file: string
  width: number
  height: number
  blurhash: string
}

export interface Portrait extends Picture {
  looks: 'woman' | 'man'
}

export interface Photo extends Picture {
  caption: { en: string; ru: string }
}

export interface Clip extends Picture {
  durationMs: number
  /** The path of its first picture. */
  poster: string
  caption: { en: string; ru: string }
}

/** Somebody's voice. `file` is its path from here. */
export interface Note {
  file: string
  durationMs: number
  /** How loud it is along its way, from 0 to 255. Not every phone tells. */
  waveform?: number[]
}

/** What people lay under their clips. `file` is its path from here. */
export interface Tune {
  file: string
  durationMs: number
}

/** What somebody sends into a media room. `file` is its path from here. */
export interface Talk {
  file: string
  /** The path of the same for playlists. */
  film: string
}
