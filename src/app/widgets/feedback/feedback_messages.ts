import { sessionUserIdProvider } from '@/core/auth/session'
import type { Feedback, FeedbackAction } from '@/core/errors/feedback'
import { Controller, controllerProvider } from '@/platform/container/container'
import { type Lifecycle, lifecycleProvider } from '@/platform/page/lifecycle'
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

  constructor(private readonly lifecycle: Lifecycle) {
    super(undefined)
  }

  readonly show = (text: string, action?: FeedbackAction, needless?: AbortSignal): Promise<void> => {
    if (needless?.aborted) return Promise.resolve()
    // The same words go on as one message, but not with a button: that may do something else now.
    if (this.state?.isShown && this.state.text === text && !action && !this.state.action) return this.#gone
    this.hide()
    this.state = { id: (this.state?.id ?? 0) + 1, text, isShown: true, ...(action && { action }) }
    const forget = this.#hideAfter(action ? decisionTime : displayTime)
    needless?.addEventListener('abort', this.hide)
    this.#gone = new Promise(settle => {
      this.#end = () => {
        forget()
        needless?.removeEventListener('abort', this.hide)
        settle()
      }
    })
    return this.#gone
  }

  /** Whoever has put the app away reads nothing: the time begins anew when they are back. */
  #hideAfter(time: number): () => void {
    let isRead = false
    let cancel = () => {}
    const look = () => {
      const isInFront = this.lifecycle.state === 'resumed'
      if (isInFront === isRead) return
      isRead = isInFront
      cancel()
      if (isRead) cancel = after(time, this.hide)
    }
    const stop = this.lifecycle.listen(look)
    look()
    return () => {
      stop()
      cancel()
    }
  }

  readonly hide = () => {
    if (this.state) this.state = { ...this.state, isShown: false }
    this.#end()
  }
}

export const feedbackMessagesProvider = controllerProvider(
  'feedbackMessages',
  ref => {
    const messages = new FeedbackMessages(ref.watch(lifecycleProvider))
    // A button that was offered to one account must not stay for the next.
    ref.listen(sessionUserIdProvider, () => messages.state?.action && messages.hide())
    return messages
  },
  { keepAlive: true },
)
