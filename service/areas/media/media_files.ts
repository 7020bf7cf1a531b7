/*
 * Reads the picture size, and for videos the duration, from the content of a file. Video goes
 * through mediabunny, while any other declared type is read as WebP straight from its header
 * bytes.
 */
import { BufferSource, Input, MP4 } from 'mediabunny'

export interface Measured {
  width: number
  height: number
  durationMs?: number
}

function measurePhoto(file: Buffer): Measured | undefined {
  if (file.toString('latin1', 0, 4) !== 'RIFF' || file.toString('latin1', 8, 12) !== 'WEBP') return undefined
  // The first chunk names the WebP variant, and each variant keeps its size elsewhere.
  switch (file.toString('latin1', 12, 16)) {
    case 'VP8 ':
      // The lower 14 bits are the size; the two above them hold a scaling hint.
      return { width: file.readUInt16LE(26) & 0x3fff, height: file.readUInt16LE(28) & 0x3fff }
    case 'VP8L': {
      // Two 14-bit numbers in a row, each one less than the size: 639 and 479 mean 640 by 480.
      const sizes = file.readUInt32LE(21)
      return { width: (sizes & 0x3fff) + 1, height: ((sizes >>> 14) & 0x3fff) + 1 }
    }
    case 'VP8X':
      return { width: file.readUIntLE(24, 3) + 1, height: file.readUIntLE(27, 3) + 1 }
  }
  return undefined
}

async function measureVideo(file: Buffer): Promise<Measured | undefined> {
  const input = new Input({ source: new BufferSource(new Uint8Array(file)), formats: [MP4] })
  const track = await input.getPrimaryVideoTrack()
  if (!track) return undefined
  return {
    width: await track.getDisplayWidth(),
    height: await track.getDisplayHeight(),
    durationMs: Math.round(1000 * (await input.computeDuration(undefined, { metadataOnly: true }))),
  }
}

/** What the file itself says about its picture; undefined for another kind of file, and for a damaged one. */
export async function measure(file: Buffer, mimeType: string): Promise<Measured | undefined> {
  try {
    return mimeType === 'video/mp4' ? await measureVideo(file) : measurePhoto(file)
  } catch {
    // A file cut short ends up here too, because reading past the end of a buffer throws.
    return undefined
  }
}
