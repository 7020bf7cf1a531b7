// The media of a call, without the call around them: what a member sees, and all that it takes from their phone.

import type { RoomVideo } from '@/core/livekit/room_video'
import { callMediaFactoryProvider } from '@/features/calls/data/call_media_factory'
import type { CallMedia } from '@/features/calls/domain/call_media'
import { createScope } from '@/platform/container/container'

const tracks = new Set<MediaStreamTrack>()
const connections = new Set<RTCPeerConnection>()
const intervals = new Set<unknown>()

const { getUserMedia } = MediaDevices.prototype
let questions = 0
MediaDevices.prototype.getUserMedia = async function (...wishes) {
  questions++
  const stream = await getUserMedia.apply(this, wishes)
  for (const track of stream.getTracks()) tracks.add(track)
  return stream
}
const { clone } = MediaStreamTrack.prototype
MediaStreamTrack.prototype.clone = function () {
  const copy = clone.apply(this)
  tracks.add(copy)
  return copy
}
const Connection = globalThis.RTCPeerConnection
globalThis.RTCPeerConnection = class extends Connection {
  constructor(...options: ConstructorParameters<typeof Connection>) {
    super(...options)
    connections.add(this)
  }
}
const { setInterval, clearInterval } = globalThis
Object.assign(globalThis, {
  setInterval: (...args: Parameters<typeof setInterval>) => {
    const id = setInterval(...args)
    intervals.add(id)
    return id
  },
  clearInterval: (id: number) => {
    intervals.delete(id)
    clearInterval(id)
  },
})

const pictures = { remote: document.createElement('video'), local: document.createElement('video') }
for (const picture of Object.values(pictures)) {
  picture.muted = true
  picture.width = 320
  document.body.append(picture)
}

const makeMedia = createScope().read(callMediaFactoryProvider)

const call = {
  media: undefined as unknown as CallMedia,
  events: [] as string[],

  async open() {
    const media = await makeMedia()
    const shown: { -readonly [side in 'remote' | 'local']?: RoomVideo['track'] | undefined } = {}
    media.listen(event => call.events.push(event))
    media.listenToVideos(() => {
      for (const side of ['remote', 'local'] as const) {
        const track = media.videos[side]?.track
        if (track === shown[side]) continue
        shown[side]?.detach(pictures[side])
        track?.attach(pictures[side])
        shown[side] = track
      }
    })
    call.media = media
    return media
  },

  /** What has come so far, and how it looks. */
  async seen() {
    const { remote, local } = call.media.videos
    const reports = await Promise.all([...connections].map(each => each.getStats()))
    const stats = reports.flatMap(each => [...each.values()]).filter(each => each.type === 'inbound-rtp')
    const sum = (name: string) => stats.reduce((total, each) => total + (each[name] ?? 0), 0)
    return {
      remote: remote !== undefined,
      local: local && { mirrored: local.mirrored, hidden: local.hidden },
      frames: sum('framesDecoded'),
      width: pictures.remote.videoWidth,
      energy: sum('totalAudioEnergy'),
    }
  },

  /** Everything that must be zero after the end. */
  left: () => ({
    tracks: [...tracks].filter(each => each.readyState === 'live').length,
    connections: [...connections].filter(each => each.connectionState !== 'closed').length,
    intervals: intervals.size,
    elements: document.querySelectorAll('audio, video').length - 2,
    pictures: Object.values(pictures).filter(each => each.srcObject).length,
  }),

  get questions() {
    return questions
  },
}

declare global {
  interface Window {
    call: typeof call
  }
}

window.call = call
