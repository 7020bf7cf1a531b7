import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SystemNotifications } from '@/core/push/system_notifications'
import { MemoryShade } from '@/core/push/testing'
import { ShadeKeeper } from './shade_keeper'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('what was read or has run out while nobody told the phone goes when the app comes back', async () => {
  const shade = new MemoryShade()
  const notifications = new SystemNotifications(shade)
  const keeper = new ShadeKeeper(notifications, async () => [
    { conversationId: 'read', unreadCount: 0, unreadRevision: 1 },
    { conversationId: 'unread', unreadCount: 1, unreadRevision: 1 },
  ])
  for (const conversationId of ['read', 'unread', 'gone'])
    await notifications.showConversation({
      conversationId,
      messageId: 'm',
      senderName: conversationId,
      text: 'Hi',
      payload: { kind: 'message', conversationId, messageId: 'm' },
    })
  const note = { title: 'Mira', body: '', payload: { kind: 'live_invite' } }
  await notifications.showNote({ ...note, about: 'now', lasts: 1_000 })
  await notifications.showNote({ ...note, about: 'later', lasts: 60_000 })
  vi.setSystemTime(Date.now() + 2_000)

  await keeper.catchUp()
  expect(shade.texts).toEqual(['unread: Hi', 'gone: Hi', 'Mira: '])
  await vi.advanceTimersByTimeAsync(60_000)
  expect(shade.texts).toEqual(['unread: Hi', 'gone: Hi'])
})
