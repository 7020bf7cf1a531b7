/*
 * Keeps the conversations in memory and tells their members of what changes. A message from the
 * app enters through send, which looks for a repeat, checks permissions and hands over to put;
 * controls call put directly. Writing, editing, deleting and restoring take a fresh moment from
 * now, change the list in place and then emit realtime events, with views computed for each
 * reader. Messages stay oldest first with ids that rise as text, and sorting, paging and read
 * marks rest on that.
 */
import { EventEmitter } from 'node:events'
import { datedId } from '../../kit/random'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Uploads } from '../media/uploads'
import { Sanctions } from '../moderation/sanctions'
import type { Member } from '../people/members'
import { thingsOf } from './message_things'

export const kinds = ['TEXT', 'POST_SHARE', 'LIVE_SHARE', 'STORY_REPLY', 'CALL'] as const
export const gifIds = ['accordion', 'trumpet-festival'] as const
export const callKinds = ['AUDIO', 'VIDEO'] as const
export const callStatuses = ['RINGING', 'ACTIVE', 'ENDED', 'MISSED', 'DECLINED', 'CANCELLED'] as const

/** In microseconds. */
type Moment = number

/** What its writer puts into a message. Things of other areas (a post, a stream, a story) are named by their ids. */
export interface MessageContent {
  kind?: (typeof kinds)[number]
  text?: string
  gifId?: (typeof gifIds)[number]
  photoId?: string
  replyToId?: string
  postId?: string
  liveId?: string
  storyId?: string
  record?: CallRecord
}

/** The entry that a call leaves in the chat. */
export interface CallRecord {
  callId: string
  kind: (typeof callKinds)[number]
  status: (typeof callStatuses)[number]
  callerId: string
  durationSeconds?: number
}

/**
 * Stored messages are not changed but replaced by a new object with the same id. That keeps their
 * place in the list, while a new updatedAt brings them into the list of changes.
 */
export interface Message extends Readonly<MessageContent> {
  /** Sorts as text by the time of writing. */
  readonly id: string
  readonly senderId: string
  readonly clientMessageId: string
  readonly createdAt: Moment
  readonly updatedAt: Moment
  readonly editedAt?: Moment
  readonly deletedAt?: Moment
}

/**
 * The revision rises with each counted message and each move of the read mark, and does not fall
 * when the count does. The last read id is absent until something is read.
 */
interface Reader {
  unreadCount: number
  unreadRevision: number
  lastReadId?: string
}

export interface Conversation {
  id: string
  /** The oldest first. */
  messages: Message[]
  readers: ReadonlyMap<string, Reader>
}

const editHours = 48

/**
 * Date holds milliseconds, so the last three digits are put in before the Z: 1_234_567 becomes
 * 1970-01-01T00:00:01.234567Z. The padding keeps the width fixed, which comparing these texts
 * requires.
 */
export const writeMoment = (moment: Moment) =>
  new Date(moment / 1000).toISOString().replace('Z', `${String(moment % 1000).padStart(3, '0')}Z`)

/** Talks between two members, and who has read what of them. */
export class Chats {
  /** What members write in the app themselves, without what the service writes in their names. */
  readonly written = new EventEmitter<{ message: [conversation: Conversation, message: Message] }>()
  /** What the other one may want to hear of while they do not look. */
  readonly news = new EventEmitter<{
    message: [conversation: Conversation, message: Message]
    read: [conversation: Conversation, memberId: string, messageId: string]
  }>()
  readonly #all = new Map<string, Conversation>()
  readonly #sanctions: Sanctions
  #lastMoment = 0

