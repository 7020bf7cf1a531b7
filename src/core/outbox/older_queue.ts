/*
 * Moves messages from a queue in the account's store into the parcel journal, then deletes the
 * queue and its photo files. `takeOverOlderQueue` gathers the messages from two stored keys and a
 * note and hands them one by one to `takeOver`, which makes a parcel of each with its photos. The
 * old places are cleared after the last message has been dealt with.
 */
import { FileError } from '@/platform/files/database'
import { reporter } from '../errors/reporter'
import { isJsonObject, Json, type JsonObject, present } from '../json'
import { ApiException } from '../network/api_exception'
import type { LocalStore } from '../storage/local_store'
import { unlessLost } from '../storage/lost_files'
import type { ParcelJournal } from './parcel_journal'

const keys = ['durable:chat.outbox', 'chat.outbox']
const noteKey = 'chat.outbox'
const filePrefix = 'chat-'

/** Until version 0.7.333, messages waited among what the account had read: they go out like all others. */
export async function takeOverOlderQueue(account: LocalStore, journal: Pick<ParcelJournal, 'keep'>) {
  const stored = await Promise.all(keys.map(key => account.read(key).catch(() => undefined)))
  const noted = account.noted(noteKey)
  if (![...stored, noted].some(Boolean)) return
  const messages = [...stored, noted].flatMap(queue => (Array.isArray(queue?.messages) ? queue.messages : []))
  for (const message of messages.filter(isJsonObject)) {
    try {
      await takeOver(Json.of(message), account, journal)
    } catch (error) {
      // When the store itself fails, the move stops with the old queue still in place, so a later
      // call can begin again. A message that can't be read is reported instead, and those behind
      // it go on.
      if (error instanceof FileError) throw error
      reporter.reportError(error, 'a queued message of an older version')
    }
  }
  for (const key of keys) await account.remove(key)
  account.note(noteKey, undefined)
  for (const name of await account.keptFiles(filePrefix)) await account.deleteKeptFile(name)
}

async function takeOver(message: Json, account: LocalStore, journal: Pick<ParcelJournal, 'keep'>) {
  const { voice, mediaId, location, localPhoto, hasPickedPhoto, ...rest } = message.raw
  // Messages of even older versions, which could hold such things: they are dropped.
  if (voice || mediaId || location) return
  // The message keeps its id: `messageRecall` looks for a `clientMessageId` that equals the id of
  // the parcel.
  const id = message.text('clientMessageId')
  const conversationId = message.text('conversationId')
  const fileOf = (part: string) =>
    unlessLost(account.keptFile(`chat-photo-${id}-${part}`), () => account.keptFiles(filePrefix))
  // An object stands for a photo with two files, the image and its thumbnail; the flag alone
  // stands for the file as it was picked.
  const photo = isJsonObject(localPhoto)
    ? { ...localPhoto, kind: 'image' }
    : hasPickedPhoto
      ? 'picked'
      : undefined
  const files = present({
    picked: photo === 'picked' ? await fileOf('picked') : undefined,
    photo: isJsonObject(photo) ? await fileOf('image.webp') : undefined,
    'photo-small': isJsonObject(photo) ? await fileOf('thumb.webp') : undefined,
  })
  // These three become fields of the parcel itself, so its content goes without them.
  // `conversationId` stays in the content and names the line as well.
  const { clientMessageId: _, createdAt: __, failure: ___, ...content }: JsonObject = rest
  await journal.keep(
    present({
      id,
      kind: 'message',
      line: `chat ${conversationId}`,
      sentAt: message.time('createdAt'),
      content: present({ ...content, photo }) as JsonObject,
      files: files as Record<string, Blob>,
      failure: message.optional.object('failure', ApiException.fromJson),
    }),
  )
}
