import type { MakeArea } from '../../area'
import { Broadcasts } from './broadcasts'
import { firstStreams } from './first_streams'
import { tellOfStreams } from './live_news'
import { hearAudiences, liveControls, liveRoutes } from './live_routes'
import { Performances } from './performances'
import { playlistRoutes } from './playlists'
import { Streams } from './streams'

const area: MakeArea = world => {
  const streams = world.part(Streams)
  tellOfStreams(world)
  hearAudiences(world)
  return {
    routes: v1 => liveRoutes(v1, world),
    controls: control => liveControls(control, world),
    outside: app => playlistRoutes(app, world),
    populate(beginning) {
      const first = firstStreams(beginning)
      streams.add(...first)
      world.part(Performances).add(first, beginning.friends)
    },
    close: () => world.part(Broadcasts).close(),
  }
}
export default area
