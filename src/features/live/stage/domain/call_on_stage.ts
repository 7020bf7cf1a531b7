import type { UserSummary } from '@/features/people/domain/user_summary'

/** A host wants the member on stage. */
export interface CallOnStage {
  readonly streamId: string
  readonly host: UserSummary
  /** Of the stream; it may be empty. */
  readonly title: string
  /** In milliseconds from now. */
  readonly expiresIn: number
}

/** In milliseconds: whatever is said, none stands longer. */
export const longestCallOnStage = 5 * 60_000
