import { type Errands, errandsProvider } from '@/core/errands'
import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { Controller, controllerFamily } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { type ChatRepository, chatRepositoryProvider } from '../../data/chat_repository'
import { chatLimitsProvider } from '../../domain/chat_limits'

/** In milliseconds. Messages that come in a row are read in one. */
const pause = 500

type Chats = Pick<ChatRepository, 'markRead' | 'tellTyping'>

/** What the other side hears of who has the conversation open: how far it is read, and that something is written. */
export class ChatSignals extends Controller<void> {
  #readUpTo = ''
  #seen: string | undefined
  #cancelReading: (() => void) | undefined
  #cancelTyping: (() => void) | undefined

  constructor(
    private readonly id: string,
    private readonly chats: Chats,
    private readonly errands: Pick<Errands, 'run'>,
    private readonly typingEveryMs: number,
  ) {
    super(undefined)
  }

  /** The newest message of the other one is before the member's eyes, until the returned function is called. */
  look(messageId: string): () => void {
    this.#seen = messageId
    // It is not put off by the next message, or who gets one after the other would never have read any.
    this.#cancelReading ??= after(pause, () => {
      this.#cancelReading = undefined
      if (this.#seen !== undefined) this.#markRead(this.#seen)
    })
    return () => {
      this.#seen = undefined
    }
  }

  /** To be called at every change of the text. Only few of them are told. */
  async typing() {
    if (this.#cancelTyping) return
    const rest = () => {
      this.#cancelTyping?.()
      this.#cancelTyping = undefined
    }
    this.#cancelTyping = after(this.typingEveryMs, rest)
    try {
      await this.chats.tellTyping(this.id)
    } catch (error) {
      // The next letter tries again.
      rest()
      if (error instanceof UserFacingError) reporter.recordMessage(`typing not told: ${error}`)
      else reporter.reportError(error, 'typing')
    }
  }

  override dispose() {
    this.#cancelReading?.()
    this.#cancelTyping?.()
  }

  #markRead(messageId: string) {
    if (this.#readUpTo >= messageId) return
    this.#readUpTo = messageId
    this.errands.run(`chat ${this.id} read`, () => this.chats.markRead(this.id, messageId))
  }
}

export const chatSignalsProvider = controllerFamily(
  'chatSignals',
  (ref, id: string) =>
    new ChatSignals(
      id,
      ref.watch(chatRepositoryProvider),
      ref.watch(errandsProvider),
      ref.watch(chatLimitsProvider).typingEveryMs,
    ),
)
