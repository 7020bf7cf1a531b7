import { useEffect, useMemo, useRef } from 'react'
import { useScope } from '@/platform/container/react'
import { localizationsProvider } from '../l10n/localizations'
import { feedbackProvider } from './feedback'
import { UserFacingError, userFacingMessage } from './user_facing_error'

/** What a view uses for the member's actions. Errors are not shown any more once the view is gone. */
export function useUserActions() {
  const scope = useScope()
  const isThere = useRef(false)
  useEffect(() => {
    isThere.current = true
    return () => {
      isThere.current = false
    }
  }, [])

  return useMemo(() => {
    const showFeedback = (text: string) => scope.read(feedbackProvider).show(text)

    const showUserFacingError = (error: unknown) => {
      if (isThere.current) void showFeedback(userFacingMessage(scope.read(localizationsProvider), error))
    }

    /** Answers whether the action succeeded. Only failures that are not meant for the member reach the caller. */
    const runUserAction = async (action: () => Promise<unknown>): Promise<boolean> => {
      try {
        await action()
        return true
      } catch (error) {
        if (!(error instanceof UserFacingError)) throw error
        showUserFacingError(error)
        return false
      }
    }

    return { runUserAction, showUserFacingError, showFeedback }
  }, [scope])
}
