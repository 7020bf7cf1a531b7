import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { Controller, controllerFamily } from '@/platform/container/container'
import { after } from '@/platform/timers'
import { type ChatRepository, chatRepositoryProvider } from '../data/chat_repository'
import { chatLimitsProvider } from '../domain/chat_limits'

/** In milliseconds. Messages that come in a row are read in one. */
const quiet = 500

/** What the other side hears of who has the conversation open: how far it is read, and that something is written. */
export class ChatSignals extends Controller<void> {
  readonly #id: string
  readonly #chats: Pick<ChatRepository, 'markRead' | 'tellTyping'>
  readonly #typingEveryMs: number
  #readUpTo: string | undefined
  #cancelReading = () => {}
  #cancelTyping: (() => void) | undefined

  constructor(id: string, chats: Pick<ChatRepository, 'markRead' | 'tellTyping'>, typingEveryMs: number) {
    super(undefined)
    this.#id = id
    this.#chats = chats
    this.#typingEveryMs = typingEveryMs
  }

  /** The newest message of the other one is before the member's eyes, until the returned function is called. */
  look(messageId: string): () => void {
    this.#cancelReading()
    this.#cancelReading = after(quiet, () => this.#markRead(messageId))
    return this.#cancelReading
  }

  /** For every change of the text: few of them are told. */
  async typing() {
    if (this.#cancelTyping) return
    const rest = () => {
      this.#cancelTyping?.()
      this.#cancelTyping = undefined
    }
    this.#cancelTyping = after(this.#typingEveryMs, rest)
    await this.#tell(() => this.#chats.tellTyping(this.#id), rest)
  }

  override dispose() {
    this.#cancelReading()
    this.#cancelTyping?.()
  }

  async #markRead(messageId: string) {
    const before = this.#readUpTo
    if (before !== undefined && before >= messageId) return
    this.#readUpTo = messageId
    await this.#tell(
      () => this.#chats.markRead(this.#id, messageId),
      () => {
        this.#readUpTo = before
      },
    )
  }

  /** Nobody waits for it; the next occasion tries again. */
  async #tell(send: () => Promise<void>, undo: () => void) {
    try {
      await send()
    } catch (error) {
      undo()
      if (error instanceof UserFacingError) reporter.recordMessage(`chat signal not sent: ${error}`)
      else reporter.reportError(error, 'chat signal')
    }
  }
}

export const chatSignalsProvider = controllerFamily(
  'chatSignals',
  (ref, id: string) =>
    new ChatSignals(id, ref.watch(chatRepositoryProvider), ref.watch(chatLimitsProvider).typingEveryMs),
)
