/*
 * Feeds pushes to a real PushBackground over an in-memory shade and files, and compares what the
 * member would read, what was reported and what a tap set off. Small factories make the payloads,
 * and each test builds its own phone, so claims and stored messages do not leak from one to the
 * next. Tests steer the phone through the switches in its "it" object, also in the middle of a
 * push.
 */
import { beforeEach, expect, test } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import { AppLocalizations } from '@/core/l10n/localizations'
import type { LocaleName } from '@/core/l10n/texts'
import { path } from '@/core/network/api_path'
import { ServiceClock } from '@/core/network/service_clock'
import { Announcements } from '@/core/push/announcements'
import type { PushKind } from '@/core/push/push_kind'
import { readPayload } from '@/core/push/system_notifications'
import { MemoryShade } from '@/core/push/testing'
import { LocalStore } from '@/core/storage/local_store'
import { RungCalls } from '@/features/calls/data/rung_calls'
import type { Files } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { PushBackground } from './push_background'

let reports: string[]
beforeEach(() => {
  reports = collectReports()
})

/**
 * Counts across the whole file, so each call of alert() yields a new id. A second push with an id
 * already claimed on the same phone would be kept quiet.
 */
let alerts = 0
const alert = () => ({
  recipientId: 'me',
  alertId: `${++alerts}`,
  alertExpiresAt: new Date(Date.now() + 60_000).toISOString(),
})
/**
 * Without a text the field is left out altogether, which is the attachment case. The extra fields
 * come last, so they can replace any default, even with a value of the wrong type.
 */
const message = (messageId: string, text?: string, fields: object = {}) => ({
  ...alert(),
  kind: 'message',
  conversationId: 'chat',
  messageId,
  messageKind: 'TEXT',
  ...(text !== undefined && { text }),
  senderId: 'kenji',
  senderName: 'Kenji',
  ...fields,
})
/**
 * The spread of alert() runs first and raises the counter, so the entry number matches the alert
 * id: alert 5 goes with "entry 5".
 */
const activity = (type: string, fields: object = {}) => ({
  ...alert(),
  kind: 'activity',
  type,
  notificationId: `entry ${alerts}`,
  actorId: 'kenji',
  actorNames: '["Kenji","Mira"]',
  othersCount: '0',
  ...fields,
})
const tavoPlus = (fields: object) => ({
  ...alert(),
  kind: 'subscription',
  type: 'SUBSCRIPTION',
  notificationId: 'entry',
  subscriptionMonths: '12',
  subscriptionExpiresAt: '2027-05-01T12:00:00Z',
  subscriptionGift: '0',
  ...fields,
})
/**
 * Built once, when the file loads, so all pushes made from it share one alert id. That works
 * across separate phones; a second one on the same phone needs a new alert() spread over it.
 */
const stream = { ...alert(), streamId: 'stream', title: 'Songs', hostId: 'mira', hostName: 'Mira' }
const invitation = { ...stream, kind: 'live_invite', invitedAt: '1000', expiresInMs: '60000' }
const call = (fields: object = {}) => ({
  ...alert(),
  kind: 'call',
  callId: 'call',
  declineToken: 'token',
  callerName: 'Kenji',
  callKind: 'VIDEO',
  ...fields,
})
/**
 * Has no alert, so nothing is claimed for it, and it carries neither the caller's name nor the
 * kind of call.
 */
const callOver = (status: string) => ({ kind: 'call_over', recipientId: 'me', callId: 'call', status })

/**
 * Another clock over the same files shares what was learnt about the service's time, as the
 * background recalls it from there before each push it shows.
 */
const clockOf = (files: Files) => new ServiceClock(new LocalStore(files, 'device'))

function phone({ locale = 'en' as LocaleName, kinds = [] as PushKind[] } = {}) {
  const shade = new MemoryShade()
  // Read anew at each question, so a test can sign the member out or bring a window to the front
  // at any point.
  const it = { recipient: 'me' as string | undefined, isInFront: false }
  // Collects effects outside the shade, in order: openings written and requests posted.
  const done: string[] = []
  const files = memoryFiles()
  const background = new PushBackground({
    recipient: { userId: async () => it.recipient },
    announcements: new Announcements(files),
    clock: clockOf(files),
    shade,
    localizations: async () => new AppLocalizations(locale),
    offerToWindow: async () => it.isInFront,
    openings: { write: async ({ location }) => void done.push(`open ${location}`) },
    storeOf: userId => new LocalStore(files, userId),
    post: async (path, body) => void done.push(`post ${path} ${JSON.stringify(body)}`),
    ...(kinds.length > 0 && { kindOf: name => kinds.find(each => each.kind === name) }),
  })
  // Taps the first notification and leaves it in the shade, so one test can tap it several times.
  // Emptying the log gives each tap just its own effects.
  const tap = async (button?: string) => {
    const [note] = await shade.shown()
    if (await background.tapped(note!, button)) done.push('the app comes')
    return done.splice(0)
  }
  // The bind keeps the method tied to its object when a test takes it out of the result; it reads
  // private fields and would throw without it.
  return { files, shade, it, tap, receive: background.receive.bind(background) }
}

