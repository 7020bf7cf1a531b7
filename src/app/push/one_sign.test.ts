/*
 * Throws random schedules at one phone and checks that no alert makes itself noticed twice. The
 * same few messages arrive by socket and by push while the window hides, closes or reopens and the
 * worker is restarted. Window and worker each have their own objects but share one memory of
 * files, where an alert is claimed, and one list of signs. All events are put on fake timers
 * first, then time is run forward, and the signs are counted at the end.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { JsonObject } from '@/core/json'
import { AppLocalizations } from '@/core/l10n/localizations'
import { ServiceClock } from '@/core/network/service_clock'
import { Announcements } from '@/core/push/announcements'
import { NewsLine } from '@/core/push/news_line'
import { MemoryShade } from '@/core/push/testing'
import { LocalStore } from '@/core/storage/local_store'
import { ChatAlertState } from '@/features/chat/data/chat_alert_state'
import { ForegroundNotifications } from '@/features/notifications/presentation/foreground_notifications'
import { memoryFiles } from '@/platform/files/memory_files'
import { after, wait } from '@/platform/time/timers'
import { PushBackground } from './push_background'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The alert id depends on the event number alone, so both roads carry the same id for one event.
 * The 60-second expiry lies beyond the 30 seconds a run lasts.
 */
const messageOf = (event: number): JsonObject => ({
  kind: 'message',
  recipientId: 'me',
  alertId: `alert ${event}`,
  alertExpiresAt: new Date(Date.now() + 60_000).toISOString(),
  conversationId: `${event}`,
  messageId: 'm',
  messageKind: 'TEXT',
  text: 'Hello',
  senderId: 'kenji',
  senderName: 'Kenji',
  messageUpdatedAt: '2026-05-01T12:00:00Z',
})

/** A phone whose storage, windows and worker each take their time. */
function phone(delays: () => number) {
  const memory = memoryFiles()
  // The wait comes before the work, so other events can slip in between the call and its effect.
  const slowly = async <T>(work: () => Promise<T>) => {
    await wait(delays())
    return work()
  }
  const files = {
    ...memory,
    create: (...file: Parameters<typeof memory.create>) => slowly(() => memory.create(...file)),
    remove: (path: string) => slowly(() => memory.remove(path)),
  }
  // Banners and notifications both log the form "alert 2", so a repeat shows up whichever side
  // made it.
  const signs: string[] = []
  let isInFront = true

  /** A window hears news at once, but what shows its banners loads a moment later. */
  const openWindow = () => {
    const line = new NewsLine()
    const load = async () => {
      await wait(delays())
      const app: ForegroundNotifications = new ForegroundNotifications({
        userId: 'me',
        announcements: new Announcements(files),
        chats: new ChatAlertState(new LocalStore(memory, 'me')),
        clock: Date,
        isInFront: () => opened === window && isInFront,
        path: () => '/reels',
        decidedIn: () => undefined,
        playSound: () => void signs.push(app.state!.alertId),
        // Reads the variable at the moment of the call, so after a restart the push goes to the
        // new worker.
        passOn: push => void worker.receive(push),
      })
      // A window closed while it was loading must not start to listen. The wait above also gives
      // the outer code time to assign opened before it is compared here.
      if (opened === window) line.listen(({ payload }) => void app.offer(payload), ['notification:alert'])
      return app
    }
    const banners = load()
    const window = {
      hear: (payload: JsonObject) => line.tell({ name: 'notification:alert', payload }),
      offer: async (push: JsonObject) => (await banners).offer(push),
    }
    return window
  }
  let opened: ReturnType<typeof openWindow> | undefined = openWindow()
  const offer = async (push: JsonObject) => opened !== undefined && isInFront && opened.offer(push)

  /** Starts the worker. The browser stops it at will, and what it was doing never goes on. */
  const start = () => {
    const life = { isOver: false }
    // Once the worker is stopped, the result turns into a promise that never settles, so nothing
    // after the await runs. The work itself still finishes: a claim may be stored though its
    // worker is gone.
    const alive = async <T>(work: Promise<T>) => {
      const result = await work
      return life.isOver ? new Promise<never>(() => {}) : result
    }
    const shade = new (class extends MemoryShade {
      override async show(note: Parameters<MemoryShade['show']>[0]) {
        await alive(wait(delays()))
        // Nothing is kept in the shade. The JSON behind the prefix names the conversation, which
        // messageOf numbers like the alert, so conversation 2 is logged as "alert 2".
        signs.push(`alert ${JSON.parse(note.tag.slice('tavo:v1:'.length)).tag}`)
      }
    })()
    const background = new PushBackground({
      recipient: { userId: async () => 'me' },
      announcements: new Announcements({ ...files, create: (...file) => alive(files.create(...file)) }),
      shade,
      clock: new ServiceClock(new LocalStore(files, 'device')),
      localizations: async () => new AppLocalizations('en'),
      // A busy window may answer after nobody waits for it any more.
      offerToWindow: push => alive(Promise.race([slowly(() => offer(push)), wait(2_000).then(() => false)])),
      openings: { async write() {} },
      async post() {},
      storeOf: userId => new LocalStore(memory, userId),
    })
    return { receive: (push: JsonObject) => background.receive(push), stop: () => (life.isOver = true) }
  }
  let worker = start()

  return {
    signs,
    bySocket: (push: JsonObject) => opened?.hear(push),
    byPush: (push: JsonObject) => void worker.receive(push),
    hide: () => (isInFront = false),
    show: () => (isInFront = true),
    close: () => (opened = undefined),
    open: () => {
      isInFront = true
      opened = openWindow()
    },
    // The new worker starts with fresh objects over the same files, so it knows just what the old
    // one had stored.
    stopWorker: () => {
      worker.stop()
      worker = start()
    },
  }
}