  constructor(private readonly world: World) {
    this.#sanctions = world.part(Sanctions)
    // A block bears on canMessage and canCall in the views of both sides, so both get a new one.
    world.news.on('blocked', (byId, id) => {
      const conversation = this.between(byId, id)
      if (conversation) this.#tellBoth(conversation)
    })
    // Of a member's fields, these two audiences decide who may write or call, so other changes
    // send nothing from here.
    world.news.on('changed', ({ id, messagesFrom, callsFrom }, before) => {
      if (messagesFrom === before.messagesFrom && callsFrom === before.callsFrom) return
      for (const each of this.#all.values()) if (each.readers.has(id)) this.#tellBoth(each)
    })
  }

  /** Never the same moment twice, also within one tick of the clock. */
  now(): Moment {
    // With the clock at 5 ms, three calls give 5000, 5001 and 5002. If the clock is set back, the
    // moments still rise.
    this.#lastMoment = Math.max(this.#lastMoment + 1, Date.now() * 1000)
    return this.#lastMoment
  }

  add(conversation: Conversation) {
    this.#all.set(conversation.id, conversation)
    // These messages did not pass through put, so the reading rule of their photos is set here.
    for (const each of conversation.messages) this.#keepPhotoBetween(conversation, each)
  }

  between(one: string, other: string) {
    // The order of the two does not matter, but they must differ: one id given twice would match
    // any conversation of that member.
    return [...this.#all.values()].find(({ readers }) => readers.has(one) && readers.has(other))
  }

  open(one: string, other: string): Conversation {
    const known = this.between(one, other)
    if (known) return known
    const reader = () => ({ unreadCount: 0, unreadRevision: 0 })
    // The reader is made inside the map call so that each member has an object of their own; a
    // shared one would mix their counts.
    const readers = new Map([one, other].map(id => [id, reader()]))
    const conversation = { id: crypto.randomUUID(), messages: [], readers }
    this.add(conversation)
    return conversation
  }

  of(memberId: string, id: string): Conversation {
    const conversation = this.#all.get(id)
    // An unknown id and someone else's conversation get the same answer, so an outsider does not
    // learn which ids exist.
    if (!conversation?.readers.has(memberId)) throw new Refusal(404, 'not_found')
    return conversation
  }

  /** The conversations in which something was written, the latest first. */
  listOf(memberId: string) {
    const last = ({ messages }: Conversation) => messages.at(-1)!.id
    return [...this.#all.values()]
      .filter(({ readers, messages }) => readers.has(memberId) && messages.length > 0)
      .sort((a, b) => (last(a) < last(b) ? 1 : -1))
  }

  canWrite(writerId: string, otherId: string) {
    return this.#isOpenTo(writerId, otherId, 'messagesFrom')
  }

  canCall(callerId: string, otherId: string) {
    return this.#isOpenTo(callerId, otherId, 'callsFrom')
  }

  send(conversation: Conversation, senderId: string, clientMessageId: string, content: MessageContent) {
    // Comes before the checks, so a client that repeats a request gets its message back even if it
    // has since been muted or blocked. The key counts per sender and conversation. A deleted
    // message keeps its key, so repeating it does not write it again.
    const known = conversation.messages.find(
      each => each.clientMessageId === clientMessageId && each.senderId === senderId,
    )
    if (known) return known
    this.#sanctions.check(senderId, 'MUTE')
    const otherId = peerIn(conversation, senderId)
    if (!this.canWrite(senderId, otherId)) throw new Refusal(403, 'cannot_message')
    if ((content.gifId || content.photoId) && !this.world.members.get(senderId).hasTavoPlus)
      throw new Refusal(403, 'tavo_plus_required')
    if (content.photoId) this.#checkPhoto(senderId, content.photoId)
    const message = this.put(conversation, senderId, { clientMessageId, ...content })
    this.written.emit('message', conversation, message)
    return message
  }

  /** Stores a message, and tells of it. */
  put(conversation: Conversation, senderId: string, fields: Partial<Message>): Message {
    const at = this.now()
    // The fields come last and win over the defaults. A control can thus set an old createdAt,
    // while the id and the place in the list still follow the time of writing.
    const message: Message = {
      id: this.#nextId(conversation),
      senderId,
      clientMessageId: crypto.randomUUID(),
      createdAt: at,
      updatedAt: at,
      ...fields,
    }
    conversation.messages.push(message)
    this.#keepPhotoBetween(conversation, message)
    const readerId = peerIn(conversation, senderId)
    // Calls that ended or were declined do not count as unread, nor do messages of one's own.
    if (isUnknownTo(readerId, message)) {
      const reader = conversation.readers.get(readerId)!
      reader.unreadCount++
      reader.unreadRevision++
    }
    this.#tellOf(conversation, 'message:new', message)
    this.news.emit('message', conversation, message)
    return message
  }

  edit(conversation: Conversation, memberId: string, id: string, text: string) {
    const message = this.#own(conversation, memberId, id)
    this.#sanctions.check(memberId, 'MUTE')
    // A message without text, such as a lone photo or gif, cannot be given one later.
    if (message.deletedAt || message.text === undefined) throw new Refusal(409, 'not_editable')
    // Moments are microseconds: 48 hours are 48 * 3600 * 1e6 = 172_800_000_000. The age counts
    // from createdAt, so an earlier edit does not extend the time.
    if (this.now() - message.createdAt > editHours * 3600 * 1e6)
      throw new Refusal(409, 'edit_window_over', { hours: editHours })
    const at = this.now()
    const edited = { ...message, text, editedAt: at, updatedAt: at }
    this.#replace(conversation, edited)
    this.#tellOf(conversation, 'message:updated', edited)
    return edited
  }

  delete(conversation: Conversation, memberId: string, id: string) {
    const message = this.#own(conversation, memberId, id)
    if (message.deletedAt) return
    const { clientMessageId, createdAt, senderId } = message
    const at = this.now()
    // The entry stays in the list without its content, so that the changes can report the deletion
    // and read marks still find the id. Leaving out photoId also closes the photo to both members.
    const rest: Message = { id, senderId, clientMessageId, createdAt, updatedAt: at, deletedAt: at }
    this.#replace(conversation, rest)
    for (const each of conversation.readers.keys())
      this.world.realtime.emit(each, 'message:deleted', { conversationId: conversation.id, messageId: id })
    this.#tellIfLast(conversation, rest)
  }

  /** Brings back a deleted message. */
  restore(conversation: Conversation, message: Message) {
    // Needs the message as it was before the deletion, since the stored entry has lost its
    // content. The new updatedAt carries it to clients that ask for changes.
    const restored = { ...message, updatedAt: this.now() }
    this.#replace(conversation, restored)
    this.#tellOf(conversation, 'message:updated', restored)
  }

  /** Notes how far a member has read. The mark only moves forward. */
  read(conversation: Conversation, memberId: string, messageId: string) {
    const reader = conversation.readers.get(memberId)!
    const message = this.message(conversation, messageId)
    // Ids compare as text in the order of writing, so an older or the same message ends here
    // without an event.
    if (reader.lastReadId !== undefined && reader.lastReadId >= message.id) return
    reader.lastReadId = message.id
    // Counted afresh from the mark: with five unread messages, reading the third leaves two.
    reader.unreadCount = conversation.messages.filter(
      each => each.id > message.id && isUnknownTo(memberId, each),
    ).length
    reader.unreadRevision++
    this.#tellBoth(conversation)
    // Goes to the reader; the other side learns of the mark from peerLastReadMessageId in the
    // updated conversation.
    this.world.realtime.emit(memberId, 'chat:read', {
      userId: memberId,
      conversationId: conversation.id,
      messageId: message.id,
    })
    this.news.emit('read', conversation, memberId, message.id)
  }

  type(conversation: Conversation, memberId: string) {
    this.world.realtime.emit(peerIn(conversation, memberId), 'chat:typing', {
      conversationId: conversation.id,
      userId: memberId,
    })
  }

  message({ messages }: Conversation, id: string): Message {
    const message = messages.findLast(each => each.id === id)
    if (!message) throw new Refusal(404, 'not_found')
    return message
  }

  /** Each photo serves one message. */
  #checkPhoto(senderId: string, id: string) {
    const photo = this.world.storage.find(id)
    // A mayRead that is already set means that the photo belongs to a message. Deleting that
    // message does not clear it, so the photo cannot be sent again.
    if (!this.world.part(Uploads).isBy(senderId, id) || photo?.kind !== 'IMAGE' || photo.mayRead)
      throw new Refusal(404, 'chat_photo_unavailable')
  }

  /** Both members may see the photo as long as its message is there. */
  #keepPhotoBetween({ readers, messages }: Conversation, { photoId }: Message) {
    if (!photoId) return
    // The rule looks into the live list at each request, so it ends with the message. It holds on
    // to this very array: changes must be made in place, as a new array in the conversation would
    // leave the rule reading the old one.
    this.world.storage.find(photoId)!.mayRead = memberId =>
      readers.has(memberId) && messages.some(each => each.photoId === photoId)
  }

  #own(conversation: Conversation, memberId: string, id: string) {
    const message = this.message(conversation, id)
    if (message.senderId !== memberId) throw new Refusal(403, 'forbidden')
    return message
  }

