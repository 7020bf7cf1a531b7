/*
 * Plugs the background routes into the service, without any controls.
 */
import type { MakeArea } from '../../area'
import { backgroundRoutes } from './backgrounds'

const area: MakeArea = world => ({ routes: v1 => backgroundRoutes(v1, world) })
export default area
