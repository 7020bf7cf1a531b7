/*
 * Hands one MediaRooms to the control routes, the outside validation, the '/rtc' upgrade and the
 * closing step, so all share the same rooms.
 */
import type { MakeArea } from '../../area'
import { MediaRooms } from '../../kit/media_rooms/media_rooms'
import { roomControls } from './room_controls'

const area: MakeArea = world => {
  const rooms = world.part(MediaRooms)
  return {
    controls: control => roomControls(control, rooms),
    outside: app => rooms.validation(app),
    upgrades: { '/rtc': rooms.upgrade },
    close: () => rooms.close(),
  }
}
export default area
