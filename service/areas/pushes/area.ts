/*
 * Connects pushes to the service; where the world has no Web Push, nothing carries them out and
 * the key is answered as null.
 */
import type { MakeArea } from '../../area'
import { Announcer } from './announcer'
import { pushControls, pushRoutes } from './push_routes'
import { Pushes } from './pushes'
import { WebPush } from './web_push'

const area: MakeArea = world => {
  const pushes = world.part(Pushes)
  const webPush = world.webPush ? new WebPush() : undefined
  pushes.carry = webPush?.carry
  // The result is not needed: making the Announcer is what starts it listening.
  world.part(Announcer)
  return {
    routes: v1 => pushRoutes(v1, pushes, webPush?.key ?? null),
    controls: control => pushControls(control, pushes),
  }
}
export default area
