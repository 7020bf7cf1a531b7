import type { FastifyInstance } from 'fastify'
import { expect, integer, object, oneOf, optional, text, uuid } from '../../kit/checks'
import type { World } from '../../world'
import { type Chats, gifIds, kinds } from './chats'

const time = text({ pattern: /^\d{4}-\d\d-\d\dT/ })

const checks = object({
  from: uuid,
  to: uuid,
  count: optional(integer(1, 20_000)),
  kind: optional(oneOf(...kinds)),
  text: optional(text()),
  gifId: optional(oneOf(...gifIds)),
  replyToId: optional(uuid),
  clientMessageId: optional(uuid),
  createdAt: optional(time),
  editedAt: optional(time),
  deletedAt: optional(time),
})

/** Messages that arrive, whoever may write to whom. Several are numbered. */
export function chatControls(control: FastifyInstance, { members }: World, chats: Chats) {
  control.post('/messages', async request => {
    const { from, to, count = 1, createdAt, editedAt, deletedAt, ...content } = expect(checks, request.body)
    const conversation = chats.open(members.get(from).id, members.get(to).id)
    const times = Object.entries({ createdAt, editedAt, deletedAt }).flatMap(([name, written]) =>
      written ? [[name, Date.parse(written) * 1000]] : [],
    )
    const words = content.text ?? (content.gifId ? undefined : 'Message')
    return Array.from({ length: count }, (_, i) => {
      const numbered = words === undefined || count === 1 ? words : `${words} ${i + 1}`
      const fields = { ...content, ...(numbered !== undefined && { text: numbered }) }
      return chats.put(conversation, from, { ...fields, ...Object.fromEntries(times) }).id
    })
  })
}
