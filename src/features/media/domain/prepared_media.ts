/** A file of this phone. It is gone with the last reference to its content: nobody has to delete it. */
export interface LocalFile {
  readonly content: Blob
  readonly width: number
  readonly height: number
}

/** A photo or a video in the form in which it is sent. */
export interface PreparedMedia {
  readonly kind: 'image' | 'video'
  readonly file: LocalFile
  /** The hash of the file's content, in 64 lower-case hexadecimal digits. */
  readonly sha256: string
  /** Only what stands in lists has these two: an avatar is small enough itself. */
  readonly thumbnail?: LocalFile
  readonly blurhash?: string
  /** Only for a video. */
  readonly durationMs?: number
}
