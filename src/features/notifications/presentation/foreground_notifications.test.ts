/*
 * Checks when the foreground banner comes, changes and goes, and what is left to the phone
 * instead. `app` builds a controller over files in memory and a `look` object that stands for the
 * page and the app's state. The tests offer pushes, report reads and changes, move the fake clock
 * and compare what is shown. Since nothing watches `look`, a test that changes it after an offer
 * has to call `lookAround` itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import { Announcements } from '@/core/push/announcements'
import { LocalStore } from '@/core/storage/local_store'
import { ChatAlertState } from '@/features/chat/data/chat_alert_state'
import type { ChatMessage } from '@/features/chat/domain/chat_message'
import { memoryFiles } from '@/platform/files/memory_files'
import { ForegroundNotifications } from './foreground_notifications'

beforeEach(() => {
  // The controller's clock is `Date`, so the fake time also decides when an alert expires.
  vi.useFakeTimers({ now: Date.parse('2026-05-01T12:00:00Z') })
  collectReports()
})
afterEach(() => void vi.useRealTimers())

/**
 * Expiry counts from the fake present: 60 is a minute ahead, and -1 gives an alert that is already
 * over.
 */
const alert = (id: string, seconds = 60) => ({
  recipientId: 'me',
  alertId: id,
  alertExpiresAt: new Date(Date.now() + seconds * 1000).toISOString(),
})
/**
 * The alert id joins message id and text, so the same message with other words is a new alert,
 * while an exact repeat is the same one. `fields` come last and can replace anything, even the
 * recipient or the expiry.
 */
const message = (messageId: string, text = messageId, fields: object = {}) => ({
  ...alert(`${messageId} ${text}`),
  kind: 'message',
  conversationId: 'chat',
  messageId,
  messageKind: 'TEXT',
  text,
  senderId: 'kenji',
  senderName: 'Kenji',
  messageUpdatedAt: '2026-05-01T12:00:00.000001Z',
  ...fields,
})
const activity = (type: string, fields: object = {}) => ({
  ...alert(type),
  kind: 'activity',
  type,
  notificationId: type,
  actorId: 'kenji',
  actorNames: '["Kenji"]',
  othersCount: '0',
  ...fields,
})

function app() {
  // The controller gets functions that read this object at each call, so an assignment in a test
  // takes effect at the next check.
  const look = { path: '/reels', isInFront: true, decidedIn: 's' }
  const files = memoryFiles()
  const leftToPhone: unknown[] = []
  // Each start uses the same files, so a second controller finds what the first one has claimed.
  const start = () =>
    new ForegroundNotifications({
      userId: 'me',
      announcements: new Announcements(files),
      chats: new ChatAlertState(new LocalStore(files, 'me')),
      clock: Date,
      isInFront: () => look.isInFront,
      path: () => look.path,
      decidedIn: () => look.decidedIn,
      playSound: () => {},
      passOn: push => void leftToPhone.push(push.text),
    })
  const banners = start()
  // Gives the words of a message, the plain word 'activity' for other news, and undefined when
  // there is no banner.
  const shown = () => {
    const notice = banners.state
    return notice?.message ? notice.message.push.text : notice && 'activity'
  }
  // The version is a microsecond later than that of `message`, so the change wins over the words
  // in the push. The cast is enough because `hearChange` reads just a few fields.
  const changed = (id: string, fields: Partial<ChatMessage>) => {
    const news = { id, updatedAt: '2026-05-01T12:00:00.000002Z', ...fields } as ChatMessage
    banners.hearChange({ kind: 'message', conversationId: 'chat', message: news })
  }
  const leave = () => {
    // Must come before `lookAround`, which hands nothing to the phone while the app is in front.
    look.isInFront = false
    banners.lookAround()
  }
  return { banners, look, leave, leftToPhone, shown, changed, restart: start }
}
type App = ReturnType<typeof app>

const read = { conversationId: 'chat', messageId: '1' }
/**
 * Without `editedAt` the controller would ignore the change.
 */
const edited = (text: string) => ({ text, editedAt: new Date() })

