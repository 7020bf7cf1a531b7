import type { Socket } from 'socket.io'
import type { Holder } from '../accounts/logins'
import type { Room } from './room'

/** One connection of a signed-in phone. A login is a device, and each of its open windows has a line. */
export class Line {
  readonly memberId: string
  readonly loginId: string
  /** What it leaves when it ends; nothing lets it in any more after that. */
  rooms: Set<Room> | undefined = new Set()

  constructor(
    private readonly socket: Socket,
    { memberId, loginId }: Holder,
    /** Makes the addresses in a text those at which this phone reaches the service. */
    private readonly addressed: (text: string) => string,
  ) {
    this.memberId = memberId
    this.loginId = loginId
    socket.on('disconnect', () => {
      const left = this.rooms
      this.rooms = undefined
      for (const room of left ?? []) room.leave(this)
    })
  }

  emit(name: string, payload: object = {}) {
    this.socket.emit(name, JSON.parse(this.addressed(JSON.stringify(payload))))
  }

  /** As by a lost network, after which a client comes back by itself. */
  cut() {
    this.socket.conn.close()
  }

  /** A farewell of the service. */
  end() {
    this.socket.disconnect()
  }
}
