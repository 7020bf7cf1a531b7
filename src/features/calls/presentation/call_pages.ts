import type { Navigator } from '@/platform/navigation/navigator'
import { callLocation } from '../calls_locations'
import type { CallSession } from '../domain/call_session'

export const callPagesOf = (nav: Navigator) =>
  nav.stack().filter(({ route }) => route.path === callLocation.path)

/** Opens the call screen, unless it is open already. */
export function showCallScreen(nav: Navigator, phase?: CallSession['phase']) {
  const from = phase === 'incoming' ? 'outside' : undefined
  if (callPagesOf(nav).length === 0) void nav.push(callLocation(), undefined, from)
}

/** Brings the call screen above whatever was opened over it. */
export function raiseCallScreen(nav: Navigator) {
  for (const page of callPagesOf(nav)) nav.close(page)
  showCallScreen(nav)
}
