/*
 * Records a visit once the app is in the foreground, the page is current and the profile is known
 * not to be blocked by the member.
 */
import { useEffect, useRef } from 'react'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import type { ProfileView } from '@/features/people/domain/profile'
import { peopleActionsProvider } from '@/features/people/presentation/people_actions'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'

/** Tells the service whose profile the member has seen: once, however often the page is come back to. */
export function useVisit(profile: ProfileView | undefined) {
  const actions = useOperations(peopleActionsProvider)
  const { isCurrent } = useLife()
  const isSeen = useWatch(appForegroundProvider) && isCurrent
  const visited = useRef<string>(undefined)
  // A profile or relationship that is missing counts as blocked, so nothing is sent until it is
  // known.
  const isBlocked = profile?.relationship?.blockedByYou ?? true
  const userId = isBlocked ? undefined : profile?.user.id
  useEffect(() => {
    if (!isSeen || userId === undefined || userId === visited.current) return
    // Marked before the call, so that leaving and coming back while it runs sends no second visit.
    visited.current = userId
    void actions.recordVisit(userId)
  }, [actions, isSeen, userId])
}
