/*
 * Drives a `LiveViewer` through joins, drops and returns, with scripted answers, scripted media
 * and fake time. `watching` builds the scene: each join takes the next answer, each medium the
 * viewer asks for is kept in `made`, and the helpers change what the viewer will ask about before
 * they notify it. A table checks single stories by their final state and number of joins. A
 * property test then plays random stories and checks that pictures never overlap and that nothing
 * is left running.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import { ApiException } from '@/core/network/api_exception'
import { wait } from '@/platform/time/timers'
import type { LiveJoin } from '../domain/live_join'
import { ScriptedLiveMedia } from '../domain/scripted_live_media'
import { LiveViewer } from './live_viewer'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
  // The waits between attempts differ from phone to phone.
  vi.spyOn(Math, 'random').mockReturnValue(0.5)
})
afterEach(() => void vi.useRealTimers())

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/**
 * By `isLiveRefusal`, `missing` and `ended` are final. `lost` has no status and `early` counts as
 * patience, so both are worth another attempt.
 */
const answers = {
  lost: new ApiException({}),
  early: new ApiException({ statusCode: 409, code: 'live_media_not_ready' }),
  missing: new ApiException({ statusCode: 404 }),
  ended: new ApiException({ statusCode: 409, code: 'stream_ended' }),
}
/**
 * `no room` and `playlist` are joins that succeed: the first then fails to connect its medium, the
 * second brings a playlist instead of WebRTC.
 */
type Answer = keyof typeof answers | 'good' | 'no room' | 'playlist'

/** Somebody who opens a stream. The service answers each join in turn, and the last way from then on. */
function watching(...given: Answer[]) {
  const focus = { mayPlay: true, keepsConnection: true }
  const made: ScriptedLiveMedia[] = []
  const joins: string[] = []
  let hasEnded = false
  let isOpen = true
  /** Nothing more comes of any playlist. */
  let isDry = false
  /** The phone can't show any playlist. */
  let isGarbled = false
  // A join is noted before it asks, so the first one finds index 0. With three answers, the fifth
  // join gets index 2 again. There must be at least one answer.
  const answer = () => given[Math.min(joins.length, given.length) - 1]!
  const viewer = new LiveViewer('s', {
    async join(_, { back, retry } = {}) {
      joins.push([back && 'back', retry && 'patient'].filter(Boolean).join(' '))
      // Taken before the wait, so that a later join can't change the answer to this one.
      const now = answer()
      // Leaves a gap in which a scene can leave, hide or cover the stream while the join is under
      // way.
      await wait(50)
      if (now in answers) throw answers[now as keyof typeof answers]
      const playback = now === 'playlist' ? { kind: 'hls', url: 'list' } : { kind: 'webrtc' }
      return { stream: { host: { id: 'nino' } }, playback, onAir: false } as LiveJoin
    },
    async makeMedia() {
      const media = new ScriptedLiveMedia(() => (answer() === 'no room' ? 'room' : undefined))
      made.push(media)
      await wait(10)
      return media
    },
    makePlayer() {
      const media = new ScriptedLiveMedia(() => (isDry || isGarbled ? 'room' : undefined))
      made.push(media)
      // The player is handed over at once, so it fails a little later, when the viewer already has
      // it.
      if (isGarbled) void wait(10).then(() => media.drop('unreadable'))
      return media
    },
    focus: () => focus,
    isOpen: () => isOpen,
    // Answers from within the viewer's own call, so the viewer has to bear being told of the end
    // while it is still reporting it.
    hasEnded: () => {
      hasEnded = true
      viewer.streamEnded()
    },
  })
  const look = (next: Partial<typeof focus>) => {
    Object.assign(focus, next)
    viewer.focusChanged()
  }
  /** Another stream is watched instead, or no more. */
  const cover = (isCovered: boolean) => {
    isOpen = !isCovered
    viewer.openStreamsChanged()
  }
  const dry = () => {
    // Set before the drop, so that players made in answer to it fail as well.
    isDry = true
    made.at(-1)!.drop('stalled')
  }
  const garble = () => {
    isGarbled = true
    made.at(-1)!.drop('unreadable')
  }
  return {
    viewer,
    made,
    joins,
    look,
    cover,
    dry,
    garble,
    given,
    // Undefined until a first medium is made, which takes 60 ms in a good case: 50 for the join
    // and 10 for making it.
    media: () => made.at(-1)!,
    hasEnded: () => hasEnded,
  }
}

