import type { MakeArea } from '../../area'
import { CallNews } from './call_news'
import { callRoutes } from './call_routes'
import { Calls } from './calls'

const area: MakeArea = world => {
  const calls = world.part(Calls)
  world.part(CallNews)
  return {
    routes: v1 => callRoutes(v1, world),
    close: () => calls.close(),
  }
}
export default area
