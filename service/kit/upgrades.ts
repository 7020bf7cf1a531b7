import type { IncomingMessage, Server } from 'node:http'
import type { Duplex } from 'node:stream'

/** Takes over a connection that leaves HTTP: a WebSocket, as a rule. */
export type Upgrade = (request: IncomingMessage, socket: Duplex, head: Buffer) => void

/** Leads each upgrade to whoever answers at its path, or below it. Returns what ends the open connections. */
export function answerUpgrades(server: Server, upgrades: Readonly<Record<string, Upgrade>>) {
  const open = new Set<Duplex>()
  server.on('upgrade', (request, socket, head) => {
    open.add(socket)
    socket.on('close', () => open.delete(socket))
    // Whoever hangs up is no fault, and without a listener it would end the service.
    socket.on('error', () => {})
    const path = request.url!.split('?', 1)[0]!
    const at = Object.keys(upgrades).find(each => `${path}/`.startsWith(`${each}/`))
    if (at) upgrades[at]!(request, socket, head)
    else socket.end('HTTP/1.1 404 Not Found\r\nconnection: close\r\n\r\n')
  })
  return () => {
    for (const socket of open) socket.destroy()
  }
}
