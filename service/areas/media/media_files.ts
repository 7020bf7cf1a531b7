export interface Measured {
  width: number
  height: number
  durationMs?: number
}

function measurePhoto(file: Buffer): Measured | undefined {
  if (file.toString('latin1', 0, 4) !== 'RIFF' || file.toString('latin1', 8, 12) !== 'WEBP') return undefined
  switch (file.toString('latin1', 12, 16)) {
    case 'VP8 ':
      return { width: file.readUInt16LE(26) & 0x3fff, height: file.readUInt16LE(28) & 0x3fff }
    case 'VP8L': {
      const sizes = file.readUInt32LE(21)
      return { width: (sizes & 0x3fff) + 1, height: ((sizes >>> 14) & 0x3fff) + 1 }
    }
    case 'VP8X':
      return { width: file.readUIntLE(24, 3) + 1, height: file.readUIntLE(27, 3) + 1 }
  }
  return undefined
}

/** The boxes of an MP4 file that lie directly in this piece of it. */
function boxesOf(piece: Buffer) {
  const boxes: { type: string; content: Buffer }[] = []
  for (let start = 0; start + 8 <= piece.length; ) {
    const isLong = piece.readUInt32BE(start) === 1
    const length = isLong ? Number(piece.readBigUInt64BE(start + 8)) : piece.readUInt32BE(start)
    const end = length === 0 ? piece.length : start + length
    const head = isLong ? 16 : 8
    if (end < start + head) break
    const type = piece.toString('latin1', start + 4, start + 8)
    boxes.push({ type, content: piece.subarray(start + head, end) })
    start = end
  }
  return boxes
}

function measureVideo(file: Buffer): Measured | undefined {
  let durationMs: number | undefined
  let picture: Measured | undefined
  const moov = boxesOf(file).find(each => each.type === 'moov')
  for (const { type, content } of boxesOf(moov?.content ?? Buffer.alloc(0))) {
    if (type === 'mvhd') {
      const isLong = content[0] === 1
      const length = isLong ? Number(content.readBigUInt64BE(24)) : content.readUInt32BE(16)
      durationMs = Math.round((length * 1000) / content.readUInt32BE(isLong ? 20 : 12))
    }
    const track = type === 'trak' && boxesOf(content).find(each => each.type === 'tkhd')?.content
    if (!track) continue
    const [width, height] = [8, 4].map(fromEnd => track.readUInt32BE(track.length - fromEnd) / 65_536)
    // A phone that was held upright turns the picture by a note.
    const isTurned = track.readInt32BE(track.length - 44) === 0
    if (width && height) picture = isTurned ? { width: height, height: width } : { width, height }
  }
  return picture && durationMs !== undefined ? { ...picture, durationMs } : undefined
}

const measures: Record<string, (file: Buffer) => Measured | undefined> = {
  'image/webp': measurePhoto,
  'video/mp4': measureVideo,
}

/** What the file itself says about its picture; undefined for another kind of file, and for a damaged one. */
export function measure(file: Buffer, mimeType: string): Measured | undefined {
  try {
    return measures[mimeType]?.(file)
  } catch (error) {
    if (error instanceof RangeError) return undefined
    throw error
  }
}
