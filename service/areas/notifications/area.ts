import type { MakeArea } from '../../area'

const area: MakeArea = () => {
  const unread = new Map<string, number>()
  return {
    routes(v1) {
      v1.get('/notifications/unread', async ({ memberId }) => ({ count: unread.get(memberId) ?? 0 }))
    },
    populate: ({ host }) => {
      unread.set(host.id, 12)
    },
  }
}
export default area
