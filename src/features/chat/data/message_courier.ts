/*
 * Brings one outgoing message to the service, together with its photo if it has one. A picked
 * photo is prepared, then uploaded, then the message is sent with the photo's id; after the first
 * two steps the progress is handed to `keep`, so that a later attempt goes on from there. The
 * provider binds these steps to the API client of one account.
 */
import { type Json, type JsonObject, present } from '@/core/json'
import { ApiException } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import type { Courier } from '@/core/outbox/parcel'
import { fileOf } from '@/core/outbox/parcel_journal'
import { accountApiClientProvider } from '@/core/providers'
import { showOwnCopy } from '@/features/media/data/own_copies'
import { filesOf, pack, unpack } from '@/features/media/domain/packed_media'
import { family } from '@/platform/container/container'
import { wireIdOf } from '../domain/chat_gif'
import { type ChatMessage, readChatMessage } from '../domain/chat_message'
import type { MessageContent, OutgoingMessage } from '../domain/outgoing_message'
import type { ChatPhotos } from './chat_photos'

/**
 * Packing, unpacking and the kept file all go by this name, so they have to agree on it.
 */
const photoName = 'photo'

export interface MessageRoad {
  /** Gives the message as the service has it, in its own words. */
  readonly send: (message: OutgoingMessage) => Promise<JsonObject>
  readonly photos: () => Promise<ChatPhotos>
}

/** Gives a message as the service wrote it, for whoever keeps it. Throws if the app can't read it. */
export function readRawMessage(json: Json): JsonObject {
  readChatMessage(json)
  return json.raw
}

/** A photo is made ready, and goes first: each step once, also when a later one fails. */
export const messageCourier = ({ send, photos }: MessageRoad): Courier<MessageContent, JsonObject> =>
  async function deliver(message, keep): Promise<JsonObject | undefined> {
    const { id, content, files } = message
    const { photo, photoId } = content
    if (!photo) return send(message)
    if (photo === 'picked') {
      if (!files.picked) throw photoGone()
      const ready = await (await photos()).prepare(files.picked)
      const kept = await keep({
        content: { ...content, photo: pack(ready) },
        files: filesOf(photoName, ready),
      })
      // The kept message now holds the packed photo instead of 'picked', so the second round goes
      // straight to the upload. If `keep` gives nothing, the delivery ends here without sending.
      return kept && deliver(kept, keep)
    }
    const upload = async (isLost: boolean) => {
      const ready = unpack(photoName, photo, files)
      if (!ready) throw photoGone()
      const uploaded = await (await photos()).upload(ready, { keptAs: fileOf(id, photoName), isLost })
      return keep({ content: { ...content, photoId: uploaded } })
    }
    // A photoId from an earlier attempt means that the photo is already uploaded.
    const complete = photoId === undefined ? await upload(false) : message
    try {
      // The await matters: without it a failed send would get past the catch below.
      return complete && (await send(complete))
    } catch (error) {
      // The service removes a photo that belongs to no message after a while: then it is uploaded again.
      if (!(error instanceof ApiException) || error.code !== 'chat_photo_unavailable') throw error
      // This happens once per delivery: the second send is outside the try, so its failure goes to
      // the caller.
      const again = await upload(true)
      return again && send(again)
    }
  }

const photoGone = () => new ApiException({ statusCode: 404, code: 'chat_photo_unavailable' })

export const messageCourierProvider = family('messageCourier', (ref, userId: string) => {
  const api = ref.watch(accountApiClientProvider(userId))
  return messageCourier({
    // The message's own id goes along as clientMessageId, by which a recall finds it again.
    send: ({ id, content: { conversationId, text, postId, liveId, replyToId, photoId, gif } }) =>
      api.send('POST', path`/chats/${conversationId}/messages`, {
        body: present({
          clientMessageId: id,
          text,
          postId,
          liveId,
          replyToId,
          photoId,
          gifId: gif && wireIdOf(gif),
        }),
        read: readRawMessage,
      }),
    async photos() {
      // The photo code is loaded only when a message needs it, and a failed load is reported as an
      // ApiException.
      const { chatPhotosProvider } = await import('./chat_photos').catch(cause => {
        throw ApiException.ofFailure(cause)
      })
      return ref.watch(chatPhotosProvider(userId))
    },
  })
})

/**
 * Does nothing unless the photo was prepared here and the stored message has one, too.
 */
export function showOwnPhoto(message: OutgoingMessage, stored: ChatMessage) {
  const { photo } = message.content
  const ready = photo && photo !== 'picked' ? unpack(photoName, photo, message.files) : undefined
  if (ready && stored.photo) showOwnCopy(stored.photo, ready)
}