// Each row holds a push and its full text in English and Russian. One row gives a name of a single
// letter with 1000 combining accents, of which eight are left.
test.each<[object, string, string]>([
  [message('1', 'Hi'), 'Kenji: Hi', 'Kenji: Hi'],
  [message('1'), 'Kenji: Attachment', 'Kenji: Вложение'],
  [
    message('1', '🔥', { messageKind: 'STORY_REPLY' }),
    'Kenji: Answered your story: 🔥',
    'Kenji: Ответ на вашу историю: 🔥',
  ],
  [message('1', undefined, { messageKind: 'LIVE_SHARE' }), 'Kenji: Live stream', 'Kenji: Эфир'],
  [
    activity('POST_LIKE', { postId: '7' }),
    'Kenji, Mira: Liked your post',
    'Kenji, Mira: Лайк вашей публикации',
  ],
  [
    activity('FOLLOW', { othersCount: '21' }),
    'Kenji, Mira and 21 others: Started following you',
    'Kenji, Mira и ещё 21: Новый подписчик',
  ],
  [
    activity('FOLLOW', { actorNames: JSON.stringify([`Z${'\u0301'.repeat(1000)}`]) }),
    `Z${'\u0301'.repeat(8)}: Started following you`,
    `Z${'\u0301'.repeat(8)}: Новый подписчик`,
  ],
  [
    activity('SYSTEM', { noticeKind: 'VERIFIED_GRANTED' }),
    'tavo system: Your account is now verified',
    'Система tavo: Ваш аккаунт верифицирован',
  ],
  [tavoPlus({}), 'Tavo+: Tavo+ activated', 'Tavo+: Tavo+ активирована'],
  [tavoPlus({ subscriptionGift: '1' }), 'Tavo+: You received a Tavo+ gift', 'Tavo+: Вам подарили Tavo+'],
  [
    tavoPlus({ subscriptionGift: '1', actorId: 'kenji', actorNames: '["Kenji"]' }),
    'Tavo+: A Tavo+ gift from Kenji',
    'Tavo+: Tavo+ в подарок от Kenji',
  ],
  [{ ...stream, kind: 'live' }, 'Mira is live: Songs', 'Mira в эфире: Songs'],
  [
    { ...stream, kind: 'live', promotionLevel: '4' },
    'Level 4 · All Tavo: Mira reached 30,000 gift points and is now live.',
    'Уровень 4 · Вся Tavo: Mira достиг(ла) 30 000 очков за подарки и сейчас в эфире.',
  ],
  [
    { ...invitation, title: '' },
    'Mira invites you on air: Join with your camera and microphone, or with voice only.',
    'Mira зовёт вас в эфир: Можно выйти с камерой и микрофоном или только с голосом.',
  ],
  [call(), 'Kenji: Incoming video call', 'Kenji: Входящий видеозвонок'],
  [callOver('MISSED'), 'Missed call: ', 'Пропущенный звонок: '],
])('%j reads in both languages', async (push, en, ru) => {
  // A new phone for each language: on the same one, the second push would find its alert already
  // claimed.
  for (const [locale, text] of [
    ['en', en],
    ['ru', ru],
  ] as const) {
    const { shade, receive } = phone({ locale })
    await receive({ ...push })
    expect(shade.texts).toEqual([text])
  }
  // Matching text is not enough; a row also fails if anything was reported on the way.
  expect(reports).toEqual([])
})

