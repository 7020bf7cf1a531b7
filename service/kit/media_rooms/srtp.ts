// SRTP and SRTCP with AES-128-GCM (RFC 3711, RFC 7714) over whole packets.
import { createCipheriv, createDecipheriv } from 'node:crypto'

/**
 * GCM adds this many bytes to each packet, and an opened packet is shorter by as many.
 */
const tagLength = 16
/**
 * The top bit of the index that ends an SRTCP packet: it says that the body is encrypted.
 */
const encrypted = 0x80000000

/** The keys of one direction: seals or opens the packets that go there. */
export class SrtpKeys {
  readonly #rtpKey: Buffer
  readonly #rtpSalt: Buffer
  readonly #rtcpKey: Buffer
  readonly #rtcpSalt: Buffer
  /**
   * The last number and the count of wraps for each source id. Packets carry only the 16-bit
   * number, so both ends have to count the wraps for themselves.
   */
  readonly #counters = new Map<number, { wraps: number; number: number }>()
  #rtcpIndex = 0

  constructor(masterKey: Buffer, masterSalt: Buffer) {
    const derive = (label: number, length: number) => {
      // The salt fills the first bytes of the counter block and the label is mixed into byte 7.
      // Encrypting zeros then gives the bare key stream, which becomes the key.
      const start = Buffer.alloc(16)
      masterSalt.copy(start)
      start[7]! ^= label
      return createCipheriv('aes-128-ctr', masterKey, start).update(Buffer.alloc(length))
    }
    // The labels tell the four results apart. Labels 1 and 4 belong to separate authentication
    // keys, which GCM does not need.
    this.#rtpKey = derive(0, 16)
    this.#rtpSalt = derive(2, 12)
    this.#rtcpKey = derive(3, 16)
    this.#rtcpSalt = derive(5, 12)
  }

  sealRtp(packet: Buffer, headerLength: number): Buffer {
    const cipher = createCipheriv('aes-128-gcm', this.#rtpKey, this.#rtpStart(packet))
    const header = packet.subarray(0, headerLength)
    // The header stays readable but is covered by the tag, so a changed header fails to open.
    cipher.setAAD(header)
    const body = cipher.update(packet.subarray(headerLength))
    cipher.final()
    return Buffer.concat([header, body, cipher.getAuthTag()])
  }

  /** Throws when the packet was not made with these keys. */
  openRtp(packet: Buffer, headerLength: number): Buffer {
    const end = packet.length - tagLength
    const decipher = createDecipheriv('aes-128-gcm', this.#rtpKey, this.#rtpStart(packet))
    const header = packet.subarray(0, headerLength)
    decipher.setAAD(header)
    decipher.setAuthTag(packet.subarray(end))
    const body = decipher.update(packet.subarray(headerLength, end))
    // The tag is checked here, so the body must not be passed on before this call.
    decipher.final()
    return Buffer.concat([header, body])
  }

  sealRtcp(packet: Buffer): Buffer {
    const index = Buffer.alloc(4)
    index.writeUInt32BE((this.#rtcpIndex | encrypted) >>> 0)
    const header = packet.subarray(0, 8)
    // The index grows with each packet, because GCM must never use the same start twice with one
    // key. The trailer above carries the same index, with the top bit added.
    const start = this.#rtcpStart(packet, this.#rtcpIndex++)
    const cipher = createCipheriv('aes-128-gcm', this.#rtcpKey, start)
    cipher.setAAD(Buffer.concat([header, index]))
    const body = cipher.update(packet.subarray(8))
    cipher.final()
    return Buffer.concat([header, body, cipher.getAuthTag(), index])
  }

  openRtcp(packet: Buffer): Buffer {
    // The index stands at the very end, behind the tag, and the start is worked out from it
    // without the top bit.
    const index = packet.subarray(-4)
    const end = packet.length - 4 - tagLength
    const header = packet.subarray(0, 8)
    const start = this.#rtcpStart(packet, index.readUInt32BE() & 0x7fffffff)
    const decipher = createDecipheriv('aes-128-gcm', this.#rtcpKey, start)
    decipher.setAAD(Buffer.concat([header, index]))
    decipher.setAuthTag(packet.subarray(end, end + tagLength))
    const body = decipher.update(packet.subarray(8, end))
    decipher.final()
    return Buffer.concat([header, body])
  }

  /**
   * Mixes source id, wraps and number into the salt, so that each packet of a source has a start
   * of its own.
   */
  #rtpStart(packet: Buffer): Buffer {
    const start = Buffer.from(this.#rtpSalt)
    const number = packet.readUInt16BE(2)
    const source = packet.readUInt32BE(8)
    mix(start, 2, source)
    mix(start, 6, this.#wrapsAt(source, number))
    start[10]! ^= number >> 8
    start[11]! ^= number & 0xff
    return start
  }

  #rtcpStart(packet: Buffer, index: number): Buffer {
    const start = Buffer.from(this.#rtcpSalt)
    mix(start, 2, packet.readUInt32BE(4))
    mix(start, 8, index)
    return start
  }

  /** How often the 16 bits of this source's numbering have wrapped at this packet. */
  #wrapsAt(source: number, number: number): number {
    const last = this.#counters.get(source)
    if (!last) {
      this.#counters.set(source, { wraps: 0, number })
      return 0
    }
    // Less than half the range ahead counts as newer: after 65534, number 1 is 3 ahead.
    const isAhead = ((number - last.number) & 0xffff) < 0x8000
    // A late packet leaves the counter alone. If 65535 comes after the wrap to 1, it still belongs
    // to the round before.
    if (!isAhead) return number > last.number ? Math.max(0, last.wraps - 1) : last.wraps
    // A newer packet with a smaller number means a wrap, as when 1 follows 65534.
    if (number < last.number) last.wraps++
    last.number = number
    return last.wraps
  }
}

/**
 * Changes the buffer in place, which is why callers hand in a copy of the salt.
 */
function mix(buffer: Buffer, at: number, value: number) {
  buffer.writeUInt32BE((buffer.readUInt32BE(at) ^ value) >>> 0, at)
}
