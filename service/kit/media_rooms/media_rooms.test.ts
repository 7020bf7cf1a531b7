// What the rooms say to a client; pictures and sounds come to them in journeys/media_rooms.spec.ts.
import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import {
  AddTrackRequest,
  JoinRequest,
  SessionDescription,
  SignalRequest,
  SignalResponse,
  TrackSource,
  TrackType,
  WrappedJoinRequest,
} from '@livekit/protocol'
import { parse } from 'sdp-transform'
import { expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { testService } from '../../testing'
import { MediaRooms } from './media_rooms'

/**
 * Assigned when the service calls guests, so it can be used inside the tests but not while the
 * module loads.
 */
let rooms!: MediaRooms
const { address } = testService({
  more: {
    guests(world) {
      rooms = world.part(MediaRooms)
      return {}
    },
  },
})

/**
 * Each call makes a new pass for the same room, allowed to send both sources. The request goes
 * into the query as base64url and may be arbitrary bytes, so a test can also connect with
 * something that is no join request.
 */
function connect(member: string, request: string | Uint8Array) {
  const query = new URLSearchParams({
    access_token: rooms.token('room', member, ['camera', 'microphone']),
    join_request: Buffer.from(request).toString('base64url'),
  })
  return new WebSocket(`${address().replace('http', 'ws')}/rtc/v1?${query}`)
}

/** A client without media: it offers what a browser has offered once. */
async function enter(member: string) {
  const request = new WrappedJoinRequest({ joinRequest: new JoinRequest().toBinary() })
  const socket = connect(member, request.toBinary())
  // Messages are kept from the start and never taken out, so hears returns at once for a kind that
  // has come before.
  const heard: SignalResponse['message'][] = []
  socket.on('message', (data: Buffer) => heard.push(SignalResponse.fromBinary(data).message))
  const say = (message: SignalRequest['message']) =>
    socket.send(Object.assign(new SignalRequest(), { message }).toBinary())
  // The first member waits until the rooms are loaded.
  const hears = (what: string) =>
    vi.waitFor(() => expect(heard.map(each => each.case as string)).toContain(what))
  await hears('join')
  return {
    socket,
    hears,
    announce(cid: string, type: TrackType, codec = '') {
      const source = type === TrackType.VIDEO ? TrackSource.CAMERA : TrackSource.MICROPHONE
      const simulcastCodecs = codec ? [{ codec, cid }] : []
      say({ case: 'addTrack', value: new AddTrackRequest({ cid, type, source, simulcastCodecs }) })
    },
    /** Gives back the sections of the answer. */
    async offer(browser: string) {
      // The answer is looked up as the first one ever heard, so a client made here can offer just
      // once: a second call would give back the old answer.
      const sdp = await readFile(new URL(`offers/${browser}.sdp`, import.meta.url), 'utf8')
      say({ case: 'offer', value: new SessionDescription({ type: 'offer', sdp }) })
      await hears('answer')
      const answer = heard.find(each => each.case === 'answer')!
      return parse(answer.value.sdp).media
    },
  }
}

const [sound, camera] = ['2d9cd3f9-f206-4c90-b66b-1bb6a77d6e5c', '95aee1ba-141e-49a6-bab3-f9f5101d1a5b']

test.each([
  ['chromium', [sound, camera], { opus: 111, vp8: 96, vp9: 98 }],
  ['firefox', ['no id of', 'the offer'], { opus: 109, vp8: 120, vp9: 121 }],
])('%s sends and gets each track in a section of its own', async (browser, own, codecs) => {
  // Boris has to publish before Anna offers, since his two tracks are what the sendonly sections
  // of her answer carry.
  const boris = await enter('boris')
  boris.announce(sound, TrackType.AUDIO)
  boris.announce(camera, TrackType.VIDEO)
  await boris.offer('chromium')

  const anna = await enter('anna')
  anna.announce(own[0]!, TrackType.AUDIO)
  anna.announce(own[1]!, TrackType.VIDEO, 'vp9')
  // Each section becomes one line of text. Missing values join as empty strings and are trimmed at
  // the end, so the section without direction and codec shrinks to "open"; a port of 0 would show
  // as "false".
  const sections = (await anna.offer(browser)).map(({ direction, port, rtp, ext, simulcast }) => {
    const extensions = (ext ?? []).map(each => each.uri.split(':').at(-1))
    return [port > 0 && 'open', direction, rtp[0]?.payload, ...extensions, simulcast?.list1].join(' ').trim()
  })
  // Directions are the service's: it sends Boris's tracks and receives Anna's. He named no codec
  // and comes as VP8, while she named VP9 and is asked for three sizes, q, h and f.
  expect(sections).toEqual([
    `open sendonly ${codecs.opus} mid`,
    `open sendonly ${codecs.vp8} mid${browser === 'chromium' ? ' rtp-stream-id' : ''}`,
    'open',
    `open recvonly ${codecs.opus} mid`,
    `open recvonly ${codecs.vp9} mid rtp-stream-id q;h;f`,
  ])

  // The order is that in which the tokens were made, so Boris comes first.
  const sent = () => rooms.published('room').map(each => `${each.member} ${each.source}`)
  const ofBoris = ['boris microphone', 'boris camera']
  expect(sent()).toEqual([...ofBoris, 'anna microphone', 'anna camera'])
  rooms.setGrant('room', 'anna', ['camera'])
  // The track is withdrawn before this message is sent, so the list is already right once it is
  // heard.
  await anna.hears('trackUnpublished')
  expect(sent()).toEqual([...ofBoris, 'anna camera'])
  rooms.deleteRoom('room')
  expect(sent()).toEqual([])
})

test('who talks nonsense loses their own line, and nobody else does', async () => {
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {})
  const [anna, boris] = [await enter('anna'), await enter('boris')]
  const stranger = connect('stranger', 'nonsense')
  // Waiting for each close makes sure that both failures have happened before Boris speaks.
  await once(stranger, 'close')
  anna.socket.send(Buffer.from('nonsense'))
  await once(anna.socket, 'close')
  boris.announce(sound, TrackType.AUDIO)
  // The reply shows that his line and the room outlived the two failures, which account for one
  // complaint each.
  await boris.hears('trackPublished')
  expect(complaints).toHaveBeenCalledTimes(2)
  rooms.deleteRoom('room')
})
