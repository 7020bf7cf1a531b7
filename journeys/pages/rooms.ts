// Members in media rooms, without the app around them: what each sends, gets and hears of.
import { type RemoteTrack, Room, RoomEvent, type Track, VideoQuality } from 'livekit-client'

const members = new Map<string, Room>()
const heard = new Map<string, string[]>()

/** What has arrived of one track so far. */
interface Received {
  isMuted: boolean
  frames: number
  width: number
  /** The loudness of all sound so far, summed up. */
  energy: number
}

const rooms = {
  members,

  async join(name: string, url: string, token: string) {
    const room = new Room({ reconnectPolicy: { nextRetryDelayInMs: () => 200 } })
    const events: string[] = []
    members.set(name, room)
    heard.set(name, events)
    room.on(RoomEvent.Disconnected, reason => events.push(`disconnected ${reason}`))
    room.on(RoomEvent.Reconnected, () => events.push('reconnected'))
    room.on(RoomEvent.ParticipantDisconnected, ({ identity }) => events.push(`${identity} left`))
    // The client decodes only what is shown.
    room.on(RoomEvent.TrackSubscribed, track => document.body.append(track.attach()))
    await room.connect(url, token)
  },

  /** Asks for this size of every picture that arrives. */
  choose(name: string, quality: 'LOW' | 'MEDIUM' | 'HIGH') {
    for (const { videoTrackPublications } of members.get(name)!.remoteParticipants.values())
      for (const each of videoTrackPublications.values()) each.setVideoQuality(VideoQuality[quality])
  },

  sectionsOf: (name: string) => members.get(name)!.engine.pcManager!.publisher.getTransceivers().length,

  heard: (name: string) => heard.get(name)!,

  async received(name: string) {
    const all: Record<string, Received> = {}
    for (const { identity, trackPublications } of members.get(name)!.remoteParticipants.values())
      for (const { source, isMuted, track } of trackPublications.values())
        if (track) all[`${identity} ${source}`] = { isMuted, ...(await statsOf(track)) }
    return all
  },
}

async function statsOf(track: Track) {
  const report = await (track as RemoteTrack).getRTCStatsReport()
  const stats = [...(report?.values() ?? [])].find(each => each.type === 'inbound-rtp')
  return {
    frames: stats?.framesDecoded ?? 0,
    width: stats?.frameWidth ?? 0,
    energy: stats?.totalAudioEnergy ?? 0,
  }
}

declare global {
  interface Window {
    rooms: typeof rooms
  }
}

window.rooms = rooms
