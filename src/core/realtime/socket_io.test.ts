/*
 * Tries the socket against a real socket.io server on this machine, so that handshake, refusal and
 * farewell happen as they do in use. Each test starts with a new server, and `call` opens a line
 * whose listener writes what it hears into a log. As entries come over the network, `shows`
 * repeats the comparison until the log matches.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Server, type Socket } from 'socket.io'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Connection } from './connection'
import { connectSocket } from './socket_io'

let server: Server
let sockets: Socket[]
let base: string
let line: Connection | undefined

beforeEach(async () => {
  const http = createServer()
  server = new Server(http, { path: '/ws', transports: ['websocket'] })
  // The message of this error reaches the client's 'connect_error', where exactly 'unauthorized'
  // becomes 'refused'.
  server.use((socket, next) =>
    next(socket.handshake.auth.token === 'good' ? undefined : new Error('unauthorized')),
  )
  sockets = []
  server.on('connection', socket => {
    sockets.push(socket)
    socket.on('presence:watch', (payload, acknowledge) => acknowledge({ ok: true, ...payload }))
  })
  // Port 0 lets the system pick a free one, which is read from the address afterwards.
  await new Promise<void>(resolve => http.listen(0, '127.0.0.1', resolve))
  base = `http://127.0.0.1:${(http.address() as AddressInfo).port}`
})
afterEach(async () => {
  line?.close()
  await server.close()
})

function call(token: string) {
  const log: unknown[] = []
  line = connectSocket(base, token, {
    connected: () => log.push('connected'),
    heard: (name, payload) => log.push([name, payload]),
    ended: why => log.push(why),
  })
  return log
}

const shows = (log: unknown[], expected: unknown[]) => vi.waitFor(() => expect(log).toEqual(expected))

test('events come and go until the service says farewell', async () => {
  const log = call('good')
  await shows(log, ['connected'])
  expect(sockets[0]!.handshake.url, 'addresses end up in logs').not.toContain('good')
  sockets[0]!.emit('chat:typing', { userId: 'anna' })
  await shows(log, ['connected', ['chat:typing', { userId: 'anna' }]])
  expect(await line!.ask('presence:watch', { userId: 'anna' })).toEqual({ ok: true, userId: 'anna' })
  sockets[0]!.disconnect()
  await shows(log, ['connected', ['chat:typing', { userId: 'anna' }], 'lost'])
})

test('a refused token is told from a service that is not there', async () => {
  await shows(call('expired'), ['refused'])
  // With nobody listening, the connection fails with some other message, so even a good token
  // gives 'lost'.
  await server.close()
  await shows(call('good'), ['lost'])
})

test('after closing it is silent', async () => {
  const log = call('good')
  await shows(log, ['connected'])
  line!.close()
  // Waits until the server has noticed the end, then checks that the client's own farewell was not
  // logged as 'lost'.
  await vi.waitFor(() => expect(sockets[0]!.connected).toBe(false))
  expect(log).toEqual(['connected'])
})
