export const soundRate = 48_000

/** A small file that holds a stretch of sound, and what surrounds it there. Times in seconds. */
export interface SoundExcerpt {
  readonly file: ArrayBuffer
  /** How long the file is: whole packets, so a little more than the stretch. */
  readonly full: number
  /** What comes before the stretch; less than nothing when the sound begins later. */
  readonly skip: number
  readonly length: number
}

/** Exactly the stretch. It fails when the phone cannot read the sound. */
export async function decodeExcerpt({ file, full, skip, length }: SoundExcerpt): Promise<AudioBuffer> {
  const decoded = await new OfflineAudioContext(2, 1, soundRate).decodeAudioData(file)
  // Some decoders leave out their first packets, which they need to get going.
  const missing = full === 0 ? 0 : Math.max(0, full - decoded.duration)
  const from = Math.round((skip - missing) * soundRate)
  const stretch = new AudioBuffer({
    numberOfChannels: decoded.numberOfChannels,
    length: Math.max(1, Math.round(length * soundRate)),
    sampleRate: soundRate,
  })
  for (let channel = 0; channel < decoded.numberOfChannels; channel++)
    stretch.copyToChannel(
      decoded.getChannelData(channel).subarray(Math.max(0, from)),
      channel,
      Math.max(0, -from),
    )
  return stretch
}
