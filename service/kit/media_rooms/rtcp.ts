// The few messages about media that whoever forwards it has to understand and to send.

const senderReport = 200
const receiverReport = 201
const transportFeedback = 205
const payloadFeedback = 206

type Feedback =
  | { kind: 'key frame'; source: number }
  | { kind: 'lost'; source: number; numbers: number[] }
  | { kind: 'clock'; source: number; report: Buffer }

/**
 * Walks through a compound packet, in which several messages stand one after the other. Types that
 * are not known here are skipped by their length.
 */
export function readFeedback(compound: Buffer): Feedback[] {
  const found: Feedback[] = []
  for (let at = 0; at + 8 <= compound.length; ) {
    const format = compound[at]! & 31
    const type = compound[at + 1]
    // The length field counts 32-bit words without the first one, so a value of 2 means 12 bytes.
    const end = at + 4 + 4 * compound.readUInt16BE(at + 2)
    const about = (place: number) => compound.readUInt32BE(at + place)
    if (type === senderReport)
      found.push({ kind: 'clock', source: about(4), report: compound.subarray(at, at + 28) })
    if (type === payloadFeedback && format === 1) found.push({ kind: 'key frame', source: about(8) })
    // A full intra request names its source in its entry, four bytes further on than a picture
    // loss indication does.
    if (type === payloadFeedback && format === 4) found.push({ kind: 'key frame', source: about(12) })
    if (type === transportFeedback && format === 1) {
      const numbers: number[] = []
      for (let entry = at + 12; entry < end; entry += 4) {
        const first = compound.readUInt16BE(entry)
        const more = compound.readUInt16BE(entry + 2)
        numbers.push(first)
        // Each bit stands for one of the 16 numbers after the first, also across the wrap: 65535
        // with bits 0 and 2 set gives 65535, 0 and 2.
        for (let bit = 0; bit < 16; bit++) if (more & (1 << bit)) numbers.push((first + bit + 1) & 0xffff)
      }
      found.push({ kind: 'lost', source: about(8), numbers })
    }
    at = end
  }
  return found
}

function message(type: number, format: number, ...words: number[]): Buffer {
  const packet = Buffer.alloc(4 + 4 * words.length)
  // The shift by 24 sets the sign bit, so the result is made unsigned before it is written.
  packet.writeUInt32BE((((0x80 | format) << 24) | (type << 16) | words.length) >>> 0)
  for (const [i, word] of words.entries()) packet.writeUInt32BE(word >>> 0, 4 + 4 * i)
  return packet
}

/** The sender of our messages: this side has no media of its own, so any id will do. */
const nobody = 1

export const keyFrameWanted = (source: number) => message(payloadFeedback, 1, nobody, source)

/**
 * Each number gets an entry of its own, in the upper half of the word; the bits for following
 * numbers stay empty.
 */
export const resendWanted = (source: number, numbers: number[]) =>
  message(transportFeedback, 1, nobody, source, ...numbers.map(each => each * 0x10000))

/** Tells a sender how much it may send: with this, it soon sends the best picture. */
export function bitrateAllowed(sources: number[], bitsPerSecond: number): Buffer {
  // The rate has to fit into 18 bits and a power of two: 8,000,000 gives exponent 5 and mantissa
  // 250,000.
  const exponent = Math.max(0, Math.ceil(Math.log2(bitsPerSecond / 0x3ffff)))
  const mantissa = Math.floor(bitsPerSecond / 2 ** exponent)
  const name = Buffer.from('REMB').readUInt32BE()
  // Multiplies instead of shifting, so that the sum stays positive.
  const word = sources.length * 2 ** 24 + exponent * 2 ** 18 + mantissa
  return message(payloadFeedback, 15, nobody, 0, name, word, ...sources)
}

export interface Reception {
  source: number
  lostShare: number
  lost: number
  highest: number
  lastReport: number
  delay: number
}

/**
 * The number of blocks goes into the five format bits, so callers may pass 31 at most. The share
 * of loss becomes a byte: 0.25 gives 64, and the cap at 0.99 keeps a full loss at 253 instead of
 * overflowing to 256.
 */
export const received = (blocks: Reception[]) =>
  message(
    receiverReport,
    blocks.length,
    nobody,
    ...blocks.flatMap(each => [
      each.source,
      Math.floor(Math.min(each.lostShare, 0.99) * 256) * 2 ** 24 + (each.lost & 0xffffff),
      each.highest,
      0,
      each.lastReport,
      each.delay,
    ]),
  )
