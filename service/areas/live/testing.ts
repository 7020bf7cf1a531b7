/*
 * Gives tests a running service in which streams go on air without a real camera. The list of
 * published tracks is faked and shared: onAir adds an entry to it, and the service then finds the
 * host's camera there. Sockets opened by listen are closed after each test.
 */
import { io } from 'socket.io-client'
import { afterEach, expect, vi } from 'vitest'
import { MediaRooms } from '../../kit/media_rooms/media_rooms'
import { type Member, testService } from '../../testing'

/** A service with streams that need no camera, and what hosts and viewers do there. */
export function testStreams() {
  const published: { member: string; source: 'camera' | 'microphone' }[] = []
  // Returns the shared array itself, so entries pushed later are seen without mocking again.
  vi.spyOn(MediaRooms.prototype, 'published').mockImplementation(() => published)

  const service = testService()
  const { ask, address } = service
  const sockets: ReturnType<typeof io>[] = []
  afterEach(async () => {
    // splice empties the list while handing over its sockets, so the next test does not close them
    // again.
    for (const socket of sockets.splice(0)) socket.close()
    // Puts back settings that a test may have changed, as they belong to the service and not to
    // one stream.
    const usual = { hostAwayMs: 300_000, preparationMs: 60_000, playback: 'webrtc', seats: 2 }
    await ask('PUT', '/control/live', undefined, usual)
  })

  const start = (host: Member, fields: object = {}) =>
    ask('POST', '/v1/live', host, {
      ...{ title: 'Songs', protocol: 'presence-v1', visibility: 'PUBLIC' },
      ...fields,
    })

  async function listen({ accessToken }: Member) {
    const socket = io(address(), {
      path: '/ws',
      transports: ['websocket'],
      auth: { token: accessToken },
      forceNew: true,
    })
    sockets.push(socket)
    await new Promise<void>(done => socket.on('connect', done))
    const heard: string[] = []
    /** The latest news of each name. */
    const news: Record<string, Record<string, unknown>> = {}
    socket.onAny((name, payload) => {
      const { streamId, stream, message, viewers } = payload
      news[name] = payload
      // Makes one line of the name, text, viewers and stream id, such as 'live:viewers 3' followed
      // by the id. Missing parts are dropped, and so is a viewer count of 0.
      heard.push(
        [name, message?.text, viewers, streamId ?? stream?.id ?? message?.streamId].filter(Boolean).join(' '),
      )
    })
    // Rejects when no acknowledgement comes within 5 seconds.
    const say = (name: string, payload: object) => socket.timeout(5000).emitWithAck(name, payload)
    return { heard, news, say }
  }

  /** A host whose camera has arrived, and what each of their phones may say. */
  async function onAir(host: Member, fields: object = {}) {
    const { stream, connection } = (await start(host, fields)).body
    const say = (what: string, connectionId: string | null = connection.connectionId, as = host) =>
      ask('POST', `/v1/live/${stream.id}/${what}`, as, { connectionId })
    // Must come before 'ready', which is expected to answer LIVE because the camera is there. The
    // name joins the host and the connection, as the media room would list them.
    published.push({ member: `${host.id}:${connection.connectionId}`, source: 'camera' })
    expect((await say('ready')).body).toEqual({ status: 'LIVE' })
    return { id: stream.id as string, connection, say }
  }

  return { ...service, published, start, listen, onAir }
}
