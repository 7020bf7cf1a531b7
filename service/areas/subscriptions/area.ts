import type { MakeArea } from '../../area'

const month = 30 * 24 * 3600 * 1000

const area: MakeArea = ({ news, realtime }) => {
  news.on('changed', ({ id, hasTavoPlus }, before) => {
    if (hasTavoPlus === before.hasTavoPlus) return
    const expiresAt = new Date(Date.now() + (hasTavoPlus ? month : 0)).toISOString()
    realtime.emit(id, 'subscription:changed', { expiresAt })
  })
  return {}
}
export default area