  #replace({ messages }: Conversation, message: Message) {
    // The id must be in the list, otherwise the index is -1 and the message is lost to the
    // conversation.
    messages[messages.findIndex(each => each.id === message.id)] = message
  }

  #nextId({ messages }: Conversation) {
    // The first 12 hex digits of an id are read as its milliseconds. If the last message has 1000
    // and the clock also says 1000, the next gets 1001, so ids rise within one millisecond. An
    // empty list gives 0, and the clock decides.
    const last = Number.parseInt(messages.at(-1)?.id.replace('-', '').slice(0, 12) ?? '0', 16)
    return datedId(Math.max(last + 1, Date.now()))
  }

  #isOpenTo(id: string, otherId: string, audience: 'messagesFrom' | 'callsFrom') {
    const { members, relations } = this.world
    const other: Member | undefined = members.find(otherId)
    // A member who is gone can be neither written to nor called. A block outweighs the audience,
    // and 'FOLLOWING' asks whether the other one follows the writer, not the reverse.
    if (!other || relations.isBlocked(id, otherId)) return false
    return (
      other[audience] === 'EVERYONE' ||
      (other[audience] === 'FOLLOWING' && relations.follows.has(otherId, id))
    )
  }

  #tellOf(conversation: Conversation, name: string, message: Message) {
    for (const each of conversation.readers.keys())
      this.world.realtime.emit(each, name, {
        message: this.messageView(conversation, message, each),
      })
    this.#tellIfLast(conversation, message)
  }

  /** The app's list of conversations shows the last message of each, and listens to nothing else. */
  #tellIfLast(conversation: Conversation, message: Message) {
    // Compares objects, not ids, so the message must already be stored in the list when this is
    // called.
    if (conversation.messages.at(-1) === message) this.#tellBoth(conversation)
  }

  #tellBoth(conversation: Conversation) {
    for (const each of conversation.readers.keys())
      if (this.world.members.find(each))
        this.world.realtime.emit(each, 'chat:updated', { conversation: this.view(conversation, each) })
  }

  /** A message as this member sees it. */
  messageView({ id: conversationId }: Conversation, message: Message, readerId: string) {
    const { id, senderId, clientMessageId, kind = 'TEXT', text, gifId, replyToId, record } = message
    const { createdAt, updatedAt, editedAt, deletedAt } = message
    // The ids of photo, post, stream and story are not copied; thingsOf gets the reader and adds
    // what belongs to them.
    return {
      ...{ id, conversationId, senderId, clientMessageId, kind, text, gifId, replyToId, record },
      ...thingsOf(message, this.world, readerId),
      createdAt: writeMoment(createdAt),
      updatedAt: writeMoment(updatedAt),
      ...(editedAt && { editedAt: writeMoment(editedAt) }),
      ...(deletedAt && { deletedAt: writeMoment(deletedAt) }),
    }
  }

  /** A conversation as this member sees it. */
  view(conversation: Conversation, memberId: string) {
    const { members } = this.world
    const { id, messages, readers } = conversation
    const peerId = peerIn(conversation, memberId)
    // If the peer is gone, the conversation still shows with a null peer, and canMessage and
    // canCall come out false.
    const peer = members.find(peerId)
    const last = messages.at(-1)
    const { unreadCount, unreadRevision } = readers.get(memberId)!
    return {
      id,
      unreadCount,
      unreadRevision,
      peer: peer ? members.summary(peer) : null,
      lastMessage: last ? this.messageView(conversation, last, memberId) : null,
      peerLastReadMessageId: readers.get(peerId)!.lastReadId ?? null,
      canMessage: this.canWrite(memberId, peerId),
      canCall: this.canCall(memberId, peerId),
    }
  }
}

/**
 * The first match wins, so a call record outweighs a post. Photos and gifs have no kind of their
 * own and count as 'TEXT'.
 */
export function kindOf({ record, postId, liveId, storyId }: MessageContent): (typeof kinds)[number] {
  if (record) return 'CALL'
  if (postId) return 'POST_SHARE'
  if (liveId) return 'LIVE_SHARE'
  return storyId ? 'STORY_REPLY' : 'TEXT'
}

/** What they wrote themselves is known to them, and so is a call that they took or declined. */
const isUnknownTo = (memberId: string, { senderId, record }: Message) =>
  senderId !== memberId && record?.status !== 'ENDED' && record?.status !== 'DECLINED'

/**
 * Relies on exactly two readers, with the given member being one of them.
 */
export const peerIn = ({ readers }: Conversation, memberId: string) =>
  [...readers.keys()].find(id => id !== memberId)!
