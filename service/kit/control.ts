import { isIP } from 'node:net'
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { Refusal } from './refusal'

function isLoopback(address: string) {
  const plain = address.replace(/^\[|\]$/g, '').replace(/^::ffff:/i, '')
  return plain === '::1' || (isIP(plain) === 4 && plain.startsWith('127.'))
}

function addressOf(text: string) {
  return URL.canParse(text) ? new URL(text) : undefined
}

/**
 * The controls read mail and hand out tokens. Only somebody who sits at this machine may use them: not a
 * neighbour on the network, not a guest of a tunnel that ends here, and not a web page of another site that runs
 * in this machine's browser, under its own name or (after a change of its DNS record) under ours.
 */
function isAtHome({ headers, socket }: FastifyRequest) {
  if (!isLoopback(socket.remoteAddress ?? '')) return false
  if (['forwarded', 'x-forwarded-for', 'x-real-ip', 'via'].some(each => headers[each] !== undefined))
    return false
  const host = addressOf(`http://${headers.host}`)
  if (!host || !(host.hostname === 'localhost' || isLoopback(host.hostname))) return false
  return headers.origin === undefined || addressOf(headers.origin)?.host === host.host
}

export function guardControls(control: FastifyInstance) {
  control.addHook('onRequest', async request => {
    if (!isAtHome(request))
      throw new Refusal(403, 'loopback_only', {}, 'Controls answer on this machine only')
  })
  // From here a test reaches the app's storage while the app does not run.
  control.get('/blank', async (_, reply) => reply.type('text/html').send('<!doctype html>'))
}
