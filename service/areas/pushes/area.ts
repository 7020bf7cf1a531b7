import type { MakeArea } from '../../area'
import { Announcer } from './announcer'
import { pushControls, pushRoutes } from './push_routes'
import { Pushes } from './pushes'

const area: MakeArea = world => {
  const pushes = world.part(Pushes)
  world.part(Announcer)
  return {
    routes: v1 => pushRoutes(v1, world, pushes, null),
    controls: control => pushControls(control, pushes),
  }
}
export default area
