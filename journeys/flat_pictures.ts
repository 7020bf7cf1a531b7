import type { Size } from '@/platform/photos/photo_edit'

/** A picture of one colour, in 34 bytes, whatever its size. */
export function flatWebp({ width, height }: Size): Buffer {
  const file = Buffer.from('524946461a000000574542505650384c0d0000002f00000000285e918bd2ff020000', 'hex')
  file.writeUInt32LE(((height - 1) << 14) | (width - 1), 21)
  return file
}

/** Browsers believe this note: that a photo of 7120 by 7120 pixels has 712 by 712, which are ten times finer. */
const smallness = Buffer.from(
  [
    '45786966000049492a000800000004001a010500010000005c0000001b010500010000005c0000002801030001000000',
    '0200000069870400010000003e00000000000000020002a0040001000000c802000003a0040001000000c80200000000',
    '0000d002000001000000',
  ].join(''),
  'hex',
)

/**
 * A grey photo. Cameras write theirs line by line; others first become whole, and then fine. Such a one here says that
 * it is small.
 */
export function flatJpeg({ width, height }: Size, order: 'by lines' | 'as a whole'): Buffer {
  const [isWhole, blocks] = [order === 'as a whole', Math.ceil(width / 8) * Math.ceil(height / 8)]
  const part = (mark: number, ...content: number[]) => [0xff, mark, 0, content.length + 2, ...content]
  const number = (value: number) => [value >> 8, value & 255]
  const code = [1, ...new Array(15).fill(0), 0]
  return Buffer.from([
    ...[0xff, 0xd8, ...(isWhole ? part(0xe1, ...smallness) : [])],
    ...part(0xdb, 0, ...new Array(64).fill(1)),
    ...part(isWhole ? 0xc2 : 0xc0, 8, ...number(height), ...number(width), 1, 1, 0x11, 0),
    ...part(0xc4, 0, ...code, 0x10, ...code),
    ...part(0xda, 1, 1, 0, 0, isWhole ? 0 : 63, 0),
    ...new Uint8Array(Math.ceil((blocks * (isWhole ? 1 : 2)) / 8)),
    ...[0xff, 0xd9],
  ])
}
