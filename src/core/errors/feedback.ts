import { provider } from '@/platform/container/container'

/** Short messages over whatever screen is open. */
export interface Feedback {
  show(text: string): void
}

/** The interface kit overrides it. */
export const feedbackProvider = provider<Feedback>('feedback', () => {
  throw new Error('feedbackProvider must be overridden')
})
