import { reporter } from './reporter'
import { UserFacingError } from './user_facing_error'

/** Hears of every failure in the container. What the member is told is only noted. */
export function reportProviderFailure(provider: string, error: unknown): void {
  if (error instanceof UserFacingError) reporter.recordMessage(`${provider} failed: ${error}`)
  else reporter.reportError(error, `${provider} failed`)
}
