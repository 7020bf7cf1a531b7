// What a client offers, and the answer to it. The client always offers: this side only ever answers.
import { type MediaDescription, parse } from 'sdp-transform'
import type { IceCredentials } from './media_peer'

export interface Codec {
  name: string
  payload: number
  format: string
}

/** One media section of an offer, as far as it matters here. */
export interface Section {
  mid: string
  kind: 'audio' | 'video' | 'application'
  sends: boolean
  receives: boolean
  isStopped: boolean
  /** Empty in Firefox, whose sections name other ids than its tracks have. */
  trackId: string
  /** Empty where a picture comes in several sizes: there the packets tell which one they belong to. */
  sources: number[]
  codecs: Codec[]
  /** The ids of the header extensions that name section and size. */
  midExtension: number
  sizeExtension: number
  media: MediaDescription
}

/** What goes out in a section, or the codec in which the client is to send there. */
export interface Plan {
  track?: { source: number; publisherId: string; id: string }
  codec?: string
}

export interface Transport {
  ice: IceCredentials
  fingerprint: string
  addresses: readonly string[]
  port: number
}

const codecs = ['opus', 'vp8', 'vp9', 'h264']
const feedback = ['nack', 'nack pli', 'ccm fir', 'goog-remb']
const midUri = 'urn:ietf:params:rtp-hdrext:sdes:mid'
const sizeUri = 'urn:ietf:params:rtp-hdrext:sdes:rtp-stream-id'

export function readOffer(sdp: string): { iceName: string; sections: Section[] } {
  const session = parse(sdp)
  return {
    iceName: String(session.media[0]?.iceUfrag ?? session.iceUfrag),
    sections: session.media.map(sectionOf),
  }
}

function sectionOf(media: MediaDescription): Section {
  const extension = (uri: string) => media.ext?.find(each => each.uri === uri)?.value ?? 0
  const direction = media.direction ?? 'sendrecv'
  const known = (media.rtp ?? []).filter(each => codecs.includes(each.codec.toLowerCase()))
  return {
    mid: String(media.mid),
    kind: media.type as Section['kind'],
    sends: direction.startsWith('send'),
    receives: direction.includes('recv'),
    // Firefox gives port 0 also to sections that only share the connection of the first one.
    isStopped: media.port === 0 && !media.bundleOnly,
    trackId: media.msid?.[0]?.appdata ?? '',
    sources: media.simulcast ? [] : [...new Set(media.ssrcs?.map(each => Number(each.id)) ?? [])],
    codecs: known.map(({ codec, payload }) => ({
      name: codec.toLowerCase(),
      payload,
      format: media.fmtp.find(each => each.payload === payload)?.config ?? '',
    })),
    midExtension: extension(midUri),
    sizeExtension: extension(sizeUri),
    media,
  }
}

/** The payload number under which a section takes packets of a codec that another client sent. */
export function payloadIn(section: Section, codec: Codec): number | undefined {
  const keyOf = ({ name, format }: Codec) =>
    [name, ...(format.match(/profile-id=\d+|profile-level-id=\w{4}|packetization-mode=\d/g) ?? [])]
      .sort()
      .join()
  const same = section.codecs.find(each => keyOf(each) === keyOf(codec))
  return (same ?? section.codecs.find(each => each.name === codec.name))?.payload
}

export function writeAnswer(
  sections: readonly Section[],
  planFor: (section: Section) => Plan,
  transport: Transport,
  version: number,
): string {
  const bundled = sections.filter(each => !each.isStopped).map(each => each.mid)
  const lines = [
    'v=0',
    `o=- 1 ${version} IN IP4 127.0.0.1`,
    's=-',
    't=0 0',
    'a=ice-lite',
    `a=group:BUNDLE ${bundled.join(' ')}`,
    'a=msid-semantic: WMS *',
    ...sections.flatMap(each => answerSection(each, planFor(each), transport)),
  ]
  return `${lines.join('\r\n')}\r\n`
}

function answerSection(section: Section, plan: Plan, transport: Transport): string[] {
  const { kind, mid, isStopped, media } = section
  // The client sends in the first codec of the answer.
  const wantedFirst = section.codecs.toSorted(
    (a, b) => Number(b.name === plan.codec) - Number(a.name === plan.codec),
  )
  const isData = kind === 'application'
  const formats = isData ? 'webrtc-datachannel' : wantedFirst.map(each => each.payload).join(' ')
  const head = [
    `m=${kind} ${isStopped ? 0 : 9} ${media.protocol} ${formats}`,
    'c=IN IP4 0.0.0.0',
    `a=mid:${mid}`,
  ]
  if (isStopped) return [...head, 'a=inactive']
  const way = [...head, ...linesOfTransport(transport)]
  if (isData) return [...way, 'a=sctp-port:5000', 'a=max-message-size:65536']
  return [...way, ...linesOfMedia(section, plan, wantedFirst)]
}

const linesOfTransport = ({ ice, fingerprint, addresses, port }: Transport) => [
  `a=ice-ufrag:${ice.name}`,
  `a=ice-pwd:${ice.password}`,
  `a=fingerprint:sha-256 ${fingerprint}`,
  'a=setup:passive',
  ...addresses.map(
    (each, i) => `a=candidate:${i + 1} 1 udp ${2130706431 - i * 256} ${each} ${port} typ host`,
  ),
  'a=end-of-candidates',
]

function linesOfMedia({ sends, media }: Section, { track }: Plan, wantedFirst: Codec[]): string[] {
  const lines = [`a=${sends ? 'recvonly' : track ? 'sendonly' : 'inactive'}`, 'a=rtcp-mux', 'a=rtcp-rsize']
  // Also where nothing is sent yet: Chromium refuses to send several sizes in a section that has once gone without.
  for (const { uri, value } of media.ext ?? [])
    if (uri === midUri || uri === sizeUri) lines.push(`a=extmap:${value} ${uri}`)
  for (const { payload, format } of wantedFirst) {
    const { codec, rate, encoding } = media.rtp.find(each => each.payload === payload)!
    lines.push(`a=rtpmap:${payload} ${codec}/${rate}${encoding ? `/${encoding}` : ''}`)
    if (format) lines.push(`a=fmtp:${payload} ${format}`)
    for (const { payload: of, type, subtype } of media.rtcpFb ?? []) {
      const name = [type, subtype].filter(Boolean).join(' ')
      if (String(of) === String(payload) && feedback.includes(name))
        lines.push(`a=rtcp-fb:${payload} ${name}`)
    }
  }
  if (sends && media.simulcast)
    lines.push(
      ...(media.rids ?? []).map(each => `a=rid:${each.id} recv`),
      `a=simulcast:recv ${media.simulcast.list1}`,
    )
  if (track) {
    const stream = `${track.publisherId}|${track.id}`
    lines.push(`a=msid:${stream} ${track.id}`, `a=ssrc:${track.source} cname:${stream}`)
  }
  return lines
}
