import { MediaRooms } from '../service/kit/media_rooms/media_rooms'
import { startService } from '../service/service'
import type { World } from '../service/world'

/** A service whose media rooms a journey has in hand. */
export async function startRooms() {
  let rooms!: MediaRooms
  const inHand = (world: World) => {
    rooms = world.part(MediaRooms)
    return {}
  }
  const { close } = await startService({ more: { inHand } })
  return { rooms, close }
}
