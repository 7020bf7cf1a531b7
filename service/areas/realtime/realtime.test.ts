/*
 * Tests the live lines with real socket clients against a running service that has one more area,
 * the hall. Clients enter and leave its room by events, while its controls show who is in the room
 * and which changes the room reported, and send news to it. The hall also takes upgrades of its
 * own and echoes what it gets, to show that areas can share the port.
 */
import { once } from 'node:events'
import { request } from 'node:http'
import { io, type Socket } from 'socket.io-client'
import { afterEach, expect, test, vi } from 'vitest'
import type { MakeArea } from '../../area'
import { Refusal } from '../../kit/refusal'
import { startService } from '../../service'
import { type Member, testService } from '../../testing'
import { Room } from './room'

/** A room that members enter and leave, and a connection that gives back what it gets. */
const hall: MakeArea = ({ realtime }) => {
  const seen: [string, boolean][] = []
  // Gets a pair only when a member's first line enters or their last one leaves, so two windows of
  // one phone add a single entry.
  const room = new Room((...change) => seen.push(change))
  realtime.on('hall:enter', line => {
    room.enter(line)
    return { device: line.loginId }
  })
  // A second hearer of the same event: it runs after the one above, so the member who enters is
  // already in the list that it answers with.
  realtime.on('hall:enter', () => ({ members: room.members }))
  realtime.on('hall:leave', line => {
    room.leave(line)
  })
  // By the time this throws, the hearer above has let the line go. The app gets a refusal, yet the
  // room is left.
  realtime.on('hall:leave', () => {
    throw new Refusal(409, 'doors_closed')
  })
  return {
    controls(control) {
      control.get('/hall', async () => ({ members: room.members, seen }))
      control.post('/hall', async () => {
        room.emit('hall:news')
        return {}
      })
    },
    upgrades: {
      '/hall/echo': (_, socket) => {
        // The hall gets the bare socket, so it must write the answer to the handshake itself
        // before anything can be echoed.
        socket.write('HTTP/1.1 101 Switching Protocols\r\nupgrade: echo\r\nconnection: upgrade\r\n\r\n')
        socket.pipe(socket)
      },
    },
  }
}

const { ask, join, address } = testService({ more: { hall } })
const sockets: Socket[] = []
afterEach(() => {
  for (const socket of sockets.splice(0)) socket.close()
})

async function connect({ accessToken }: Member) {
  const options = { path: '/ws', transports: ['websocket'], auth: { token: accessToken }, forceNew: true }
  // Without reconnection a line that has ended stays down, so its connected flag can be checked.
  const socket = io(address(), { ...options, reconnection: false })
  sockets.push(socket)
  await new Promise<void>((done, fail) => socket.on('connect', done).on('connect_error', fail))
  const news = vi.fn()
  socket.on('hall:news', news)
  return { socket, news, say: (name: string) => socket.timeout(5000).emitWithAck(name, {}) }
}

test('a member is in a room from the first line to the last, and all lines of a login end with it', async () => {
  const [anna, boris] = [await join({ username: 'anna' }), await join()]
  // Another login of the same member: it shares her id but not her loginId, and so counts as a
  // second device.
  const tablet: Member = (await ask('POST', '/control/logins', undefined, { username: 'anna' })).body
  const [phone, window, other, visitor] = await Promise.all([anna, anna, tablet, boris].map(connect))
  const hallNow = async () => (await ask('GET', '/control/hall')).body

  const devices = []
  for (const each of [phone!, window!, other!]) {
    const answer = await each.say('hall:enter')
    expect(answer, 'both hearers have answered').toMatchObject({ ok: true, members: [anna.id] })
    devices.push(answer.device)
  }
  expect(devices[0]).toBe(devices[1])
  expect(devices[0]).not.toBe(devices[2])
  // Without waiting for an answer, as the app does with most.
  visitor!.socket.emit('hall:enter', {})
  await vi.waitFor(async () => expect((await hallNow()).members).toEqual([anna.id, boris.id]))

  await ask('POST', '/v1/auth/logout', undefined, { refreshToken: anna.refreshToken })
  await vi.waitFor(() => expect([phone, window].map(each => each!.socket.connected)).toEqual([false, false]))
  // Two of Anna's three lines are gone, but the tablet keeps her in the room.
  expect((await hallNow()).members).toEqual([anna.id, boris.id])
  await ask('POST', '/control/hall')
  await vi.waitFor(() => expect([other, visitor].map(each => each!.news.mock.calls.length)).toEqual([1, 1]))

  await ask('DELETE', `/control/logins?memberId=${anna.id}`)
  await vi.waitFor(() => expect(other!.socket.connected).toBe(false))
  // The refusal comes from the second hearer; the empty room below shows that the first has done
  // its work.
  expect(await visitor!.say('hall:leave')).toMatchObject({ ok: false, code: 'doors_closed' })
  expect(await hallNow()).toEqual({
    members: [],
    seen: [
      [anna.id, true],
      [boris.id, true],
      [anna.id, false],
      [boris.id, false],
    ],
  })
})

/** What comes back over a connection that has left HTTP, or the status of a refusal. */
async function echo(base: string, path: string) {
  const asked = request(base + path, { headers: { connection: 'upgrade', upgrade: 'echo' } }).end()
  // Only one of the two events comes for a request, so the other promise stays pending and the
  // race goes to the one that happened.
  const refused = once(asked, 'response').then(([{ statusCode }]) => statusCode)
  const taken = once(asked, 'upgrade').then(async ([, socket]) => {
    socket.write('hello')
    return String((await once(socket, 'data'))[0])
  })
  return Promise.race([refused, taken])
}

test('areas share the port with their own connections, which end with the service', async () => {
  const service = await startService({ more: { hall } })
  expect(await echo(service.address, '/hall/echo?to=all')).toBe('hello')
  expect(await echo(service.address, '/hall/echo/below')).toBe('hello')
  // The hall's upgrade path covers what lies below it and any query, but not the shorter path
  // above it.
  expect(await echo(service.address, '/hall')).toBe(404)
  await service.close()
})
