import { provider } from '@/platform/container/container'

/** What a message offers to do about it. */
export interface FeedbackAction {
  readonly label: string
  readonly run: () => unknown
}

/** Short messages over whatever screen is open. */
export interface Feedback {
  /**
   * Settles when the message is gone: at the latest when `needless` is aborted, since the member looks at what it tells of,
   * or that is no longer so.
   */
  show(text: string, action?: FeedbackAction, needless?: AbortSignal): Promise<void>
}

/** The interface kit overrides it. */
export const feedbackProvider = provider<Feedback>('feedback', () => {
  throw new Error('feedbackProvider must be overridden')
})
