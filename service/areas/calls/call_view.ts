/*
 * Shapes a call for the app, with times as ISO text and each side as a summary, or null if the
 * member is not found. The times of answer and end are left out until they are set.
 */
import type { World } from '../../world'
import type { Call } from './calls'

const timeOf = (moment: number) => new Date(moment).toISOString()

/** A call as both of its sides see it. */
export function callView({ members }: World, call: Call) {
  const { id, conversationId, kind, status, createdAt, answeredAt, endedAt } = call
  const summary = (memberId: string) => {
    const member = members.find(memberId)
    return member ? members.summary(member) : null
  }
  return {
    ...{ id, conversationId, kind, status },
    createdAt: timeOf(createdAt),
    caller: summary(call.callerId),
    callee: summary(call.calleeId),
    ...(answeredAt && { answeredAt: timeOf(answeredAt) }),
    ...(endedAt && { endedAt: timeOf(endedAt) }),
  }
}
