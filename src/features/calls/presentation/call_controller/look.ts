import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { after } from '@/platform/time/timers'
import type { CallNeeds } from './call_needs'
import type { OneCall } from './one_call'

/** In milliseconds: how long the phone waits to hear from the service that a call is over, before it ends it itself. */
const patience = { answer: 15_000, news: 2_000 }

/** Asks the service what has become of a call. */
export async function ask(call: OneCall, { service }: Pick<CallNeeds, 'service'>) {
  if (call.id !== undefined) call.hear(await service.get(call.id))
}

/** The same where a failure changes nothing. */
export async function look(call: OneCall, needs: Pick<CallNeeds, 'service'>) {
  try {
    await ask(call, needs)
  } catch (error) {
    if (error instanceof UserFacingError)
      reporter.recordMessage(`call ${call.id} not checked with the server: ${error}`)
    else reporter.reportError(error, 'checking a call')
  }
}

/** The room is gone, perhaps because the call is over. The news of that may come a moment later than the loss. */
export async function endLost(call: OneCall, needs: Pick<CallNeeds, 'service'>) {
  const end = () => call.end(call.facts.isJoined ? 'connectionLost' : 'couldNotConnect')
  call.learn({ isRoomGone: true })
  call.atEnd(after(patience.news, end))
  await look(call, needs)
  end()
}

/** Ends the call if nobody answers it in time. */
export function endUnanswered(call: OneCall, needs: Pick<CallNeeds, 'service' | 'limits'>) {
  const end = async () => {
    await look(call, needs)
    if (call.isRinging) call.end('missed')
    else if (call.facts.asked && !call.facts.connectedAt) call.end('noAnswer')
  }
  call.atEnd(after(needs.limits().ringTimeoutMs + patience.answer, () => void end()))
}
