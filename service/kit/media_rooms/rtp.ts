/** Whether a packet's 16-bit number comes after another, also across a wrap. */
export const isNewer = (number: number, than: number) => ((number - than) & 0xffff) < 0x8000

export function headerLengthOf(packet: Buffer): number {
  const fixed = 12 + 4 * (packet[0]! & 0x0f)
  return packet[0]! & 0x10 ? fixed + 4 + 4 * packet.readUInt16BE(fixed + 2) : fixed
}

/** What the header's extensions say, by their ids in the offer. */
export function extensionsOf(packet: Buffer): Map<number, string> {
  const found = new Map<number, string>()
  if (!(packet[0]! & 0x10)) return found
  let at = 12 + 4 * (packet[0]! & 0x0f)
  const hasShortHeads = packet.readUInt16BE(at) === 0xbede
  const end = at + 4 + 4 * packet.readUInt16BE(at + 2)
  for (at += 4; at < end; ) {
    const head = packet[at]!
    if (head === 0) {
      at++
      continue
    }
    const length = hasShortHeads ? (head & 0x0f) + 1 : packet[at + 1]!
    at += hasShortHeads ? 1 : 2
    found.set(hasShortHeads ? head >> 4 : head, packet.toString('latin1', at, at + length))
    at += length
  }
  return found
}

/** Whether a picture begins here that needs none before it. */
export function beginsKeyFrame(codec: string, payload: Buffer): boolean {
  if (payload.length < 4) return false
  const first = payload[0]!
  if (codec === 'vp8') {
    const { isStart, length } = vp8Descriptor(payload)
    return isStart && (payload[length]! & 1) === 0
  }
  if (codec === 'vp9') {
    const layerAt = first & 0x80 ? (payload[1]! & 0x80 ? 3 : 2) : 1
    const [isDependent, hasLayers, isStart] = [first & 0x40, first & 0x20, first & 0x08]
    return !isDependent && !!isStart && (!hasLayers || ((payload[layerAt]! >> 1) & 7) === 0)
  }
  const type = first & 31
  if (type === 24) return (payload[3]! & 31) === 7
  if (type === 28) return !!(payload[1]! & 0x80) && (payload[1]! & 31) === 5
  return type === 7 || type === 5
}

/** Where the payload of VP8 begins, and where its descriptor counts pictures and base layers (0: it doesn't). */
export function vp8Descriptor(payload: Buffer) {
  const isStart = (payload[0]! & 0x17) === 0x10
  let length = 1
  let pictureAt = 0
  let baseLayerAt = 0
  if (payload[0]! & 0x80) {
    const flags = payload[length++]!
    if (flags & 0x80) {
      pictureAt = length
      length += payload[length]! & 0x80 ? 2 : 1
    }
    if (flags & 0x40) baseLayerAt = length++
    if (flags & 0x30) length++
  }
  return { isStart, length, pictureAt, baseLayerAt }
}
