import { useScope, useWatch } from '@/platform/container/react'
import { userActionsProvider } from './user_actions'

export const useUserActions = () => useWatch(userActionsProvider)

/** For a control of the kit: whatever its handler begins runs as the member's action. */
export function useHandler<Args extends unknown[]>(handler: ((...args: Args) => unknown) | undefined) {
  const scope = useScope()
  if (!handler) return undefined
  return (...args: Args) => {
    void scope.read(userActionsProvider).runUserAction(() => handler(...args))
  }
}
