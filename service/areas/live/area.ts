import type { MakeArea } from '../../area'
import { firstStreams } from './first_streams'
import { Streams, streamRoutes } from './streams'

const area: MakeArea = world => {
  const streams = world.part(Streams)
  return {
    routes: v1 => streamRoutes(v1, streams),
    populate: beginning => streams.add(...firstStreams(beginning)),
  }
}
export default area