test.each<[string, (app: App) => unknown, string | undefined]>([
  ['a message', ({ banners }) => banners.offer(message('1')), '1'],
  [
    'the conversation is open',
    ({ banners, look }) => {
      look.path = '/chats/chat'
      return banners.offer(message('1'))
    },
    undefined,
  ],
  [
    'the member goes there',
    async ({ banners, look }) => {
      await banners.offer(message('1'))
      // The banner is already up here, so only the look around after the move can end it.
      look.path = '/chats/chat'
      banners.lookAround()
    },
    undefined,
  ],
  [
    'a call',
    ({ banners, look }) => {
      look.path = '/call'
      return banners.offer(message('1'))
    },
    undefined,
  ],
  [
    'a follower, while the member looks at the inbox',
    ({ banners, look }) => {
      look.path = '/notifications'
      return banners.offer(activity('FOLLOW'))
    },
    undefined,
  ],
  [
    'a sanction, of which a dialog tells',
    ({ banners }) => banners.offer(activity('SYSTEM', { noticeKind: 'SANCTION_MUTE' })),
    undefined,
  ],
  [
    'its end',
    ({ banners }) => banners.offer(activity('SYSTEM', { noticeKind: 'SANCTION_REVOKED' })),
    'activity',
  ],
  [
    'a mute in a stream, while the member is there',
    ({ banners, look }) => {
      // Matches `decidedIn`, which is 's': the notice itself doesn't say in which stream the mute
      // happened.
      look.path = '/live/s'
      return banners.offer(activity('SYSTEM', { noticeKind: 'LIVE_MUTE' }))
    },
    undefined,
  ],
  [
    'a mute in a stream, while the member is in another one',
    ({ banners, look }) => {
      look.path = '/live/other'
      return banners.offer(activity('SYSTEM', { noticeKind: 'LIVE_MUTE' }))
    },
    'activity',
  ],
  [
    'a warning to a host, of which a dialog tells',
    ({ banners, look }) => {
      look.path = '/live/new'
      return banners.offer(activity('SYSTEM', { noticeKind: 'LIVE_WARNING' }))
    },
    undefined,
  ],
  [
    'a mute in a stream that they have left',
    ({ banners }) => banners.offer(activity('SYSTEM', { noticeKind: 'LIVE_MUTE' })),
    'activity',
  ],
  [
    'a message, while the member looks at the inbox',
    ({ banners, look }) => {
      // The inbox holds back a follower but not a message, whose own place is its conversation.
      look.path = '/notifications'
      return banners.offer(message('1'))
    },
    '1',
  ],
  [
    'what the member wrote on another phone',
    ({ banners }) => banners.offer(message('1', 'Hi', { senderId: 'me' })),
    undefined,
  ],
  [
    'what is for somebody else',
    ({ banners }) => banners.offer(message('1', 'Hi', { recipientId: 'anna' })),
    undefined,
  ],
  [
    'what is no news any more',
    ({ banners }) => banners.offer(message('1', 'Hi', alert('old', -1))),
    undefined,
  ],
  [
    'read elsewhere, before it came',
    async ({ banners }) => {
      banners.hearRead({ conversationId: 'chat', messageId: '5' })
      await banners.offer(message('10'))
    },
    undefined,
  ],
  [
    'read elsewhere, up to the one before',
    async ({ banners }) => {
      banners.hearRead({ conversationId: 'chat', messageId: '5' })
      await banners.offer(message('6'))
    },
    '6',
  ],
  [
    'read elsewhere, while it is shown',
    async ({ banners }) => {
      await banners.offer(message('1'))
      banners.hearRead({ conversationId: 'chat', messageId: '1' })
    },
    undefined,
  ],
  [
    'deleted, while it is shown',
    async ({ banners, changed }) => {
      await banners.offer(message('1'))
      changed('1', { deletedAt: new Date() })
    },
    undefined,
  ],
  [
    'deleted before it came, and then corrected by a late event',
    async ({ banners, changed }) => {
      // The deletion is noted before the push arrives. The correction that follows must not bring
      // the message back.
      changed('1', { deletedAt: new Date() })
      changed('1', edited('Hello'))
      await banners.offer(message('1'))
    },
    undefined,
  ],
  [
    'corrected, while it is shown',
    async ({ banners, changed }) => {
      await banners.offer(message('1', 'Helo'))
      changed('1', edited('Hello'))
    },
    'Hello',
  ],
  [
    'corrected before it came',
    async ({ banners, changed }) => {
      // The push still carries 'Helo', but the noted change is newer, so its words are the ones
      // shown.
      changed('1', edited('Hello'))
      await banners.offer(message('1', 'Helo'))
    },
    'Hello',
  ],
  [
    'the member leaves the app',
    async ({ banners, leave }) => {
      await banners.offer(message('1'))
      leave()
    },
    undefined,
  ],
  [
    'one that does not read, and the next',
    async ({ banners }) => {
      // A number is no name, so reading fails. `offer` reports that and returns false instead of
      // throwing, and the next push is handled as usual.
      await banners.offer(message('1', 'Hi', { senderName: 7 }))
      await banners.offer(message('2'))
    },
    '2',
  ],
])('%s', async (_, happens, banner) => {
  const it = app()
  await happens(it)
  // `hearRead` and `hearChange` don't return the work they start, so this lets it settle first.
  await vi.advanceTimersByTimeAsync(0)
  expect(it.shown()).toBe(banner)
})

