/*
 * Ties notifications into the service. The first entries are passed as a function, so the inbox
 * decides when they are made.
 */
import type { MakeArea } from '../../area'
import { firstEntries } from './first_entries'
import { Inbox } from './inbox'
import { notificationControls, notificationRoutes } from './notification_routes'

const area: MakeArea = world => {
  const inbox = world.part(Inbox)
  return {
    routes: v1 => notificationRoutes(v1, world),
    controls: control => notificationControls(control, world),
    populate: beginning => inbox.beginWith(() => firstEntries(beginning, world)),
  }
}
export default area
