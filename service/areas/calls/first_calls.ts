/*
 * Makes one past call for every conversation that chats lists for the host, so the chats have to
 * be filled first. A draw from chance decides who called whom, and further draws set the kind and
 * the outcome.
 */
import type { Beginning } from '../../area'
import { idEpoch } from '../../kit/first_content'
import { datedId } from '../../kit/random'
import { type Chats, peerIn } from '../chats/chats'
import type { Call } from './calls'

const minute = 60_000
const hour = 60 * minute
const outcomes = ['ENDED', 'ENDED', 'MISSED', 'CANCELLED', 'DECLINED'] as const

/** The host's calls of the last weeks, with those whom they write to. */
export function firstCalls({ host, chance }: Beginning, chats: Chats): Call[] {
  return chats.listOf(host.id).map((conversation, place): Call => {
    const pair = [host.id, peerIn(conversation, host.id)]
    const [callerId, calleeId] = (chance.happens(0.5) ? pair : pair.reverse()) as [string, string]
    // Place 0 gives two to three hours, place 3 about 9.2 to 10.2. The power adds at least an hour
    // per place, so calls get older down the list.
    const age = 2 * hour + Math.round(place ** 1.8 * hour) + chance.below(hour)
    const createdAt = Date.now() - age
    const status = chance.pick(outcomes)
    const answeredAt = createdAt + 8000
    return {
      id: datedId(idEpoch - age, chance),
      conversationId: conversation.id,
      kind: chance.pick(['AUDIO', 'VIDEO']),
      ...{ callerId, calleeId, createdAt, status },
      ...(status === 'ENDED' && { answeredAt }),
      endedAt: answeredAt + chance.below(40 * minute),
      declineToken: chance.uuid(),
    }
  })
}