// In the open conversation no banner comes, and the message counts as unseen for 5 s unless it is
// read or deleted. Elsewhere a banner counts as unseen for 1 s: after 900 ms the phone still takes
// over, after 1,100 ms it doesn't.
test.each<[string, path: string, (app: App) => unknown, string[]]>([
  ['a message that was read meanwhile', '/chats/chat', ({ banners }) => banners.hearRead(read), []],
  ['one that was deleted', '/chats/chat', ({ changed }) => changed('1', { deletedAt: new Date() }), []],
  ['one that nobody has read yet', '/chats/chat', () => vi.advanceTimersByTime(900), ['1']],
  ['one whose banner has just come', '/reels', () => vi.advanceTimersByTime(900), ['1']],
  ['one whose banner was seen', '/reels', () => vi.advanceTimersByTime(1_100), []],
])(
  'as the member leaves the app, the phone takes over what they have not seen: %s',
  async (_, path, happens, told) => {
    const it = app()
    it.look.path = path
    await it.banners.offer(message('1'))
    await happens(it)
    it.leave()
    // The push is passed on only after the claim has been released, which takes a few promises.
    await vi.advanceTimersByTimeAsync(0)
    expect(it.leftToPhone).toEqual(told)
  },
)

// A banner stays 5 s or until its news expire, whichever is sooner.
test.each([
  [60, 5_000],
  [2, 2_000],
])('news that last %i s stay for %i ms', async (seconds, stays) => {
  const { banners, shown } = app()
  await banners.offer(message('1', 'Hi', alert('a', seconds)))
  await vi.advanceTimersByTimeAsync(stays - 1)
  expect(shown()).toBe('Hi')
  await vi.advanceTimersByTimeAsync(1)
  expect(shown()).toBeUndefined()
})

test('whoever writes without pause leaves the top of the page free half of the time, and as soon as the member closes a banner', async () => {
  const { banners, shown } = app()
  const seen: boolean[] = []
  const write = async (seconds: number) => {
    for (let i = 0; i < seconds; i++) {
      // The count runs on through both calls of `write`, so no id repeats and each message is
      // news.
      await banners.offer(message(`${seen.length}`))
      seen.push(shown() !== undefined)
      await vi.advanceTimersByTimeAsync(1_000)
    }
  }
  await write(21)
  banners.close()
  await write(9)
  const times = (count: number, isSeen: boolean) => Array.from({ length: count }, () => isSeen)
  // The banners follow each other from second 0, and the run ends at second 10. The conversation
  // then rests until second 20, when one banner comes. Closing it at second 21 starts a new rest,
  // which covers the last nine.
  expect(seen).toEqual([...times(10, true), ...times(10, false), true, ...times(9, false)])
  // The rest belongs to the closed conversation, so another one is shown at once.
  await banners.offer(message('a', 'Hi', { conversationId: 'another' }))
  expect(shown()).toBe('Hi')
})

test('… also when two of them take turns, and then somebody else is heard', async () => {
  const { banners, shown } = app()
  const seen: boolean[] = []
  for (let i = 0; i < 20; i++) {
    await banners.offer(message(`${i}`, 'Hi', { conversationId: i % 2 ? 'one' : 'other' }))
    seen.push(shown() !== undefined)
    await vi.advanceTimersByTimeAsync(1_000)
  }
  // Taking turns doesn't start a new run: both conversations share the one that began at second 0,
  // and both rest from second 10.
  expect(seen).toEqual(Array.from(seen, (_, second) => second < 10))
  await banners.offer(message('a', 'Hello', { conversationId: 'third' }))
  expect(shown()).toBe('Hello')
})

test('what was announced before a restart is not announced again', async () => {
  const { banners, restart } = app()
  await banners.offer(message('1'))
  const later = restart()
  // True means that the push is dealt with, so the phone need not show it either, though no banner
  // comes.
  expect([await later.offer(message('1')), later.state]).toEqual([true, undefined])
})

// A like without a post leads to the inbox, while a story tag without a story still leads to the
// actor's stories.
test.each([
  ['POST_LIKE', { postId: '7' }, '/posts/7'],
  ['POST_LIKE', {}, '/notifications'],
  ['STORY_TAG', { storyId: '9' }, '/stories/kenji?story=9'],
  ['STORY_TAG', {}, '/stories/kenji'],
  ['FOLLOW_REQUEST', {}, '/requests'],
])('a tap on %s with %j leads to %s', async (type, fields, location) => {
  const { banners } = app()
  await banners.offer(activity(type, fields))
  expect(banners.state!.location).toBe(location)
})