// Each row sends its pushes to one phone and lists what is left in the shade. Of seven messages
// the first drops out and the newest leads. The missed calls show that the caller's name and the
// word "video" are remembered from the earlier call push, even if that one had already expired.
test.each<[string, object[], string[]]>([
  [
    'a conversation has one notification, with its last six messages',
    ['1', '2', '3', '4', '5', '6', '7'].map(id => message(id, id)),
    ['Kenji: 7\n6\n5\n4\n3\n2'],
  ],
  [
    'a message that comes after a later one says nothing',
    [message('2', 'two'), message('1', 'one')],
    ['Kenji: two'],
  ],
  [
    'what was read elsewhere goes, and only that',
    [
      message('1', 'one'),
      message('1', 'Hi', { conversationId: 'other' }),
      { kind: 'chat_read', recipientId: 'me', conversationId: 'chat', messageId: '1' },
    ],
    ['Kenji: Hi'],
  ],
  [
    'an invitation ends, and a later one stands',
    [
      invitation,
      { kind: 'live_invite_over', recipientId: 'me', streamId: 'stream', invitedAt: '999' },
      { ...invitation, ...alert(), invitedAt: '2000', streamId: 'other' },
      { kind: 'live_invite_over', recipientId: 'me', streamId: 'other', invitedAt: '2000' },
    ],
    ['Mira invites you on air: Songs'],
  ],
  ['an invitation that has run out is none', [{ ...invitation, expiresInMs: '0' }], []],
  ['a call is answered on another phone', [call(), callOver('ACTIVE')], []],
  ['a call is missed', [call(), callOver('CANCELLED')], ['Kenji: Missed video call']],
  ['a call comes after its end', [callOver('DECLINED'), call()], []],
  [
    'a phone that was off hears late of a call, and whose it was',
    [call({ alertExpiresAt: new Date(Date.now() - 1).toISOString() }), callOver('MISSED')],
    ['Kenji: Missed video call'],
  ],
])('%s', async (_, pushes, shown) => {
  const { shade, receive } = phone()
  // All at once: they must be handled in the order of their arrival.
  await Promise.all(pushes.map(push => receive({ ...push })))
  expect(shade.texts).toEqual(shown)
})

// The last column is a piece of the expected report, not the whole of it.
test.each<[string, object, string]>([
  ['another member', message('1', 'Hi', { recipientId: 'anna' }), 'not signed in here'],
  ['what only a newer app knows', { kind: 'poke', recipientId: 'me' }, 'does not know: poke'],
  ['nothing that reads', activity('FOLLOW', { actorNames: '[]' }), 'actor group'],
  ['half a message', message('1', 'Hi', { senderName: 7 }), 'senderName'],
])('%s: nothing is shown, and the reporter hears of it', async (_, push, report) => {
  const { shade, receive } = phone()
  await receive({ ...push })
  // A good message follows each refused one, to show that the queue goes on and that it alone
  // reaches the shade.
  await receive(message('2', 'Hello'))
  expect(shade.texts).toEqual(['Kenji: Hello'])
  expect(reports.join()).toContain(report)
})

test('one notification that does not read stands in nobody’s way', async () => {
  const { shade, receive } = phone()
  // The first tag has the current prefix but broken JSON behind it, the second an unknown version.
  // Tidying before the next push removes the second and leaves the first.
  await shade.show({ tag: 'tavo:v1:{', title: 'Damaged', body: '', data: {} })
  await shade.show({ tag: 'tavo:v0:1', title: 'Of an earlier version', body: '', data: {} })
  await receive(message('1', 'Hi'))
  await receive({ kind: 'chat_read', recipientId: 'me', conversationId: 'chat', messageId: '1' })
  // The message is gone as well, so the damaged neighbour did not keep the read push from finding
  // it.
  expect(shade.texts).toEqual(['Damaged: '])
})

test('who signs out while a push is on its way to the shade leaves nothing there', async () => {
  const { shade, it, receive } = phone()
  const show = shade.show.bind(shade)
  // Signs the member out after the first check of the recipient but before the notification
  // stands. The second check, made after showing, is what closes it again.
  shade.show = async note => {
    it.recipient = undefined
    await show(note)
  }
  await receive(message('1', 'Hi'))
  expect(shade.texts).toEqual([])
})

test('an iPhone shows something for each push, if only for a moment and without a sound', async () => {
  const { shade, it, receive } = phone()
  // Message 2 comes first so that message 1 is late and would normally show nothing. It is sent
  // before the recorder below is in place and so is missing from its list.
  await receive(message('2', 'Hello'), { mustShow: true })
  const shown: string[] = []
  const show = shade.show.bind(shade)
  shade.show = async note => {
    shown.push(`${note.isSilent} ${note.title}: ${note.body}`)
    await show(note)
  }
  await receive(message('1', 'Late'), { mustShow: true })
  // A push for somebody who has signed out must not show its words.
  await receive(message('3', 'Hi', { recipientId: 'anna' }), { mustShow: true })
  // Has no recipient, so it counts as not for this member and gets the bare title.
  await receive({ kind: 'poke' }, { mustShow: true })
  it.isInFront = true
  // The window takes this push, yet the phone still has to show something, so its words appear
  // silently for a moment.
  await receive(message('4', 'Look'), { mustShow: true })
  expect(shown).toEqual(['true Kenji: Late', 'true Tavo: ', 'true Tavo: ', 'true Kenji: Look'])
  // The short-lived notifications have a tag of their own and are closed by it, so the earlier
  // message is left standing.
  expect(shade.texts).toEqual(['Kenji: Hello'])
})

