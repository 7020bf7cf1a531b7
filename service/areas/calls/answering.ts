import { setTimeout as after } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { talks } from '../../content/index'
import { MediaRooms } from '../../kit/media_rooms/media_rooms'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { talker } from '../chats/talkative'
import type { Call, Calls } from './calls'

const fileOf = (path: string) => fileURLToPath(new URL(`../../content/${path}`, import.meta.url))

/** Answers calls to one member, unless somebody has signed in as her: whoever tries Tavo alone can have a call. */
export function answering(world: World, calls: Calls) {
  const pause = (ms: number) => after(ms, undefined, { ref: false })

  async function talk(call: Call) {
    const { connection } = calls.accept({ memberId: call.calleeId, loginId: '' }, call.id)
    const sent = call.kind === 'VIDEO' ? (['microphone', 'camera'] as const) : (['microphone'] as const)
    await world.part(MediaRooms).perform(connection.token, fileOf(talks[0]!.file), sent)
    while (call.status === 'ACTIVE') {
      calls.heartbeat(call.calleeId, call.id, connection.connectionId)
      await pause(world.config.rules.calls.heartbeatIntervalMs)
    }
  }

  calls.news.on('incoming', async call => {
    const isAlone = () => world.realtime.linesOf(call.calleeId).length === 0
    if (world.members.find(call.calleeId)?.username !== talker || !isAlone()) return
    await pause(3000)
    if (call.status !== 'RINGING' || !isAlone()) return
    await talk(call).catch(error => {
      // Somebody has signed in as her meanwhile, and has taken the call over.
      if (!(error instanceof Refusal)) throw error
    })
  })
}
