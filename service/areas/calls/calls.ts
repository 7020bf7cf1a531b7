import { EventEmitter } from 'node:events'
import { MediaRooms } from '../../kit/media_rooms/media_rooms'
import { datedId } from '../../kit/random'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import type { Holder } from '../accounts/logins'
import { type CallRecord, Chats } from '../chats/chats'

/** One device of a member in the media room of a call. */
interface Connection extends Holder {
  readonly id: string
  /** A device that accepts later takes the call over once it is ready. Until then the earlier one counts. */
  state: 'coming' | 'counting' | 'replaced'
  /** Runs out when the device has been silent for too long. */
  readonly patience: NodeJS.Timeout
}

export interface Call {
  /** Sorts as text by the time of the call. */
  readonly id: string
  readonly conversationId: string
  readonly kind: CallRecord['kind']
  readonly callerId: string
  readonly calleeId: string
  readonly createdAt: number
  status: CallRecord['status']
  answeredAt?: number
  endedAt?: number
  /** Lets a notification decline the call, whoever is signed in on that phone. */
  readonly declineToken: string
}

interface Running {
  readonly ringing: NodeJS.Timeout
  connections: Connection[]
}

/** In heartbeats: a device is gone when three have not come. */
const mostSilence = 3.5

/** Calls between two members, and what becomes of them by itself. */
export class Calls {
  readonly news = new EventEmitter<{ incoming: [Call]; accepted: [Call]; ended: [Call] }>()
  readonly #all = new Map<string, Call>()
  readonly #running = new Map<Call, Running>()
  readonly #chats: Chats
  readonly #rooms: MediaRooms