/** In milliseconds: close enough for events to overtake one another. */
const moment = fc.integer({ min: 0, max: 100 })
const step = fc.constantFrom('hide', 'show', 'close', 'open', 'stopWorker')

// Nine in ten delays are at most 40 ms; the rest reach 3 seconds, which outlasts the 2 seconds the
// worker waits for a window.
test('one event gives one sign, by whatever roads it comes and whatever becomes of the app meanwhile', async () => {
  await fc.assert(
    fc.asyncProperty(
      fc.constantFrom(1, 3),
      fc.array(fc.tuple(moment, fc.constantFrom('bySocket', 'byPush'), fc.integer({ min: 0, max: 2 })), {
        maxLength: 12,
      }),
      fc.array(fc.tuple(moment, step), { maxLength: 8 }),
      fc.infiniteStream(
        fc.oneof(
          { weight: 9, arbitrary: fc.integer({ min: 0, max: 40 }) },
          { weight: 1, arbitrary: fc.integer({ min: 0, max: 3_000 }) },
        ),
      ),
      async (count, arrivals, steps, delays) => {
        const events = [0, 1, 2].map(messageOf)
        const it = phone(() => delays.next().value)
        // With a count of 1 every arrival is event 0; with 3, arrival 2 stays event 2.
        for (const [at, road, event] of arrivals) after(at, () => it[road](events[event % count]!))
        for (const [at, name] of steps) after(at, () => void it[name]())
        await vi.advanceTimersByTimeAsync(30_000)
        // Two entries "alert 0" give a length of 2 but a set of 1, and fail.
        expect(it.signs.length, it.signs.join()).toBe(new Set(it.signs).size)
        // A stopped worker loses what it was about to say, and of two banners at once the later one stays.
        const isSure = count === 1 && !steps.some(([, name]) => name === 'stopWorker')
        // While the app is away, only a push reaches the member.
        const isReached = ([, road]: (typeof arrivals)[number]) => road === 'byPush' || steps.length === 0
        // A socket message at 50 ms after a close at 10 ms may rightly give no sign, so such runs
        // are held to the check above alone.
        if (isSure && arrivals.some(isReached)) expect(it.signs).toHaveLength(1)
      },
    ),
    { numRuns: 300 },
  )
})
