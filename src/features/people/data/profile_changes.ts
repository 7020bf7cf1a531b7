import { sessionEvents } from '@/core/auth/session_events'

/** The ids of members whose profile has changed by what was done here. */
export const profileChangesProvider = sessionEvents<string>('profileChanges')
