import type { Socket } from 'socket.io'
import type { Holder } from '../accounts/logins'
import type { Room } from './room'

/** One connection of a signed-in phone. A login is a device, and each of its open windows has a line. */
export class Line {
  readonly memberId: string
  readonly loginId: string
  /** The rooms that this line leaves when it ends. Undefined from then on: no room lets it in any more. */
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

  /** Ends the connection as a lost network does, after which a client comes back by itself. */
  cut() {
    this.socket.conn.close()
  }

  /** Ends the connection with a farewell of the service, which a lost network never sends. */
  end() {
    this.socket.disconnect()
  }
}
