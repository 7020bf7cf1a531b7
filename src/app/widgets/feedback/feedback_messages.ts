import type { Feedback } from '@/core/errors/feedback'
import { Controller, controllerProvider } from '@/platform/container/container'
import { after } from '@/platform/timers'

const displayTime = 4000

export interface FeedbackMessage {
  readonly id: number
  readonly text: string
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

  readonly show = (text: string): Promise<void> => {
    if (this.state?.isShown && this.state.text === text) return this.#gone
    this.hide()
    this.state = { id: (this.state?.id ?? 0) + 1, text, isShown: true }
    const forget = after(displayTime, this.hide)
    this.#gone = new Promise(settle => {
      this.#end = () => {
        forget()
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

export const feedbackMessagesProvider = controllerProvider('feedbackMessages', () => new FeedbackMessages(), {
  keepAlive: true,
})
