// The service on a thread of its own, for a test that stops its own clock while it waits for an answer.
import { type MessagePort, parentPort, workerData } from 'node:worker_threads'
import type { FastifyInstance, InjectOptions } from 'fastify'

export interface Asked extends InjectOptions {
  /** The time that it is for the service from now on. */
  readonly now: number
}

export interface Answered {
  readonly status: number
  readonly headers: Readonly<Record<string, string>>
  /** Of a file: a character for each byte. */
  readonly text: string
}

const { port, answered } = workerData as { port: MessagePort; answered: Int32Array }

let now = Date.now()
globalThis.Date = new Proxy(Date, {
  construct: (RealDate, given) => Reflect.construct(RealDate, given.length > 0 ? given : [now]),
  get: (RealDate, name) => (name === 'now' ? () => now : Reflect.get(RealDate, name)),
})

const [{ startService }, { Broadcasts }, { Streams }, { Cases }, { thingsIn }] = await Promise.all([
  import('./service'),
  import('./areas/live/broadcasts'),
  import('./areas/live/streams'),
  import('./areas/moderation/cases'),
  import('./areas/moderation/things'),
])

let app: FastifyInstance | undefined
await startService({
  more: {
    scenes: world => ({
      controls(control) {
        app = control
        /** A stream on air, though no camera sends. */
        control.post('/streams', async ({ body }) => {
          const { hostId: memberId } = body as { hostId: string }
          const broadcasts = world.part(Broadcasts)
          const { stream, connection } = broadcasts.start({ memberId, loginId: '' }, 'Songs', 'PUBLIC')
          world.part(Streams).start(stream)
          return { id: stream.id, connectionId: connection.connectionId }
        })
        /** The open case about a member: a new one, if there is none. */
        control.post('/cases/about', async ({ body }) => {
          const { memberId } = body as { memberId: string }
          const report = { reporterId: null, reason: 'SPAM', details: null, createdAt: now } as const
          const thing = thingsIn(world).USER('', memberId)
          return { id: world.part(Cases).report('USER', memberId, thing, report).id }
        })
      },
    }),
  },
})

port.on('message', async ({ now: given, payload, ...request }: Asked) => {
  now = given
  const sent = payload instanceof Uint8Array ? Buffer.from(payload) : payload
  const { statusCode: status, headers, rawPayload } = await app!.inject({ ...request, payload: sent! })
  const isText = /json|text/.test(String(headers['content-type']))
  port.postMessage({ status, headers, text: rawPayload.toString(isText ? 'utf8' : 'latin1') })
  Atomics.store(answered, 0, 1)
  Atomics.notify(answered, 0)
})
parentPort!.postMessage('ready')