test('a button does its work while the app stays closed, or opens it; a tap does without buttons', async () => {
  // A made-up kind with both sorts of button: one leads to a place in the app, the other does its
  // work and leads nowhere.
  const knocks: PushKind = {
    inFront: 'phone',
    kind: 'knock',
    showInBackground: (push, { notifications }) =>
      notifications.showNote({
        about: push.text('door'),
        title: 'Somebody knocks',
        body: '',
        buttons: { open: 'Open', away: 'Send away' },
        payload: readPayload(push),
      }),
    locationFor: payload => `/doors/${payload.text('door')}`,
    buttons: {
      open: payload => `/doors/${payload.text('door')}?open`,
      // Returning undefined tells the background that the work is done and the app need not come.
      async away(payload, { post }) {
        await post(path`/doors/${payload.text('door')}/away`, { right: payload.text('right') })
        return undefined
      },
    },
  }
  // The given kinds replace the usual lookup entirely, so this phone knows knocks and nothing
  // else.
  const { shade, tap, receive } = phone({ kinds: [knocks] })
  await receive({ ...alert(), kind: 'knock', door: '7', right: 'token' })
  expect([...shade.notes.values()][0]!.buttons).toEqual({ open: 'Open', away: 'Send away' })
  // The opening is written before the app is called, so the app finds it on starting.
  expect(await tap()).toEqual(['open /doors/7', 'the app comes'])
  expect(await tap('open')).toEqual(['open /doors/7?open', 'the app comes'])
  expect(await tap('away')).toEqual(['post /doors/7/away {"right":"token"}'])
})

test('a call is declined while the app stays closed, and answered by the app', async () => {
  const { shade, tap, receive } = phone()
  await receive(call())
  expect([...shade.notes.values()][0]!.buttons).toEqual({ answer: 'Accept', decline: 'Decline' })
  expect(await tap()).toEqual(['open /call', 'the app comes'])
  expect(await tap('answer')).toEqual(['open /call', 'the app comes'])
  // The token from the push goes back in the body, and no opening is written.
  expect(await tap('decline')).toEqual(['post /calls/call/decline {"declineToken":"token"}'])
})

const hour = 3_600_000
// The numbers tell how far the phone's clock ran ahead of the service, first when the app last
// heard from it and then when the call comes. In the second row the stored difference is an hour,
// but the true one is now zero.
test.each<[string, whenOpen: number, now: number]>([
  ['is an hour ahead', hour, hour],
  ['was an hour ahead until it was set right', hour, 0],
  ['was an hour slow until it was set right', -hour, 0],
])('a closed phone rings as long as the call does though its clock %s', async (_, whenOpen, now) => {
  const { files, shade, receive } = phone()
  // An hour ahead means that the service's time is the phone's time less 3,600,000 ms.
  const serviceTime = (ahead: number) => new Date(Date.now() - ahead)
  const headers = new Headers({ date: serviceTime(whenOpen).toUTCString() })
  const request = { method: 'GET', url: '/', headers: {} }
  // Stands in for the app's last request: the clock learns the difference from the date header,
  // which has whole seconds, and stores it for the background to recall.
  await clockOf(files).follow(request, async () => ({ request, status: 200, headers, text: '' }))
  // The call ends 45 seconds from now by the service's time. In the first row that lies almost an
  // hour in the past by the phone's own clock, and still it must ring.
  await receive(call({ alertExpiresAt: new Date(+serviceTime(now) + 45_000).toISOString() }))
  expect(shade.texts).toEqual(['Kenji: Incoming video call'])
  const [rung] = await new RungCalls(new LocalStore(files, 'me')).all()
  // The end is kept in the phone's time. Trusting the outdated hour in the second row would put it
  // an hour and 45 seconds away, far over this limit.
  expect(rung!.endsAt - Date.now()).toBeLessThan(50_000)
})
