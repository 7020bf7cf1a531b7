/*
 * Registers four groups of moderation routes on v1, and passes the controls and the connect step
 * on to functions of their own, all with the same world.
 */
import type { MakeArea } from '../../area'
import { adminRoutes } from './admin_routes'
import { firstCases } from './first_cases'
import { moderationControls } from './moderation_controls'
import { caseRoutes, reportRoutes } from './moderation_routes'
import { recordRoutes } from './record_routes'

const area: MakeArea = world => ({
  routes(v1) {
    reportRoutes(v1, world)
    caseRoutes(v1, world)
    recordRoutes(v1, world)
    adminRoutes(v1, world)
  },
  controls: control => moderationControls(control, world),
  connect: beginning => firstCases(beginning, world),
})
export default area
