import { provider } from '@/platform/container/container'
import { sessionUserIdProvider } from '../auth/session'
import { localizationsProvider } from '../l10n/localizations'
import { ApiException } from '../network/api_exception'
import { type Feedback, feedbackProvider } from './feedback'
import { reporter } from './reporter'
import { UserFacingError, userFacingMessage } from './user_facing_error'

/**
 * How an action is run, and its failure told.
 *
 * Whatever a member sets going runs through `runUserAction`: a press, a choice, a pull. The buttons and rows of the
 * kit do that with every handler; a bare element must do it itself.
 *
 * - It ends, also when its page is left at once: an operation keeps its controller.
 * - Who pressed hears of a failure, wherever they are by then. Another account that has signed in meanwhile does not:
 *   then it waits until they are back.
 * - A `UserFacingError` is told in its own words. Whatever else fails is reported, and told in general ones.
 * - What was given up, by the member or with the session, is no failure.
 *
 * A view that shows a failure in its own place catches it itself, and nothing is told twice.
 */
export const userActionsProvider = provider(
  'userActions',
  ref => {
    const showFeedback: Feedback['show'] = (...message) => ref.read(feedbackProvider).show(...message)
    const tell = (error: unknown) =>
      void showFeedback(userFacingMessage(ref.read(localizationsProvider), error))

    /** Answers whether the action succeeded, and never fails itself. */
    const runUserAction = async (action: () => unknown): Promise<boolean> => {
      const member = ref.read(sessionUserIdProvider)
      try {
        await action()
        return true
      } catch (error) {
        if (!(error instanceof UserFacingError)) reporter.reportError(error, "a member's action")
        if (isGivenUp(error)) return false
        if ([member, undefined].includes(ref.read(sessionUserIdProvider))) tell(error)
        else if (member !== undefined) {
          const stop = ref.listen(sessionUserIdProvider, now => {
            if (now !== member) return
            stop()
            tell(error)
          })
        }
        return false
      }
    }

    return { runUserAction, showFeedback }
  },
  { keepAlive: true },
)

const isGivenUp = (error: unknown) => error instanceof ApiException && error.isCancelled
