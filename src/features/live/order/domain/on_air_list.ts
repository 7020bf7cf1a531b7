/*
 * Reads who is on air and refuses the whole answer with a `FormatError` at the first broken rule.
 * Each participant is checked alone, then the lineup as a whole, and last the joining times
 * against the server's clock.
 */
import { FormatError, type Json, present, type Reader } from '@/core/json'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'

export interface LiveParticipant {
  readonly user: UserSummary
  readonly role: 'host' | 'guest'
  /** Since when they are on air. Only a host may not be there yet. */
  readonly joinedAt?: Date
}

const roles = { HOST: 'host', GUEST: 'guest' } as const

function must(isSo: boolean, message: string): asserts isSo {
  if (!isSo) throw new FormatError(message)
}

/** A time that does not depend on where the phone is. */
function utc(json: Json, key: string) {
  // A numeric offset passes as well as `Z`, since both fix one moment.
  must(/(Z|[+-]\d\d:\d\d)$/.test(json.text(key)), 'Live participant timestamps must be UTC')
  return json.time(key)
}

function readParticipant(json: Json): LiveParticipant {
  const user = json.object('user', readUserSummary)
  // The key has to be there even for a host who has not come yet; null says so.
  must(json.keys.includes('joinedAt'), 'Invalid live participant')
  const wireRole = json.text('role')
  must(wireRole === 'HOST' || wireRole === 'GUEST', 'Unknown live participant role')
  const role = roles[wireRole]
  const isOnAir = json.optional.text('joinedAt') !== undefined
  must(isOnAir || role === 'host', 'Missing live participation timestamp')
  return present({ user, role, joinedAt: isOnAir ? utc(json, 'joinedAt') : undefined })
}

/** Who is on air: the host comes first. */
export const readLiveParticipants =
  (streamId: string): Reader<readonly LiveParticipant[]> =>
  json => {
    must(json.text('streamId') === streamId, 'Wrong live participant stream')
    const participants = json.list('participants', readParticipant)
    // If the last host stands at index 0, there is exactly one, and in front. `[guest, host]`
    // gives 1 and an empty list gives -1, so both are refused.
    const hasOneHost = participants.findLastIndex(({ role }) => role === 'host') === 0
    const isEachOnce = new Set(participants.map(({ user }) => user.id)).size === participants.length
    must(hasOneHost && isEachOnce, 'Invalid live participant lineup')
    const serverTime = utc(json, 'serverTime')
    const hasCome = participants.every(({ joinedAt }) => !joinedAt || joinedAt <= serverTime)
    must(hasCome, 'Live participant joined after the snapshot')
    return participants
  }
