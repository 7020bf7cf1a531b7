import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { controllerFamily, family, type Loaded } from '@/platform/container/container'
import { chatEventsProvider } from '../../data/chat_events'
import { chatRepositoryProvider } from '../../data/chat_repository'
import { type ChatMessage, deletedCopy, newerCopy } from '../../domain/chat_message'
import { chatHistoryProvider } from '../conversation/chat_history'

interface MessageKey {
  readonly conversationId: string
  readonly id: string
}

class DistantMessage extends LoadedValue<ChatMessage> {
  hear(news: ChatMessage) {
    // A deleted message may be back, or the event may be late: the service is asked.
    if (this.state.value?.deletedAt && !news.deletedAt) this.upkeep.mayHaveChanged()
    else this.update(known => newerCopy(known, news))
  }

  remove() {
    this.update(known => (known.deletedAt ? known : deletedCopy(known)))
  }
}

/** A message that is asked for by itself, not as a part of its conversation. */
export const distantMessageProvider = controllerFamily(
  'distantMessage',
  (ref, { conversationId, id }: MessageKey) => {
    const chats = ref.watch(chatRepositoryProvider)
    const message = new DistantMessage(() => chats.message(conversationId, id))
    ref.onDispose(
      ref.watch(chatEventsProvider).listen(event => {
        if (event.kind === 'message' && event.message.id === id) message.hear(event.message)
        if (event.kind === 'deleted' && event.messageId === id) message.remove()
      }),
    )
    return accountValue(ref, message)
  },
)

/** One message as it is now, whether it is in the loaded part of its conversation or far above. */
export const singleMessageProvider = family('singleMessage', (ref, key: MessageKey): Loaded<ChatMessage> => {
  const loaded = ref.watch(chatHistoryProvider(key.conversationId), ({ value }) =>
    value?.items.find(({ id }) => id === key.id),
  )
  return loaded ? { value: loaded, busy: false } : ref.watch(distantMessageProvider(key))
})
