import type { World } from '../../world'
import { NotificationSettings } from '../notifications/settings'
import { type PushData, Pushes } from '../pushes/pushes'
import { type Stream, Streams } from './streams'

const lifetime = 3600 * 1000

/** Pushes a stream to the phones of a member, if they want to hear of streams and may watch it. */
export function pushStream(world: World, stream: Stream, recipientId: string, more: PushData = {}) {
  const { id: streamId, title, hostId } = stream
  if (!world.part(NotificationSettings).isOn(recipientId, 'live')) return
  if (!world.part(Streams).mayWatch(recipientId, stream)) return
  world.part(Pushes).push(recipientId, {
    ...{ kind: 'live', recipientId, streamId, title, hostId, ...more },
    hostName: world.members.get(hostId).displayName,
    alertId: crypto.randomUUID(),
    alertExpiresAt: new Date(Date.now() + lifetime).toISOString(),
  })
}

/** Tells everybody who may watch a stream that it is on air, and the host's followers also where Tavo is closed. */
export function tellOfStreams(world: World) {
  const { members, realtime, relations } = world
  const streams = world.part(Streams)
  const tellAll = (stream: Stream, name: string, payload: object) => {
    for (const line of realtime.linesOf(undefined))
      if (streams.mayWatch(line.memberId, stream)) line.emit(name, payload)
  }

  streams.news.on('started', stream => {
    tellAll(stream, 'live:started', { stream: streams.view(stream) })
    for (const { id } of members.all)
      if (relations.follows.has(id, stream.hostId)) pushStream(world, stream, id)
  })
  streams.news.on('ended', stream => tellAll(stream, 'live:ended', { streamId: stream.id }))
}
