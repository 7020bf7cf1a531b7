/*
 * Offers to follow a member when the caller has only a `UserSummary` and no relationship.
 * `ProfileFollowButton` rules out the cases without a button, then `OfOther` watches the member's
 * profile and takes the relationship from it. While the profile loads for the first time nothing
 * is drawn, and if that fails a retry button takes the place.
 */
import { RotateCw } from 'lucide-react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { sessionUserIdProvider } from '@/core/auth/session'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import type { UserSummary } from '../domain/user_summary'
import { profileViewProvider } from './profile_view'
import { RelationshipFollowButton } from './relationship_follow_button'
import { useRelationActions } from './use_relation_actions'

const buttonTexts = texts({ en: { retry: 'Retry' }, ru: { retry: 'Повторить' } })

/** A button that follows a member of whom only the name is known. It is absent for those who are followed already. */
export function ProfileFollowButton({ user }: { user: UserSummary }) {
  const myId = useWatch(sessionUserIdProvider)
  // The check comes before `OfOther` so that neither a missing session nor the member's own id
  // makes it watch a profile.
  return myId === undefined || myId === user.id ? null : <OfOther user={user} />
}

function OfOther({ user }: { user: UserSummary }) {
  const t = useTexts(buttonTexts)
  const l10n = useLocalizations()
  const provider = profileViewProvider(user.id)
  const profile = useOperations(provider)
  const { value, error, busy } = useWatch(provider)
  const actions = useRelationActions(user.id)
  // A value is looked at before the error, so a failed refresh that leaves the value in place
  // leaves the follow button, too.
  if (value) {
    const { relationship } = value
    if (!relationship || relationship.follow === 'following') return null
    return <RelationshipFollowButton relationship={relationship} {...actions} />
  }
  if (error === undefined) return null
  const label = `${userFacingMessage(l10n, error)} · ${t.retry}`
  return <IconButton icon={RotateCw} size={18} label={label} busy={busy} onClick={() => profile.refresh()} />
}
