/*
 * Runs PlaylistMedia against a scripted player and a fake clock. The helper starts `watch` at
 * once, and each test then feeds the player facts and lets seconds pass, so that the five-second
 * looks for a standstill come due. What counts is how the opening ends, which drops are told and
 * what the videos say. Several tests also leave and count the timers, for a look that is still
 * planned would go on after the stream is gone.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { PlayerBudget } from '@/features/media/playback/player_budget'
import { ScriptedPlayer } from '@/platform/video/scripted_player'
import type { VideoFacts } from '@/platform/video/video_player'
import { PlaylistMedia } from './playlist_media'

// A standstill is measured with performance.now() between timer callbacks, so the fake clock has
// to move both together.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A phone whose player shows what the test says, for so many seconds. */
function phone() {
  const player = new ScriptedPlayer()
  const budget = new PlayerBudget([player])
  const media = new PlaylistMedia(budget)
  const drops: string[] = []
  media.listenToDrops(drop => drops.push(drop))
  // `watch` runs up to its wait for the first picture before this returns, so the player is
  // already listened to when a test changes it. Turning both outcomes into strings also keeps a
  // failed opening from being an unhandled rejection.
  const opening = media.watch('list').then(
    () => 'open',
    (error: Error) => error.name,
  )
  const play = async (seconds: number, moves: Partial<VideoFacts>) => {
    for (let i = 0; i < seconds; i++) {
      // The facts change before the second passes, so a look that falls due at its end sees them.
      const { position, frames } = player.facts
      player.become({ position: position + (moves.position ?? 0), frames: frames + (moves.frames ?? 0) })
      await vi.advanceTimersByTimeAsync(1000)
    }
  }
  return { player, budget, media, drops, opening, play }
}

type Phone = ReturnType<typeof phone>
const moving = { position: 1, frames: 24 }

// After ten moving seconds the last good look is at 10 s. With no new pictures, the looks at 15,
// 20 and 25 s only find the picture still, and the one at 30 s reaches the 20 s of patience and
// drops. A waiting player has 60 s, hence 50 without a drop and 70 with one. A rate of 0.2 frames
// makes one picture per look, below the five needed.
test.each<[string, Partial<VideoFacts>, Partial<VideoFacts>, number, string[]]>([
  ['moves', {}, moving, 100, []],
  ['stands still', {}, {}, 30, ['stalled']],
  ['goes on in time over a still', {}, { position: 1 }, 30, ['stalled']],
  ['only jumps to the present', {}, { position: 1, frames: 0.2 }, 30, ['stalled']],
  ['repeats what there was', {}, { frames: 24 }, 30, ['stalled']],
  ['waits for more', { isWaiting: true }, {}, 50, []],
  ['waits for good', { isWaiting: true }, {}, 70, ['stalled']],
  ['was paused', { isPlaying: false }, {}, 100, []],
  ['has ended', { hasEnded: true }, {}, 1, ['stalled']],
  ['has an address that is old', { problem: 'refused' }, {}, 1, ['network']],
  ['brings what nobody can read', { problem: 'unreadable' }, {}, 1, ['unreadable']],
])('a playlist that %s', async (_, becomes, moves, seconds, dropped) => {
  const { player, media, drops, opening, play } = phone()
  player.become({ hasPicture: true })
  expect(await opening).toBe('open')
  await play(10, moving)
  expect(media.videos.isWhole).toBe(true)
  player.become(becomes)
  await play(seconds, moves)
  expect(drops).toEqual(dropped)
  await media.leave()
  expect([player.source, vi.getTimerCount()]).toEqual([undefined, 0])
})

// Until it has opened, a failure rejects `watch` and isn't told as a drop as well, except for
// 'unreadable'. The 30 seconds are exactly the patience for an opening.
test.each<[string, (phone: Phone) => unknown, string[]]>([
  ['nothing comes', () => vi.advanceTimersByTimeAsync(30_000), []],
  ['it is lost', ({ player }) => player.become({ problem: 'lost' }), []],
  ['nobody can read it', ({ player }) => player.become({ problem: 'unreadable' }), ['unreadable']],
  ['the member leaves', ({ media }) => media.leave(), []],
])('a playlist does not open when %s, and leaves nothing', async (_, happens, dropped) => {
  const scene = phone()
  await happens(scene)
  expect(await scene.opening).toBe('LiveMediaException')
  expect(scene.drops).toEqual(dropped)
  await scene.media.leave()
  expect([scene.player.source, vi.getTimerCount()]).toEqual([undefined, 0])
})

test('what happens in the moment in which it opens is not lost', async () => {
  const ended = phone()
  ended.player.become({ hasPicture: true })
  // The picture has settled the opening, but `watch` goes on only in a later microtask. The end
  // falls in between, so it must be told as a drop, and `watch` must not plan a look after it.
  ended.player.become({ hasEnded: true })
  expect([await ended.opening, ...ended.drops]).toEqual(['open', 'stalled'])
  const left = phone()
  left.player.become({ hasPicture: true })
  await left.media.leave()
  expect(await left.opening).toBe('open')
  await ended.media.leave()
  expect(vi.getTimerCount()).toBe(0)
})

test('on a phone that counts no pictures, time that moves on is no standstill', async () => {
  const { player, media, drops, opening, play } = phone()
  player.become({ hasPicture: true })
  await opening
  // Frames stay at 0, so pictures are reckoned as 25 for each second played: 125 per look. Sixty
  // seconds is well beyond the 20 that a standstill may last.
  await play(60, { position: 1 })
  expect(drops).toEqual([])
  expect(await media.countPictures()).toBeGreaterThan(0)
  await play(30, {})
  expect(drops).toEqual(['stalled'])
})

test('a picture that stands still says so, until it moves', async () => {
  const { player, media, opening, play } = phone()
  player.become({ hasPicture: true })
  await opening
  const says: unknown[] = []
  // Looks come at 5, 10, 15 s and so on. The one at 15 s still counts the 48 frames of seconds 11
  // and 12, so only the one at 20 s finds a standstill. At 25 s there are 24 new frames, and the
  // mark is taken away, not set to false.
  for (const moves of [moving, {}, moving]) {
    await play(12, moves)
    says.push(media.videos.isStill)
  }
  expect(says).toEqual([undefined, true, undefined])
  await media.leave()
})

test('what the phone has stopped behind its back plays on when it may be heard again', async () => {
  const { player, media, opening } = phone()
  player.become({ hasPicture: true })
  await opening
  media.setSound(false)
  expect([player.isHeard, player.facts.isPlaying]).toEqual([false, true])
  player.become({ isPlaying: false })
  media.setSound(true)
  expect([player.isHeard, player.facts.isPlaying]).toEqual([true, true])
})

test.each([true, false])(
  'what the phone stops goes on when it is touched; a picture was there: %s',
  async hasPicture => {
    const { player, media, opening } = phone()
    // A player that isn't playing opens the stream even without a picture, because only a touch
    // can bring one.
    player.become({ hasPicture, isPlaying: false })
    expect(await opening).toBe('open')
    media.videos.goOn!()
    expect([player.facts.isPlaying, media.videos.goOn]).toEqual([true, undefined])
    player.become({ isPlaying: false })
    expect(media.videos.goOn).toBeDefined()
  },
)