  constructor(private readonly world: World) {
    this.#chats = world.part(Chats)
    this.#rooms = world.part(MediaRooms)
    world.news.on('blocked', (...both) => this.#endAll(each => both.every(id => isIn(each, id))))
    world.news.on('leaving', ({ id }) => this.#endAll(each => isIn(each, id)))
    world.news.on('loginEnded', ({ loginId }) => {
      for (const [call, { connections }] of this.#running)
        for (const each of connections) if (each.loginId === loginId) this.#lose(call, each)
    })
  }

  add(...calls: Call[]) {
    for (const each of calls) this.#all.set(each.id, each)
  }

  create(caller: Holder, calleeId: string, kind: Call['kind']) {
    const { memberId: callerId } = caller
    const callee = this.world.members.get(calleeId)
    if (callerId === callee.id) throw new Refusal(400, 'invalid_request', {}, 'One cannot call oneself')
    if (!this.#chats.canCall(callerId, calleeId)) throw new Refusal(409, 'calls_not_allowed')
    if (this.#isBusy(callerId)) throw new Refusal(409, 'already_in_call')
    if (this.#isBusy(calleeId)) throw new Refusal(409, 'user_busy')
    const now = Date.now()
    const call: Call = {
      id: datedId(now),
      conversationId: this.#chats.open(callerId, calleeId).id,
      kind,
      callerId,
      calleeId,
      createdAt: now,
      status: 'RINGING',
      declineToken: crypto.randomUUID(),
    }
    const { ringTimeoutMs } = this.world.config.rules.calls
    this.add(call)
    this.#running.set(call, {
      ringing: setTimeout(() => this.#end(call, 'MISSED'), ringTimeoutMs),
      connections: [],
    })
    const connection = this.#connect(call, caller)
    this.news.emit('incoming', call)
    return { call, connection }
  }

  #isBusy(memberId: string) {
    return [...this.#running.keys()].some(each => isIn(each, memberId))
  }

  accept(callee: Holder, id: string) {
    const call = this.of(callee.memberId, id)
    const running = this.#running.get(call)
    if (!running || callee.memberId !== call.calleeId) throw new Refusal(409, 'call_not_ringing')
    const connection = this.#connect(call, callee)
    if (call.status === 'RINGING') {
      clearTimeout(running.ringing)
      call.status = 'ACTIVE'
      call.answeredAt = Date.now()
      this.news.emit('accepted', call)
    }
    return { call, connection }
  }

  #connect(call: Call, { memberId, loginId }: Holder) {
    const { connections } = this.#running.get(call)!
    const replacing = connections.some(each => each.memberId === memberId)
    const { heartbeatIntervalMs } = this.world.config.rules.calls
    const connection: Connection = {
      id: crypto.randomUUID(),
      memberId,
      loginId,
      state: replacing ? 'coming' : 'counting',
      patience: setTimeout(() => this.#lose(call, connection), heartbeatIntervalMs * mostSilence),
    }
    connections.push(connection)
    const token = this.#rooms.token(call.id, nameOf(connection), ['camera', 'microphone'])
    return { url: this.#rooms.url, token, connectionId: connection.id, replacing }
  }

  /** A device has joined the media room. */
  ready(memberId: string, id: string, connectionId: string) {
    const call = this.of(memberId, id)
    if (!this.#running.has(call)) throw new Refusal(409, 'call_not_active')
    const connection = this.#alive(call, memberId, connectionId)
    if (connection.state === 'coming') {
      for (const each of this.#of(call, memberId)) if (each.state === 'counting') each.state = 'replaced'
      connection.state = 'counting'
    }
    return call
  }

  heartbeat(memberId: string, id: string, connectionId: string | null) {
    const call = this.of(memberId, id)
    // A call that is over is answered all the same: the app reads there how it ended.
    if (this.#running.has(call)) this.#alive(call, memberId, connectionId)
    return call
  }

  #alive(call: Call, memberId: string, connectionId: string | null): Connection {
    const connection = this.#find(call, memberId, connectionId)
    // A device that was replaced hears it here and leaves the room. Otherwise it would believe in a lost line.
    if (!connection || connection.state === 'replaced') throw new Refusal(409, 'call_elsewhere')
    connection.patience.refresh()
    return connection
  }

  hangUp(memberId: string, id: string, connectionId: string | null) {
    const call = this.of(memberId, id)
    const connection = this.#find(call, memberId, connectionId)
    if (connection) this.#lose(call, connection)
  }

  decline(id: string, by: { memberId: string } | { declineToken: string | undefined }) {
    const call = this.#all.get(id)
    const isRight = 'memberId' in by ? by.memberId === call?.calleeId : by.declineToken === call?.declineToken
    if (!call || !isRight) throw new Refusal(404, 'not_found')
    if (call.status === 'RINGING') this.#end(call, 'DECLINED')
  }

  of(memberId: string, id: string): Call {
    const call = this.#all.get(id)
    if (!call || !isIn(call, memberId)) throw new Refusal(404, 'not_found')
    return call
  }

  /** The latest first. */
  listOf(memberId: string): Call[] {
    return [...this.#all.values()].filter(each => isIn(each, memberId)).sort((a, b) => (a.id < b.id ? 1 : -1))
  }

  ringingFor(memberId: string): Call[] {
    return [...this.#running.keys()].filter(each => each.calleeId === memberId && each.status === 'RINGING')
  }

  #of(call: Call, memberId: string): Connection[] {
    const connections = this.#running.get(call)?.connections ?? []
    return connections.filter(each => each.memberId === memberId)
  }

  /** Without an id: the device that counts for this member. */
  #find(call: Call, memberId: string, connectionId: string | null) {
    return this.#of(call, memberId).find(each =>
      connectionId === null ? each.state === 'counting' : each.id === connectionId,
    )
  }

  /** Lets a device go. When it is the one that counts for its member, the call is over. */
  #lose(call: Call, connection: Connection) {
    if (!this.#running.has(call)) return
    if (connection.state !== 'counting') return this.#disconnect(call, connection)
    this.#end(call, call.status === 'RINGING' ? 'CANCELLED' : 'ENDED')
  }

  #disconnect(call: Call, connection: Connection) {
    clearTimeout(connection.patience)
    const running = this.#running.get(call)!
    running.connections = running.connections.filter(each => each !== connection)
    this.#rooms.remove(call.id, nameOf(connection))
  }

  #endAll(isMeant: (call: Call) => boolean) {
    for (const call of [...this.#running.keys()])
      if (isMeant(call)) this.#end(call, call.status === 'RINGING' ? 'CANCELLED' : 'ENDED')
  }

  #end(call: Call, status: Call['status']) {
    this.#stop(call)
    call.status = status
    call.endedAt = Date.now()
    this.news.emit('ended', call)
    // The room goes last: a phone that heard of this before the end of the call would believe in a lost line.
    setTimeout(() => this.#rooms.deleteRoom(call.id), 1000).unref()
    const { id: callId, kind, callerId, answeredAt, endedAt } = call
    const durationSeconds = answeredAt && Math.floor((endedAt - answeredAt) / 1000)
    this.#chats.put(this.#chats.of(callerId, call.conversationId), callerId, {
      kind: 'CALL',
      record: { callId, kind, status, callerId, ...(durationSeconds !== undefined && { durationSeconds }) },
    })
  }

  #stop(call: Call) {
    const { ringing, connections } = this.#running.get(call)!
    clearTimeout(ringing)
    for (const { patience } of connections) clearTimeout(patience)
    this.#running.delete(call)
  }

  /** Stops all calls together with the service: nobody is told. */
  close() {
    for (const call of [...this.#running.keys()]) this.#stop(call)
  }
}

const isIn = ({ callerId, calleeId }: Call, memberId: string) =>
  memberId === callerId || memberId === calleeId

/** How a device is called in the media room, where two devices of one member may meet. */
const nameOf = ({ memberId, id }: Connection) => `${memberId}:${id}`
