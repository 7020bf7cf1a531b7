import type { UserSummary } from '@/features/people/domain/user_summary'

/** A host wants the member on stage. */
export interface CallOnStage {
  readonly streamId: string
  readonly host: UserSummary
  /** The title of the stream, which may be empty. */
  readonly title: string
  /** In milliseconds from now. */
  readonly expiresIn: number
}

/** In milliseconds: no invitation stands longer, whatever its event says. */
export const longestCallOnStage = 5 * 60_000
