import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { after } from '@/platform/timers'
import type { CallNeeds } from './call_needs'
import type { OneCall } from './one_call'

/** In milliseconds. The service ends what nobody answers; the phone does when it has heard nothing of that. */
const patience = 15_000

/** Asks the service what has become of a call. */
export async function look(call: OneCall, { service }: Pick<CallNeeds, 'service'>) {
  const { id } = call.facts.call ?? {}
  if (id === undefined) return
  try {
    call.hear(await service.get(id))
  } catch (error) {
    if (error instanceof UserFacingError) reporter.recordMessage(`call not checked with the server: ${error}`)
    else reporter.reportError(error, 'checking a call')
  }
}

/** A call rings for a while only. */
export function endUnanswered(call: OneCall, needs: Pick<CallNeeds, 'service' | 'limits'>) {
  const end = async () => {
    await look(call, needs)
    if (call.isRinging) call.end('missed')
    else if (call.facts.asked && !call.facts.connectedAt) call.end('noAnswer')
  }
  call.atEnd(after(needs.limits().ringTimeoutMs + patience, () => void end()))
}
