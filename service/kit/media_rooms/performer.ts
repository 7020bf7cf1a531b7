/*
 * Plays a recording into a participant as if a phone were sending it. It announces the tracks,
 * hands over a made-up offer, and then a timer turns the recorded moments into RTP packets and
 * gives them straight to the participant's publishing, with no network between. Announcing comes
 * before the offer, because a section is matched to a track that was already announced.
 */
import { AddTrackRequest, SessionDescription, TrackType } from '@livekit/protocol'
import { type Participant, sources } from './participant'
import type { Source } from './pass'
import type { Recording } from './recording'

const stepMs = 10
const mostBytes = 1100

/**
 * The id is the RTP source id. It stands in the offer and in each packet, so that a packet can be
 * matched to its track.
 */
const tracks = {
  microphone: {
    type: TrackType.AUDIO,
    kind: 'audio',
    id: 1,
    payload: 111,
    codec: 'opus/48000/2',
    rate: 48_000,
  },
  camera: { type: TrackType.VIDEO, kind: 'video', id: 2, payload: 96, codec: 'VP8/90000', rate: 90_000 },
}

/** An offer such as a phone makes. The tracks are named after their sources. */
const offerOf = (sent: readonly Source[]) =>
  [
    'v=0',
    ...sent.flatMap(each => {
      const { kind, id, payload, codec } = tracks[each]
      return [
        `m=${kind} 9 UDP/TLS/RTP/SAVPF ${payload}`,
        `a=mid:${each}`,
        `a=msid:- ${each}`,
        'a=sendonly',
        `a=rtpmap:${payload} ${codec}`,
        `a=ssrc:${id} cname:-`,
      ]
    }),
  ].join('\r\n')

/** Sends a recording over and over, as the phone of this participant would, for as long as they are there. */
export function perform(participant: Participant, recording: Recording, sent: readonly Source[]) {
  const { moments, seconds, width, height } = recording
  const { publishing } = participant
  for (const each of sent)
    publishing.announce(
      new AddTrackRequest({ cid: each, type: tracks[each].type, source: sources[each], width, height }),
    )
  participant.answer(new SessionDescription({ type: 'offer', sdp: offerOf(sent) }))

  const numbers = { microphone: 0, camera: 0 }
  const packetOf = (source: Source, time: number, isLast: boolean, ...content: Buffer[]) => {
    const { id, payload, rate } = tracks[source]
    const header = Buffer.alloc(12)
    header[0] = 0x80
    header[1] = payload | (isLast ? 0x80 : 0)
    header.writeUInt16BE(numbers[source]++ & 0xffff, 2)
    // Wraps to 32 bits, as RTP times do; a larger number would make the write throw.
    header.writeUInt32BE(Math.round(time * rate) >>> 0, 4)
    header.writeUInt32BE(id, 8)
    return Buffer.concat([header, ...content])
  }
  const send = (source: Source, time: number, data: Buffer) => {
    if (source === 'microphone') return publishing.receive(packetOf(source, time, false, data))
    // A picture of 2500 bytes goes out as 1100, 1100 and 300. Only the first piece has the
    // descriptor bit for a start, and only the last has the marker bit.
    for (let at = 0; at < data.length; at += mostBytes) {
      const descriptor = Buffer.from([at === 0 ? 0x10 : 0])
      const isLast = at + mostBytes >= data.length
      publishing.receive(packetOf(source, time, isLast, descriptor, data.subarray(at, at + mostBytes)))
    }
  }

  const start = performance.now()
  let next = 0
  const timer = setInterval(() => {
    if (participant.isGone) return clearInterval(timer)
    for (;;) {
      const { source, time, data } = moments[next % moments.length]!
      // Time runs on across rounds: with 300 moments in 10 seconds, a count of 301 plays moment 1
      // again, 10 seconds after its first time.
      const due = time + Math.floor(next / moments.length) * seconds
      if (start + due * 1000 > performance.now()) return
      next++
      if (sent.includes(source)) send(source, due, data)
    }
  }, stepMs)
}
