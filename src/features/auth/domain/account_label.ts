import type { AccountLabel } from '@/core/auth/login'
import { type JsonObject, present } from '@/core/json'

/** How a member is shown among the accounts of this phone. `me` may still be another's, or not known yet. */
export function accountLabelFromMe(
  me: JsonObject | undefined,
  userId: string | undefined,
): AccountLabel | undefined {
  const { id, displayName, avatarUrl } = me ?? {}
  if (id !== userId || typeof displayName !== 'string') return undefined
  return present({ name: displayName, avatarUrl: typeof avatarUrl === 'string' ? avatarUrl : undefined })
}
