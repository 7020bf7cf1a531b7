import { sessionUserIdProvider } from '@/core/auth/session'
import type { Outbox } from '@/core/outbox/outbox'
import { ownOutboxProvider, ownParcelsProvider, watchWaiting } from '@/core/outbox/own_outbox'
import type { Parcel } from '@/core/outbox/parcel'
import { family, provider } from '@/platform/container/container'
import { chatEventsProvider } from '../../data/chat_events'
import { showOwnPhoto } from '../../data/message_courier'
import type { ChatMessage } from '../../domain/chat_message'
import type { OutgoingCorrection } from '../../domain/correction'
import type { MessageContent, OutgoingMessage } from '../../domain/outgoing_message'
import { correctionParcels, messageParcels } from './chat_parcels'

const isMessage = (parcel: Parcel): parcel is OutgoingMessage => parcel.kind === messageParcels.name
const isCorrection = (parcel: Parcel): parcel is OutgoingCorrection => parcel.kind === correctionParcels.name

/** What a member sends to conversations. */
export class ChatOutbox {
  constructor(
    private readonly outbox: Pick<Outbox, 'add' | 'drop' | 'retry' | 'state' | 'withdraw'>,
    private readonly myId: string | undefined,
  ) {}

  /** Settles when the phone has stored the message. */
  readonly send = (content: MessageContent): Promise<void> => this.outbox.add(messageParcels, content)

  readonly sendPhoto = (content: MessageContent, picked: Blob): Promise<void> =>
    this.outbox.add(messageParcels, { ...content, photo: 'picked' }, { files: { picked } })

  readonly correct = ({ conversationId, id: messageId }: ChatMessage, text: string): Promise<void> =>
    this.outbox.add(correctionParcels, { conversationId, messageId, text })

  readonly retry = (id: string): Promise<void> => this.outbox.retry(id)
  readonly discard = (id: string): Promise<void> => this.outbox.withdraw(id)

  /** The service has these, whoever said so: an answer may be lost, and its message be there all the same. */
  async arrived(messages: readonly ChatMessage[]) {
    for (const parcel of this.outbox.state) {
      const stored = messages.find(
        ({ clientMessageId, senderId }) => clientMessageId === parcel.id && senderId === this.myId,
      )
      if (!stored || !isMessage(parcel)) continue
      showOwnPhoto(parcel, stored)
      await this.outbox.drop(parcel.id)
    }
  }

  /** Drops corrections of a message that was deleted. */
  async deleted(messageId: string) {
    for (const parcel of this.outbox.state)
      if (isCorrection(parcel) && parcel.content.messageId === messageId) await this.outbox.drop(parcel.id)
  }
}

export const chatOutboxProvider = provider('chatOutbox', ref => {
  const outbox = new ChatOutbox(ref.watch(ownOutboxProvider), ref.watch(sessionUserIdProvider))
  ref.onDispose(
    ref.watch(chatEventsProvider).listen(event => {
      if (event.kind === 'message') void outbox.arrived([event.message])
    }),
  )
  return outbox
})

/** What waits to be sent to a conversation, the oldest first. */
export const waitingMessagesProvider = family('waitingMessages', (ref, conversationId: string) =>
  ref.watch(ownParcelsProvider, parcels =>
    (parcels ?? []).filter(isMessage).filter(({ content }) => content.conversationId === conversationId),
  ),
)

/** The new texts of corrected messages, by their ids, until the service has them. */
export const correctionsProvider = family('corrections', (ref, conversationId: string) => {
  const waiting = (watchWaiting(ref, correctionParcels) ?? []).map(({ content }) => content)
  const here = waiting.filter(each => each.conversationId === conversationId)
  return new Map(here.map(({ messageId, text }) => [messageId, text]))
})
