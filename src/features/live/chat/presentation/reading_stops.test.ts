/*
 * Checks what makes the voice fall silent while the chat is read to Anna, as host or as guest, and
 * what is read afterwards. `listen` starts a whole phone on a scripted network, live line and
 * voice, and brings it to the point where the first of three lines is being spoken. Each test then
 * causes one event, lets the fake time pass and compares `voice.heard`, where 'hush' marks speech
 * that was cut off. Two lines are still waiting at that point, so a reader that wrongly goes on
 * shows up as a further entry.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { inCallProvider } from '@/core/lifecycle/playback_focus'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import { ScriptedVoice } from '@/platform/sound/scripted_voice'
import { voiceProvider } from '@/platform/sound/voice'
import { chatSpeechProvider } from '../../order/presentation/chat_speech'
import { liveRestrictionsProvider } from '../../order/presentation/live_order'
import { ownStandingProvider } from '../../presentation/own_standing'
import { chatReaderProvider } from './chat_reader'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => void vi.useRealTimers())

/**
 * The async form also lets promises settle between timers, so `pass(0)` is enough for work that
 * waits for no time.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

const time = '2027-01-01T00:00:00.000Z'
const [anna, ilya, nino] = ['anna', 'ilya', 'nino'].map(id => ({
  ...{ id, displayName: id, isVerified: false, hasTavoPlus: false },
})) as [object, object, object]
const stream = {
  ...{ id: 's', guests: [], title: 'Songs', titleRevision: 0, previewRevision: 0, bannerRevision: 0 },
  ...{ visibility: 'PUBLIC', status: 'LIVE', viewers: 1, peakViewers: 1, createdAt: time },
  ...{ chatAfter: 'm0', microphoneOn: true, mutedGuestIds: [], mayAskToJoin: false },
}
const hosted = { ...stream, host: anna, canModerateChat: true, guestStanding: 'NONE' }
/**
 * Here Nino is the host and Anna a guest, so her right to hear the chat hangs on being on air.
 */
const visited = { ...stream, host: nino, guests: [anna], canModerateChat: false, guestStanding: 'ON_AIR' }

/** Anna on stage, to whom the chat is read: Ilya's first line, of three. */
async function listen(details: object) {
  const service = new ScriptedService()
  const voice = new ScriptedVoice()
  const restrictions: object[] = []
  // The first entry whose path occurs in the URL answers, so the order matters: '/live/s' is also
  // part of '/live/s/chat' and has to stay last. The answers are functions, so `restrictions` is
  // read as it is at the time of the request.
  const answers: [path: string, answer: () => object][] = [
    ['/speech', () => ({ all: true, userIds: [] })],
    ['/moderators', () => []],
    ['/restrictions', () => restrictions],
    ['/chat', () => ({ items: [], nextCursor: null })],
    ['/live/s', () => details],
  ]
  // Whatever has no entry, and whatever isn't a GET, gets an empty object.
  const network = new ScriptedNetwork(({ url, method }) => ({
    body: method === 'GET' ? (answers.find(([path]) => url.includes(path))?.[1]() ?? {}) : {},
  }))
  const { scope, lifecycle } = startPhone(
    await secretsOf('anna'),
    override(connectProvider, () => async (...call) => ({
      ...(await service.connect(...call)),
      // Replaces the connection's own `ask`: each question on the line is answered at once, with
      // one viewer.
      ask: async () => ({ ok: true, viewers: 1 }),
    })),
    override(fetchProvider, () => network.fetch),
    override(voiceProvider, () => voice),
  )
  // The subscription keeps the reader going. `close` ends it, which stands for leaving the stream.
  const close = scope.subscribe(chatReaderProvider('s'), () => {})
  await pass(1_000)
  // A guest must first ask for the stage and then be told that they are on air. The host needs
  // neither step.
  if (details === visited) {
    await scope.read(ownStandingProvider('s').controller).ask()
    service.tell('live:guest:on-air', { streamId: 's' })
  }
  await pass(2_000)
  const say = (id: string) =>
    service.tell('live:chat', { message: { id, streamId: 's', author: ilya, text: id, createdAt: time } })
  // All three arrive before any time passes: the first is spoken, and 'm2' and 'm3' wait behind
  // it.
  for (const id of ['m1', 'm2', 'm3']) say(id)
  await pass(0)
  expect(voice.heard).toEqual(['ilya: m1'])
  const mute = () => {
    // The restriction is in the list before the controller is called, so a list that is loaded
    // again already holds it. It ends 60 seconds from now by the fake clock, which the last test
    // passes in full.
    restrictions.push({ user: ilya, kind: 'MUTE', until: new Date(Date.now() + 60_000).toISOString() })
    return scope.read(liveRestrictionsProvider('s').controller).mute('ilya', 1)
  }
  return { scope, service, lifecycle, voice, close, mute, say }
}

type Listening = Awaited<ReturnType<typeof listen>>

test.each<[string, object, (at: Listening) => unknown]>([
  ['the stream ends', hosted, ({ service }) => service.tell('live:ended', { streamId: 's' })],
  [
    'a guest is taken off air',
    visited,
    ({ service }) => service.tell('live:guest:off-air', { streamId: 's' }),
  ],
  ['a call comes', hosted, ({ scope }) => scope.read(inCallProvider.controller).set(true)],
  ['the page is hidden', hosted, ({ lifecycle }) => lifecycle.change({ state: 'hidden' })],
  [
    'it is switched off',
    hosted,
    ({ scope }) => void scope.read(chatSpeechProvider('s').controller).setAll(false),
  ],
  ['the stream is closed', hosted, ({ close }) => close()],
  ['whoever spoke is muted', hosted, ({ mute }) => mute()],
])('reading stops in the middle of a word when %s, and does not go on', async (_, details, happens) => {
  const at = await listen(details)
  await happens(at)
  await pass(1_000)
  // Had the reader gone on with the waiting lines, 'ilya: m2' would follow the 'hush'.
  expect(at.voice.heard).toEqual(['ilya: m1', 'hush'])
})

test('what is deleted while it is read is cut short, and the next follows', async () => {
  const { service, voice } = await listen(hosted)
  service.tell('live:chat:deleted', { streamId: 's', messageId: 'm1' })
  await pass(0)
  expect(voice.heard).toEqual(['ilya: m1', 'hush', 'ilya: m2'])
})

test('whoever was muted is read again when that is over, though nobody says so', async () => {
  const { voice, mute, say } = await listen(hosted)
  await mute()
  // Said while Ilya is muted, so it is never read, not even once the minute is over; the waiting
  // 'm2' and 'm3' are gone as well. Only 'm5', said after the end, is heard, and no `live:unmuted`
  // is told in between.
  say('m4')
  await pass(60_000)
  say('m5')
  await pass(0)
  expect(voice.heard).toEqual(['ilya: m1', 'hush', 'ilya: m5'])
})
