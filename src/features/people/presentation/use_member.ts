import { sessionUserIdProvider } from '@/core/auth/session'
import { useWatch } from '@/platform/container/react'
import type { UserSummary } from '../domain/user_summary'
import { myAccountProvider } from './my_account'

/**
 * A member as they are by now, as far as this phone knows. Posts, lists and messages name everybody as they were when
 * they were read; of the signed-in member it knows better, and a change shows everywhere at once.
 */
export function useMember(user: UserSummary): UserSummary {
  const isMe = useWatch(sessionUserIdProvider) === user.id
  const me = useWatch(myAccountProvider, ({ value }) => (isMe ? value : undefined))
  return me ?? user
}
