/*
 * Adds a control route that disturbs, removes or ends media connections. One request may ask for
 * several effects, applied pass by pass before the room itself goes.
 */
import type { FastifyInstance } from 'fastify'
import { expect, flag, integer, number, object, optional, uuid } from '../../kit/checks'
import type { MediaRooms } from '../../kit/media_rooms/media_rooms'
import { Refusal } from '../../kit/refusal'

const roomChecks = object({
  /** Of the call or stream. */
  id: uuid,
  /** Absent: everybody there. */
  memberId: optional(uuid),
  cutMs: optional(integer(0, 600_000)),
  /** The share of packets that get lost, each way. */
  loss: optional(number(0, 1)),
  remove: optional(flag),
  close: optional(flag),
})

export function roomControls(control: FastifyInstance, rooms: MediaRooms) {
  control.post('/rooms', async request => {
    const { id, memberId, cutMs, loss, remove, close } = expect(roomChecks, request.body)
    const passes = rooms
      .passesTo(id)
      .filter(each => memberId === undefined || each.member.split(':')[0] === memberId)
    // Also the answer when memberId matches nobody, in which case close deletes nothing.
    if (passes.length === 0) throw new Refusal(404, 'not_found')
    for (const pass of passes) {
      // Compared with undefined, so that 0 is set too and can undo an earlier loss.
      if (loss !== undefined) pass.loss = loss
      if (cutMs !== undefined) pass.cut(cutMs)
      if (remove) rooms.remove(id, pass.member)
    }
    // Ends the whole room, even if memberId named just one member.
    if (close) rooms.deleteRoom(id)
    return {}
  })
}
