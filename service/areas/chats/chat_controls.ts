/*
 * Adds a control route that checks its body, opens or finds the conversation of two members and
 * writes messages into it through Chats.put. That skips what send asks about mutes, blocks,
 * audiences and photos. The answer is the list of new ids in the order of writing.
 */
import type { FastifyInstance } from 'fastify'
import { expect, flag, integer, object, oneOf, optional, text, uuid } from '../../kit/checks'
import { Chance } from '../../kit/random'
import type { World } from '../../world'
import { Album } from '../media/album'
import { type Chats, callKinds, callStatuses, gifIds, kindOf, kinds } from './chats'

const time = text({ pattern: /^\d{4}-\d\d-\d\dT/ })

const checks = object({
  from: uuid,
  to: uuid,
  count: optional(integer(1, 20_000)),
  kind: optional(oneOf(...kinds)),
  text: optional(text()),
  gifId: optional(oneOf(...gifIds)),
  /** true: some picture of the album. */
  photo: optional(flag),
  postId: optional(uuid),
  liveId: optional(uuid),
  storyId: optional(uuid),
  record: optional(
    object({
      callId: uuid,
      kind: oneOf(...callKinds),
      status: oneOf(...callStatuses),
      callerId: uuid,
      durationSeconds: optional(integer(0)),
    }),
  ),
  replyToId: optional(uuid),
  clientMessageId: optional(uuid),
  createdAt: optional(time),
  editedAt: optional(time),
  deletedAt: optional(time),
})

/** Sends messages even where members may not write to each other. Several are numbered. */
export function chatControls(control: FastifyInstance, { members, storage }: World, chats: Chats) {
  const album = new Album(storage, new Chance('photos that a control sent'))
  control.post('/messages', async request => {
    const {
      from,
      to,
      count = 1,
      createdAt,
      editedAt,
      deletedAt,
      photo,
      ...content
    } = expect(checks, request.body)
    const conversation = chats.open(members.get(from).id, members.get(to).id)
    // Moments are microseconds, so the milliseconds of Date.parse are multiplied by 1000. A time
    // left out yields no entry, since an undefined one would overwrite the createdAt that put
    // sets.
    const times = Object.entries({ createdAt, editedAt, deletedAt }).flatMap(([name, written]) =>
      written ? [[name, Date.parse(written) * 1000]] : [],
    )
    // A photo or a gif leaves kindOf at 'TEXT', so both are asked for separately. Without this
    // they would get the filler text too.
    const isThing = photo || content.gifId || kindOf(content) !== 'TEXT'
    const words = content.text ?? (isThing ? undefined : 'Message')
    return Array.from({ length: count }, (_, i) => {
      // A count of 3 with the text 'Hi' writes 'Hi 1', 'Hi 2' and 'Hi 3'; a single message keeps
      // its text unchanged.
      const numbered = words === undefined || count === 1 ? words : `${words} ${i + 1}`
      const fields = {
        kind: kindOf(content),
        ...content,
        ...(numbered !== undefined && { text: numbered }),
        ...(photo && { photoId: album.photo()!.mediaId }),
      }
      return chats.put(conversation, from, { ...fields, ...Object.fromEntries(times) }).id
    })
  })
}