type Watching = ReturnType<typeof watching>

// Each row has a name, the answers, what happens after the first 200 ms, the part of the state to
// be found, and the number of joins.
test.each<[string, Answer[], (watching: Watching) => unknown, object, number]>([
  ['opens', ['good'], () => {}, { phase: 'watching' }, 1],
  [
    'waits for a host who is not ready',
    ['early', 'early', 'good'],
    () => pass(4_000),
    { phase: 'watching' },
    3,
  ],
  ['comes through a bad line', ['lost', 'no room', 'good'], () => pass(4_000), { phase: 'watching' }, 3],
  ['is refused', ['missing'], () => {}, { phase: 'lost', stopped: false, error: answers.missing }, 1],
  ['is over', ['ended'], () => {}, { phase: 'lost', error: answers.ended }, 1],
  [
    'comes back after a drop',
    ['good'],
    async ({ media }) => {
      media().drop('network')
      await pass(2_000)
    },
    { phase: 'watching' },
    2,
  ],
  ['is taken away', ['good'], ({ media }) => media().drop('ended'), { phase: 'lost', stopped: false }, 1],
  [
    'has lost its host for good',
    ['good'],
    async ({ media }) => {
      media().loseHost()
      // As long as `recoveryDeadline`: the viewer gives up on the absent host without joining a
      // second time.
      await pass(150_000)
    },
    { phase: 'lost', stopped: false },
    1,
  ],
  [
    'is not brought back for nobody, but for who returns',
    ['good'],
    async ({ media, look, joins }) => {
      look({ mayPlay: false, keepsConnection: false })
      media().drop('network')
      await pass(60_000)
      // A minute without any attempt, since nobody looks. The second join belongs to the return.
      expect(joins).toHaveLength(1)
      look({ mayPlay: true, keepsConnection: true })
      await pass(2_000)
    },
    { phase: 'watching' },
    2,
  ],
  [
    'came back while nobody looked, and stays',
    ['good'],
    async ({ media, look }) => {
      media().drop('network')
      // The first wait is 0.5 × 1,000 = 500 ms and a join takes 50, so at 540 the join has been
      // asked for and not yet answered when the member looks away.
      await pass(540)
      look({ mayPlay: false, keepsConnection: false })
      await pass(1_000)
      look({ mayPlay: true, keepsConnection: true })
    },
    { phase: 'watching' },
    2,
  ],
  [
    'has made room for another one',
    ['good'],
    async ({ cover, media, look, joins }) => {
      cover(true)
      await pass(200)
      expect([media().hasLeft, joins.length]).toEqual([true, 1])
      look({ mayPlay: true, keepsConnection: true })
      cover(false)
      // Enough for a join and its medium, 60 ms, but not for the 500 ms before an attempt to
      // rejoin: uncovering has to join at once.
      await pass(100)
    },
    { phase: 'watching' },
    2,
  ],
  [
    'comes to a halt as a playlist, and goes on there',
    ['playlist'],
    async ({ media }) => {
      media().drop('stalled')
      // The first wait to reopen is 0.5 × 5,000 = 2,500 ms. The same playlist is opened again, so
      // the joins stay at one.
      await pass(3_000)
    },
    { phase: 'watching' },
    1,
  ],
  [
    'comes to a halt again soon after, and is joined anew',
    ['playlist', 'good'],
    async ({ media }) => {
      media().drop('stalled')
      await pass(60_000)
      // A minute after the first halt, reopening is no longer enough and a new join is due. In the
      // next row the halts are 100 seconds apart and each is treated as a first one.
      media().drop('stalled')
      await pass(3_000)
    },
    { phase: 'watching' },
    2,
  ],
  [
    'comes to a halt each other minute, and goes on there each time',
    ['playlist'],
    async ({ media }) => {
      for (let i = 0; i < 3; i++) {
        media().drop('stalled')
        await pass(100_000)
      }
    },
    { phase: 'watching' },
    1,
  ],
  [
    'has run dry as a playlist',
    ['playlist', 'good'],
    async ({ dry }) => {
      dry()
      // The waits to reopen come to about 2.5 + 5 + 10 + 15 = 32.5 seconds. All of them fail, and
      // the join after them gets a WebRTC stream, which `isDry` doesn't touch.
      await pass(40_000)
    },
    { phase: 'watching' },
    2,
  ],
  [
    'the phone does not understand as a playlist',
    ['playlist', 'good'],
    async ({ media }) => {
      media().drop('unreadable')
      // Shorter than the 2.5 seconds before a reopening: a playlist that can't be read is not
      // tried again but joined anew.
      await pass(2_000)
    },
    { phase: 'watching' },
    2,
  ],
  [
    'the phone understands in no form',
    ['playlist'],
    async ({ garble }) => {
      garble()
      // One join at first and one after each of the 11 waits make 12. The waits add up to about
      // 105 seconds, so they run out before the deadline of 150.
      await pass(200_000)
    },
    { phase: 'lost', stopped: false },
    12,
  ],
  ['is left', ['good'], ({ viewer }) => void viewer.leave(), { phase: 'lost', stopped: true }, 1],
])('a stream that %s', async (_, answers, happens, state, joins) => {
  const scene = watching(...answers)
  // Not awaited, because the join can end only while `pass` moves the clock.
  void scene.viewer.join()
  await pass(200)
  await happens(scene)
  await pass(50)
  expect(scene.viewer.state).toMatchObject(state)
  expect(scene.joins).toHaveLength(joins)
  // Also finds media that were replaced and still hold something, which the state alone wouldn't
  // show.
  expect(scene.made.filter(each => each.holdsSomething)).toHaveLength(
    scene.viewer.state.phase === 'watching' ? 1 : 0,
  )
})

