/*
 * Fills a shade in memory with notifications of several kinds, then lets the keeper catch up, time
 * pass and the member change pages. After each step it compares the texts that still stand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Json } from '@/core/json'
import { SystemNotifications } from '@/core/push/system_notifications'
import { MemoryShade } from '@/core/push/testing'
import { readNotification } from '@/features/notifications/domain/notification'
import { ShadeKeeper } from './shade_keeper'

const entry = (id: string, read: boolean) =>
  readNotification(
    Json.of({
      id,
      read,
      type: 'SYSTEM',
      notice: { kind: 'VERIFIED_GRANTED' },
      actors: [],
      othersCount: 0,
      createdAt: '2026-05-01T12:00:00Z',
    }),
  )

// With the clock held still, notes run out only when the test moves the time.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('what was read or has run out while nobody told the phone goes when the app comes back', async () => {
  const shade = new MemoryShade()
  let path = '/chats'
  const notifications = new SystemNotifications(shade)
  const keeper = new ShadeKeeper({
    notifications,
    // The chat 'gone' is missing here on purpose: a notification goes only when its chat is listed
    // with nothing unread.
    unreadChats: async () => [
      { conversationId: 'read', unreadCount: 0, unreadRevision: 1 },
      { conversationId: 'unread', unreadCount: 1, unreadRevision: 1 },
    ],
    // One entry is read, so the older page doesn't hold the keeper back: 'seen' and 'taken back'
    // go, as neither is among the unread.
    inbox: async () => ({ items: [entry('new', false), entry('seen', true)], nextCursor: 'older' }),
    path: () => path,
  })
  for (const conversationId of ['read', 'unread', 'gone'])
    await notifications.showConversation({
      conversationId,
      messageId: 'm',
      senderName: conversationId,
      text: 'Hi',
      payload: { kind: 'message', conversationId, messageId: 'm' },
    })
  for (const about of ['new', 'seen', 'taken back'])
    await notifications.showNote({ about, title: 'Kenji', body: about, payload: { kind: 'activity' } })
  const note = { title: 'Mira', body: '', payload: { kind: 'live_invite' } }
  await notifications.showNote({ ...note, about: 'now', lasts: 1_000 })
  await notifications.showNote({ ...note, about: 'later', lasts: 60_000 })
  await notifications.showNote({ about: 'call', title: 'Nino', body: '', payload: { kind: 'call_over' } })
  for (const streamId of ['open', 'other'])
    await notifications.showNote({
      about: streamId,
      title: 'On air',
      body: streamId,
      payload: { kind: 'live_invite', streamId },
    })
  // This is past the 1,000 ms of 'now', while 'later' has 58,000 ms left. Setting the clock runs
  // no timers, so catchUp has to find the first by itself.
  vi.setSystemTime(Date.now() + 2_000)

  await keeper.catchUp()
  const stays = ['unread: Hi', 'gone: Hi', 'Kenji: new']
  const invitations = ['On air: open', 'On air: other']
  expect(shade.texts).toEqual([...stays, 'Mira: ', 'Nino: ', ...invitations])
  // The timer that catchUp has set fires within this time and takes 'later' away.
  await vi.advanceTimersByTimeAsync(60_000)
  path = '/calls'
  await keeper.lookAround()
  expect(shade.texts).toEqual([...stays, ...invitations])
  // Only the invitation to the stream on this page goes. The one to 'other' stays.
  path = '/live/open'
  await keeper.lookAround()
  expect(shade.texts).toEqual([...stays, 'On air: other'])
})
