/*
 * Describes to the outbox its two kinds of chat parcel: new messages and corrections of sent ones.
 * Each kind says how its content is read, written, counted and sent, and what follows the
 * service's answer or refusal. Both accepted endings pass through `arrive`, so the conversation
 * learns of a correction the same way as of a new message. The refusals differ: a message stays
 * where it was, while a corrected text goes back to the writing field.
 */
import type { JsonObject } from '@/core/json'
import { countedTexts } from '@/core/l10n/counted_texts'
import { plural } from '@/core/l10n/texts'
import { navigationLocationProvider } from '@/core/navigation/navigation_location'
import { path } from '@/core/network/api_path'
import { courierBy } from '@/core/outbox/courier_by'
import { chatWordsProvider } from '@/core/outbox/half_written'
import { messageRecall } from '@/core/outbox/message_recall'
import type { ParcelKind } from '@/core/outbox/parcel'
import { provider, type Ref } from '@/platform/container/container'
import { chatLocation } from '../../chat_locations'
import { chatRepositoryProvider } from '../../data/chat_repository'
import { deliveredMessagesProvider } from '../../data/delivered_messages'
import { messageCourierProvider, readRawMessage, showOwnPhoto } from '../../data/message_courier'
import { type Correction, readCorrection } from '../../domain/correction'
import {
  lineOf,
  type MessageContent,
  readMessageContent,
  writeMessageContent,
} from '../../domain/outgoing_message'

/** Gives the service's copy of a message to its conversation, before the parcel leaves the outbox. */
const arrive = (ref: Ref, answer: JsonObject, asked: number) => {
  // `hear` has to come first: it makes the message out of the raw answer, and that same message is
  // then told and returned, with the same `asked`.
  const message = ref.read(chatRepositoryProvider).hear(answer, asked)
  ref.read(deliveredMessagesProvider).tell({ message, asked })
  return message
}

/**
 * The outbox in chat_outbox.ts tells kinds apart by comparing `parcel.kind` with this `name`, so
 * the two kinds must never share one.
 */
export const messageParcels: ParcelKind<MessageContent, JsonObject> = {
  name: 'message',
  counted: { en: countedTexts.en.messages, ru: countedTexts.ru.messages },
  read: readMessageContent,
  write: writeMessageContent,
  lineOf,
  courier: messageCourierProvider,
  recall: messageRecall(async (_, { content }) => content.conversationId),
  end: provider('messagesArrived', ref => ({
    // The inner call runs first, so the conversation has been told of the message before
    // `showOwnPhoto` pairs the parcel with it.
    arrived: (parcel, answer, asked) => showOwnPhoto(parcel, arrive(ref, answer, asked)),
    refused({ content }) {
      const location = chatLocation(content.conversationId)
      // Whoever is in the conversation sees there that the message was not sent.
      return ref.read(navigationLocationProvider) === location ? undefined : { location, stays: true }
    },
  })),
}

/**
 * The parcel's id goes along as the idempotency key, so a parcel sent twice carries the same key
 * both times.
 */
export const correctionParcels: ParcelKind<Correction, JsonObject> = {
  name: 'correction',
  counted: {
    en: n => plural(n, { one: `${n} edited message`, other: `${n} edited messages` }),
    // Russian picks the form by the last digits: 1 and 21 take `one`, 3 and 22 take `few`, 5 and
    // 11 take `many`.
    ru: n =>
      plural(n, {
        one: `${n} изменённое сообщение`,
        few: `${n} изменённых сообщения`,
        many: `${n} изменённых сообщений`,
      }),
  },
  read: readCorrection,
  write: correction => ({ ...correction }),
  lineOf,
  courier: courierBy((api, { id: idempotencyKey, content: { conversationId, messageId, text } }) =>
    api.send('PATCH', path`/chats/${conversationId}/messages/${messageId}`, {
      body: { text },
      idempotencyKey,
      read: readRawMessage,
    }),
  ),
  end: provider('correctionsArrived', ref => ({
    arrived: (_, answer, asked) => void arrive(ref, answer, asked),
    // Unlike a refused message, this returns no `stays`: the text is handed back to the
    // conversation's words first, and the location leads to where it can be found.
    refused({ content: { conversationId, text } }) {
      ref.read(chatWordsProvider(conversationId).controller).takeBack({ text })
      return { location: chatLocation(conversationId) }
    },
  })),
}
