import { useEffect, useRef } from 'react'
import { reporter } from '@/core/errors/reporter'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import type { ProfileView } from '@/features/people/domain/profile'
import { peopleActionsProvider } from '@/features/people/presentation/people_actions'
import { useOperations, useScope, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { wantedAppearanceProvider } from '../tavo_plus/appearance'

/** Tells the service whose profile the member has seen: once, however often the page is come back to. */
export function useVisit(profile: ProfileView | undefined) {
  const scope = useScope()
  const actions = useOperations(peopleActionsProvider)
  const { isCurrent } = useLife()
  const isSeen = useWatch(appForegroundProvider) && isCurrent
  const visited = useRef<string>(undefined)
  const isBlocked = profile?.relationship?.blockedByYou ?? true
  const userId = isBlocked ? undefined : profile?.user.id
  useEffect(() => {
    if (!isSeen || userId === undefined || userId === visited.current) return
    visited.current = userId
    const visit = async () => {
      // A member who has asked to leave no trace leaves none, even if the service has not heard of that yet.
      await scope.read(ownOutboxProvider).restored()
      if (!scope.read(wantedAppearanceProvider)?.profileIncognito) await actions.recordVisit(userId)
    }
    visit().catch(error => reporter.reportError(error, 'a visit that was not recorded'))
  }, [scope, actions, isSeen, userId])
}
