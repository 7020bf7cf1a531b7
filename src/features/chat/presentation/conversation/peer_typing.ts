/*
 * Tells whether the other one is writing in a conversation. A `typing` event turns the state on
 * for `typingShownMs`; it goes off when that time is over, or sooner when a message comes that the
 * member has not sent themselves.
 */
import { sessionUserIdProvider } from '@/core/auth/session'
import { Controller, controllerFamily } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { chatEventsProvider } from '../../data/chat_events'
import { chatLimitsProvider } from '../../domain/chat_limits'

class PeerTyping extends Controller<boolean> {
  #cancel = () => {}

  constructor(private readonly shownMs: number) {
    super(false)
  }

  begin() {
    // Each new sign starts the time over. Without this, the timer of an earlier one would end the
    // state too soon.
    this.#cancel()
    this.#cancel = after(this.shownMs, () => this.end())
    this.state = true
  }

  end() {
    this.#cancel()
    this.state = false
  }

  override dispose() {
    this.#cancel()
  }
}

/** Whether the other one is writing, by the conversation's id. */
export const peerTypingProvider = controllerFamily('peerTyping', (ref, id: string) => {
  const typing = new PeerTyping(ref.watch(chatLimitsProvider).typingShownMs)
  const me = ref.watch(sessionUserIdProvider)
  ref.onDispose(
    ref.watch(chatEventsProvider).listen(event => {
      if (event.conversationId !== id) return
      if (event.kind === 'typing') typing.begin()
      if (event.kind === 'message' && event.message.senderId !== me) typing.end()
    }),
  )
  return typing
})
