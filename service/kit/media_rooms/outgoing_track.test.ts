/*
 * Checks with random runs that an OutgoingTrack joins three sizes of one picture into a single
 * unbroken stream. Three incoming streams with unrelated numbers and clocks feed a PublishedTrack,
 * whose copy writes to a wire that merely collects packets. Each run switches sizes at random,
 * with key frames somewhere in between, and then compares each collected packet with the one
 * before it.
 */
import { TrackInfo, TrackSource, TrackType } from '@livekit/protocol'
import { array, assert, constantFrom, integer, property, record, tuple } from 'fast-check'
import { expect, test } from 'vitest'
import { IncomingStream } from './incoming_stream'
import { OutgoingTrack } from './outgoing_track'
import { PublishedTrack } from './published_track'
import type { Section } from './sdp'

const vp8 = { name: 'vp8', payload: 96, format: '' }
const section: Section = {
  ...{ mid: '0', kind: 'video', trackId: '', sources: [], codecs: [vp8], midExtension: 1, sizeExtension: 2 },
  ...{ sends: true, receives: false, isStopped: false },
  media: { type: 'video', port: 9, protocol: '', payloads: '', rtp: [], fmtp: [] },
}

/** One packet of a picture, as a phone numbers it. */
function packetOf(number: number, time: number, picture: number, isKeyFrame: boolean) {
  const packet = Buffer.alloc(12 + 8)
  // Version 2 without a marker, and payload type 0x60, which is the 96 of the vp8 codec above.
  packet.writeUInt16BE(0x8060, 0)
  packet.writeUInt16BE(number & 0xffff, 2)
  packet.writeUInt32BE(time >>> 0, 4)
  // The VP8 descriptor: a picture starts here and its number follows. The top bit of the next two
  // bytes says that this number has 15 bits.
  packet.writeUInt16BE(0x9080, 12)
  packet.writeUInt16BE(0x8000 | (picture & 0x7fff), 14)
  packet[16] = isKeyFrame ? 0 : 1
  return packet
}

/** The next number, where numbers have so many bits. */
const after = (number: number, bits: number) => (number + 1) % 2 ** bits

test('a picture that changes its size is numbered as one, also where the numbers begin anew', () => {
  // Starts lie just below the limits of 16 and 15 bits, so a few dozen packets carry them past
  // zero.
  const start = record({
    number: integer({ min: 65_500, max: 65_535 }),
    picture: integer({ min: 32_740, max: 32_767 }),
  })
  const changes = array(record({ size: constantFrom(0, 1, 2), packets: integer({ min: 0, max: 40 }) }), {
    maxLength: 12,
  })
  assert(
    property(tuple(start, start, start), changes, (starts, wishes) => {
      // Copied because the counters run on during the test, while fast-check may use the generated
      // values again.
      const sizes = starts.map(each => ({ ...each }))
      const sent: Buffer[] = []
      const wire = { isConnected: true, sendRtp: (each: Buffer) => sent.push(each), sendRtcp: () => {} }
      const track = new PublishedTrack(
        new TrackInfo({ sid: 'TR', type: TrackType.VIDEO, source: TrackSource.CAMERA }),
        'PA',
        section,
      )
      const streams = sizes.map((_, size) => new IncomingStream(size, size, wire))
      for (const each of streams) track.streams.set(each.size, each)
      const outgoing = new OutgoingTrack(track, wire)
      // Without a section and a payload type, forward drops what it gets.
      outgoing.mid = '0'
      outgoing.payloadFor = () => 100

      let clock = 0
      const come = (isKeyFrame: boolean) => {
        clock += 3000
        // The clocks of the sizes lie 7e8 ticks apart, so a switch that kept the incoming time
        // would leap far beyond the limit checked below.
        for (const [size, at] of sizes.entries())
          track.receive(streams[size]!, packetOf(at.number++, clock + size * 7e8, at.picture++, isKeyFrame))
      }
      come(true)
      for (const { size, packets } of wishes) {
        outgoing.size = size
        outgoing.steer()
        // The wanted size begins with its next key frame: until then the old one goes on.
        for (let i = 0; i < packets; i++) come(i === packets >> 1)
      }
      for (const [i, packet] of sent.entries()) {
        const last = sent[i - 1]
        if (!last) continue
        expect(packet.readUInt16BE(2)).toBe(after(last.readUInt16BE(2), 16))
        expect(packet.readUInt16BE(14) & 0x7fff).toBe(after(last.readUInt16BE(14) & 0x7fff, 15))
        // Less than a second at 90 kHz. A step back fails too, as it wraps to a huge number: -1
        // becomes 4294967295.
        expect((packet.readUInt32BE(4) - last.readUInt32BE(4)) >>> 0).toBeLessThan(90_000)
      }
      // One packet is due per tick. There can be more: on a change from size 0 to 1, the old
      // stream sends first and the new one begins in the same tick.
      expect(sent.length, 'it never stands still').toBeGreaterThanOrEqual(clock / 3000)
    }),
  )
})
