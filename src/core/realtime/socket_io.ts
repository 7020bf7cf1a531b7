import { io } from 'socket.io-client'
import type { Connection, ConnectionListener } from './connection'

/** Each socket connects once. When to try again is decided above: the library never returns after a farewell. */
export function connectSocket(base: string, token: string, listener: ConnectionListener): Connection {
  const socket = io(base, {
    path: '/ws',
    transports: ['websocket'],
    auth: { token },
    forceNew: true,
    reconnection: false,
  })
  socket.on('connect', () => listener.connected())
  socket.onAny((name, payload) => listener.heard(name, payload))
  socket.on('connect_error', ({ message }) => listener.ended(message === 'unauthorized' ? 'refused' : 'lost'))
  socket.on('disconnect', () => listener.ended('lost'))
  return {
    send: (name, payload) => void socket.emit(name, payload),
    ask: (name, payload) => socket.timeout(10_000).emitWithAck(name, payload),
    close() {
      socket.offAny()
      socket.off()
      socket.disconnect()
    },
  }
}
