import type { World } from '../../world'
import { NotificationSettings } from '../notifications/settings'
import { Pushes } from '../pushes/pushes'
import { type Stream, Streams } from './streams'

const lifetime = 3600 * 1000

/** Tells everybody who may see it that somebody is live, and their followers also where Tavo is closed. */
export function tellOfStreams(world: World) {
  const { members, realtime, relations } = world
  const streams = world.part(Streams)
  const [pushes, settings] = [world.part(Pushes), world.part(NotificationSettings)]
  const tellAll = (stream: Stream, name: string, payload: object) => {
    for (const line of realtime.linesOf(undefined))
      if (streams.mayWatch(line.memberId, stream)) line.emit(name, payload)
  }

  streams.news.on('started', stream => {
    const { id: streamId, title, hostId } = stream
    tellAll(stream, 'live:started', { stream: streams.view(stream) })
    const { displayName: hostName } = members.get(hostId)
    for (const { id: recipientId } of members.all) {
      const isWanted = relations.follows.has(recipientId, hostId) && settings.isOn(recipientId, 'live')
      if (!isWanted || !streams.mayWatch(recipientId, stream)) continue
      pushes.push(recipientId, {
        ...{ kind: 'live', recipientId, streamId, title, hostId, hostName },
        alertId: crypto.randomUUID(),
        alertExpiresAt: new Date(Date.now() + lifetime).toISOString(),
      })
    }
  })
  streams.news.on('ended', stream => tellAll(stream, 'live:ended', { streamId: stream.id }))
}
