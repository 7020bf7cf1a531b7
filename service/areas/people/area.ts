/*
 * Gathers the HTTP routes for members and their relations, those for the app apart from those for
 * the control server, and hands all of them the same world.
 */
import type { MakeArea } from '../../area'
import { memberControls } from './member_controls'
import { ownProfileRoutes } from './own_profile'
import { ownRecordRoutes } from './own_record'
import { profileRoutes } from './profiles'
import { relationControls, relationRoutes } from './relation_routes'

const area: MakeArea = world => ({
  routes(v1) {
    ownRecordRoutes(v1, world)
    ownProfileRoutes(v1, world)
    profileRoutes(v1, world)
    relationRoutes(v1, world)
  },
  controls(control) {
    memberControls(control, world)
    relationControls(control, world)
  },
})
export default area
