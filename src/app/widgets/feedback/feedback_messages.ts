import { sessionUserIdProvider } from '@/core/auth/session'
import type { Feedback, FeedbackAction } from '@/core/errors/feedback'
import { Controller, controllerProvider } from '@/platform/container/container'
import { after } from '@/platform/time/timers'

const displayTime = 4_000
/** In milliseconds: a message with a button must be read, thought about and tapped. */
const decisionTime = 8_000

export interface FeedbackMessage {
  readonly id: number
  readonly text: string
  readonly action?: FeedbackAction
  /** False while the message fades, and after that. */
  readonly isShown: boolean
}

/** One message at a time: a new one takes the place of the last. */
export class FeedbackMessages extends Controller<FeedbackMessage | undefined> implements Feedback {
  #gone = Promise.resolve()
  #end = () => {}

  constructor() {
    super(undefined)
  }

  readonly show = (text: string, action?: FeedbackAction, seen?: AbortSignal): Promise<void> => {
    if (seen?.aborted) return Promise.resolve()
    // The same words go on as one message, but not with a button: that may do something else now.
    if (this.state?.isShown && this.state.text === text && !action && !this.state.action) return this.#gone
    this.hide()
    this.state = { id: (this.state?.id ?? 0) + 1, text, isShown: true, ...(action && { action }) }
    const forget = after(action ? decisionTime : displayTime, this.hide)
    seen?.addEventListener('abort', this.hide)
    this.#gone = new Promise(settle => {
      this.#end = () => {
        forget()
        seen?.removeEventListener('abort', this.hide)
        settle()
      }
    })
    return this.#gone
  }

  readonly hide = () => {
    if (this.state) this.state = { ...this.state, isShown: false }
    this.#end()
  }
}

export const feedbackMessagesProvider = controllerProvider(
  'feedbackMessages',
  ref => {
    const messages = new FeedbackMessages()
    // A button that was offered to one account must not stay for the next.
    ref.listen(sessionUserIdProvider, () => messages.state?.action && messages.hide())
    return messages
  },
  { keepAlive: true },
)
