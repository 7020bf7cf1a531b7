/*
 * Connects media to the service: member routes under v1, test controls under control, and file
 * addresses on the app itself.
 */
import type { MakeArea } from '../../area'
import { storageRoutes } from './storage'
import { mediaControls, mediaRoutes, uploadRoutes } from './uploads'

const area: MakeArea = world => ({
  routes: v1 => mediaRoutes(v1, world),
  controls: control => mediaControls(control, world),
  async outside(app) {
    await storageRoutes(app, world.storage)
    await uploadRoutes(app, world)
  },
})
export default area