test('in any order of answers, drops, farewells and returns, one picture is open at the most, and none in the end', async () => {
  // An act may come before any medium exists or when there is nothing to retry, hence the optional
  // calls.
  const acts = {
    wait: () => {},
    drop: ({ media }) => media()?.drop('network'),
    stall: ({ media }) => media()?.drop('stalled'),
    end: ({ media }) => media()?.drop('ended'),
    leave: ({ viewer }) => void viewer.leave(),
    retry: ({ viewer }) => void viewer.retry?.(),
    hide: ({ look }) => look({ mayPlay: false, keepsConnection: false }),
    show: ({ look }) => look({ mayPlay: true, keepsConnection: true }),
    call: ({ look }) => look({ mayPlay: false }),
    over: ({ viewer }) => viewer.streamEnded(),
    cover: ({ cover }) => cover(true),
    uncover: ({ cover }) => cover(false),
  } satisfies Record<string, (scene: Watching) => void>
  // The pauses are chosen around the scene's own times: 15 and 40 fall within a join, 70 just
  // after its medium is made, 500 on the first wait to rejoin, and 3,000 beyond the first wait to
  // reopen.
  const act = fc.tuple(
    fc.constantFrom(...(Object.keys(acts) as (keyof typeof acts)[])),
    fc.constantFrom(0, 15, 40, 70, 500, 3_000),
  )
  // `good` stands twice to come up more often, so that more stories get as far as a picture.
  const answer = fc.constantFrom<Answer>('good', 'good', 'playlist', 'lost', 'no room', 'early', 'ended')
  await fc.assert(
    fc.asyncProperty(
      fc.array(answer, { minLength: 1 }),
      fc.array(act, { maxLength: 25 }),
      async (given, steps) => {
        const scene = watching(...given)
        void scene.viewer.join()
        for (const [name, time] of steps) {
          acts[name](scene)
          await pass(time)
          const { state } = scene.viewer
          const open = scene.made.filter(each => each.isRoomConnected && !each.hasLeft)
          expect(open.length).toBeLessThanOrEqual(1)
          // The one open medium must also be the one the state shows, not a leftover beside it.
          if (state.phase === 'watching') expect(open).toEqual([state.media])
        }
        scene.viewer.dispose()
        void scene.viewer.leave()
        // Longer than the recovery deadline, so an attempt that was still going has had time to
        // finish and let go of its medium.
        await pass(200_000)
        expect(scene.made.filter(each => each.holdsSomething)).toEqual([])
        // A timer left here would be a wait that nobody cancelled.
        expect(vi.getTimerCount()).toBe(0)
      },
    ),
    { numRuns: 300 },
  )
})
