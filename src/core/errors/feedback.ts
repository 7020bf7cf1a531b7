import { provider } from '@/platform/container/container'

/** Short messages over whatever screen is open. */
export interface Feedback {
  /** Settles when the message is gone. */
  show(text: string): Promise<void>
}

/** The interface kit overrides it. */
export const feedbackProvider = provider<Feedback>('feedback', () => {
  throw new Error('feedbackProvider must be overridden')
})
