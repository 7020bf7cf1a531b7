import type { MakeArea } from '../../area'

interface Unread {
  conversationId: string
  unreadCount: number
  unreadRevision: number
}

const area: MakeArea = () => {
  const unread = new Map<string, Unread[]>()
  return {
    routes(v1) {
      v1.get('/chats/unread', async ({ memberId }) => ({ conversations: unread.get(memberId) ?? [] }))
    },
    populate({ host, chance }) {
      const conversations = [3, 1, 24].map(count => ({
        conversationId: chance.uuid(),
        unreadCount: count,
        unreadRevision: count,
      }))
      unread.set(host.id, conversations)
    },
  }
}
export default area
