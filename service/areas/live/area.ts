/*
 * Joins the parts of live streaming to the rest of the service. Making the area attaches its
 * listeners to the world at once; the object it returns is then used to add routes, controls and
 * the playlist route, to fill in the first streams and to shut down. All of these work on the one
 * world, whose parts are looked up by class.
 */
import type { MakeArea } from '../../area'
import { Broadcasts } from './broadcasts'
import { canvasRoutes } from './canvas_routes'
import { Canvases } from './canvases'
import { firstStreams } from './first_streams'
import { firstWords } from './first_words'
import { streamGiftRoutes } from './gift_routes'
import { tellOfStreams } from './live_news'
import { hearAudiences, liveControls, liveRoutes } from './live_routes'
import { orderRoutes } from './order_routes'
import { Performances } from './performances'
import { playlistRoutes } from './playlists'
import { promotionControls, promotionRoutes } from './promotions'
import { hearReactions } from './reactions'
import { stageRoutes } from './stage_routes'
import { StreamGifts } from './stream_gifts'
import { Streams } from './streams'
import { summaryControls, summaryRoutes } from './summaries'

const area: MakeArea = world => {
  const streams = world.part(Streams)
  tellOfStreams(world)
  hearAudiences(world)
  hearReactions(world)
  return {
    routes(v1) {
      liveRoutes(v1, world)
      stageRoutes(v1, world)
      orderRoutes(v1, world)
      streamGiftRoutes(v1, world)
      canvasRoutes(v1, world)
      summaryRoutes(v1, world)
      promotionRoutes(v1, world)
    },
    controls(control) {
      liveControls(control, world)
      summaryControls(control, world)
      promotionControls(control, world)
    },
    outside: app => playlistRoutes(app, world),
    populate(beginning) {
      // Drawing the streams uses up `beginning.chance`, so it happens once and the same list goes
      // to every part. A second call would draw other streams.
      const first = firstStreams(beginning)
      streams.add(...first)
      for (const each of first) {
        world.part(StreamGifts).credit(each, beginning.friends)
        // The host must be a known member by now, since the language of the words is taken from
        // the host.
        world.part(Canvases).write(each, firstWords(each.id, world.members.get(each.hostId)))
      }
      world.part(Performances).add(first, beginning.friends)
    },
    // The timers that wait for absent hosts would otherwise keep the process running and end
    // streams during shutdown.
    close: () => world.part(Broadcasts).close(),
  }
}
export default area
