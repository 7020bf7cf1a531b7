/*
 * Checks how videos are played, shared out and prepared, on scripted players. `phone` ties two
 * players to one budget, so what one view takes shows in the state of another. A test opens a
 * playback, feeds facts to its player with `become`, then reads the playback's state and the
 * player's `loads`, where `a from 0` gives address and position. Timers are faked, so a wait
 * passes only when a test advances the clock. `WatchProgress` and `MostVisible` are driven
 * directly, without a player.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { inCallProvider } from '@/core/lifecycle/playback_focus'
import { createScope, override } from '@/platform/container/container'
import { ScriptedPlayer } from '@/platform/video/scripted_player'
import { mediaRenewalsProvider } from '../data/media_renewals'
import type { VideoAttachment } from '../domain/visual_media'
import { MostVisible } from './most_visible'
import { PlayerBudget, playerBudgetProvider } from './player_budget'
import { VideoAhead } from './video_ahead'
import { VideoPlayback, videoPlaybackProvider } from './video_playback'
import { WatchProgress } from './watch_progress'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The address equals the id, so a player's `source` names the video it holds until a renewal
 * changes the address.
 */
const video = (id: string): VideoAttachment => ({
  kind: 'video',
  id,
  url: id,
  thumbnailUrl: '',
  width: 9,
  height: 16,
  durationMs: 10_000,
})

function phone() {
  const players = [new ScriptedPlayer(), new ScriptedPlayer()]
  const budget = new PlayerBudget(players)
  const world = { mayPlay: true, renewals: 0, broken: [] as string[] }
  const playbackOf = (id: string) =>
    new VideoPlayback({
      budget,
      renewals: {
        // One counter serves all playbacks of this phone and rises before it enters the address:
        // the first renewal for `a` gives `a renewed 1`.
        renew: async () => ({ ...video(id), url: `${id} renewed ${++world.renewals}` }),
        forget() {},
      },
      reportIfBroken: ({ url }) => world.broken.push(url),
      // Read anew at each call, so a test can forbid playing midway. The playback is not told of
      // the change; it notices at the player's next report or its own next attempt to play.
      mayPlay: () => world.mayPlay,
    })
  const open = (id: string, onCompleted?: () => void) => {
    const playback = playbackOf(id)
    playback.open(video(id), { place: undefined as never, loops: true, onCompleted })
    // Finds a player only if opening has loaded this address. Covered and vast videos get none,
    // which is why their tests use `playbackOf`.
    return { playback, player: players.find(each => each.source === id)! }
  }
  return { players, budget, world, playbackOf, open }
}

/**
 * Playing hides the phase, so `open` stands for a video that holds a player but does not move.
 */
const shown = ({ state: { phase, isPlaying } }: VideoPlayback) => (isPlaying ? 'plays' : phase)

test('two videos at most: who is covered gives way first, and goes on from there when tapped', () => {
  const { players, open } = phone()
  const [one, two] = [open('a'), open('b')]
  // The 4 matters twice. A video that has moved is not marked as unseen when covered, so
  // uncovering it does not start it; and the position outlives the loss of the player, so the tap
  // loads `b from 4`.
  two.player.become({ position: 4 })
  two.playback.setCovered(true)
  const three = open('c')
  expect([one, two, three].map(each => shown(each.playback))).toEqual(['plays', 'resting', 'plays'])
  expect(players.map(each => each.source).sort()).toEqual(['a', 'c'])
  two.playback.setCovered(false)
  two.playback.toggle()
  expect([one, two, three].map(each => shown(each.playback))).toEqual(['resting', 'plays', 'plays'])
  expect(players.flatMap(each => each.loads)).toContain('b from 4')
})

test('another view of the same video takes it over as it is', () => {
  const { open } = phone()
  const small = open('a')
  small.player.become({ position: 3 })
  const large = open('a')
  expect([shown(small.playback), shown(large.playback)]).toEqual(['resting', 'plays'])
  // Still a single load: the loan for the same id comes already loaded, so `open` skips `load` and
  // the position of 3 survives.
  expect(large.player.loads).toEqual(['a from 0'])
  expect(large.player.facts.position).toBe(3)
})

test('the next video is ready when it comes, if a player can be spared', () => {
  const { open, players, budget } = phone()
  const ahead = new VideoAhead(budget)
  const loaded = () => players.flatMap(each => each.source ?? []).sort()
  const comesNext = (id: string) => {
    ahead.expect(video(id))
    vi.advanceTimersByTime(400)
  }
  open('a')
  // Replaced before its 400 ms are over. The next `expect` cancels this timer, so the address
  // never reaches a player.
  ahead.expect(video('hurried past'))
  comesNext('b')
  expect(loaded()).toEqual(['a', 'b'])
  const second = open('b')
  expect(second.player.loads).toEqual(['b from 0'])
  expect(shown(second.playback)).toBe('plays')
  // Both are on the screen.
  comesNext('c')
  // Two visible videos leave no player to spare, so nothing is lent. `VideoAhead` then forgets
  // `c`; if it kept the id, the second `comesNext('c')` below would return early as already
  // expected.
  expect(loaded()).toEqual(['a', 'b'])
  second.playback.setCovered(true)
  comesNext('c')
  expect(loaded()).toEqual(['a', 'c'])
  ahead.clear()
  expect(loaded()).toEqual(['a'])
})

test('a video that no phone can hold is never loaded', () => {
  const { players, budget, playbackOf } = phone()
  const vast = { ...video('a'), width: 9000, height: 16_000 }
  const playback = playbackOf('a')
  playback.open(vast, { place: undefined as never, loops: true })
  new VideoAhead(budget).expect(vast)
  // A minute covers both the 400 ms before preparing and the repeated tries after a failure. Each
  // try meets the size check before it asks the budget for a player.
  vi.advanceTimersByTime(60_000)
  expect(players.flatMap(each => each.loads)).toEqual([])
  expect(shown(playback)).toBe('failed')
})

test('what comes while nobody sees it starts when it is seen', () => {
  const { players, playbackOf } = phone()
  const playback = playbackOf('a')
  playback.setCovered(true)
  playback.open(video('a'), { place: undefined as never, loops: true })
  expect(players.flatMap(each => each.loads)).toEqual([])
  playback.setCovered(false)
  expect(shown(playback)).toBe('plays')
  // Whoever goes and comes back before it has moved has not seen it, either.
  playback.setCovered(true)
  // The position is still 0, so covering marks the video as unseen again before pausing it. It
  // keeps its player, hence `open` and not `resting`, and uncovering plays it without a new start.
  expect(shown(playback)).toBe('open')
  playback.setCovered(false)
  expect(shown(playback)).toBe('plays')
})

test('what the phone starts by itself stops at once where nothing may play', () => {
  const { open, world } = phone()
  const { playback, player } = open('a')
  playback.pause()
  player.become({ isPlaying: true })
  expect(shown(playback)).toBe('plays')
  // Changing the flag stops nothing by itself. The pause comes from the listener, which runs when
  // the player next reports that it is playing.
  world.mayPlay = false
  playback.pause()
  player.become({ isPlaying: true })
  expect(player.facts.isPlaying).toBe(false)
})

test('what was stopped by another page, the background or another account does not start by itself', () => {
  const { open, budget, world } = phone()
  const { playback, player } = open('a')
  player.become({ position: 1 })
  playback.setCovered(true)
  // Asked for while covered, this is dropped rather than remembered. As the video had already
  // moved to 1, uncovering does not start it either; only the tap does.
  playback.play()
  playback.setCovered(false)
  expect(player.facts.isPlaying).toBe(false)
  playback.toggle()
  expect(player.facts.isPlaying).toBe(true)
  playback.pause()
  world.mayPlay = false
  playback.toggle()
  expect(player.facts.isPlaying).toBe(false)
  budget.clear()
  expect(player.source).toBeUndefined()
})

test('a call takes the sound, and gives nothing back by itself', () => {
  const players = [new ScriptedPlayer(), new ScriptedPlayer()]
  const scope = createScope({
    overrides: [
      override(playerBudgetProvider('posts'), () => new PlayerBudget(players)),
      override(mediaRenewalsProvider, () => ({}) as never),
    ],
  })
  const provider = videoPlaybackProvider('view')
  scope.listen(provider, () => {})
  scope.read(provider.controller).open(video('a'), { place: undefined as never, loops: true })
  const { set } = scope.read(inCallProvider.controller)
  // The playback listens for the loss of focus and pauses, but has no answer to its return. So the
  // end of the call leaves the third value false.
  const plays = [false, true, false].map(isInCall => {
    set(isInCall)
    return scope.read(provider).isPlaying
  })
  expect(plays).toEqual([true, false, false])
})

test('an address that has run out gets a new one, at the same place; a second refusal there is final', async () => {
  const { open, world } = phone()
  const { playback, player } = open('a')
  player.become({ position: 5 })
  player.become({ problem: 'refused' })
  // The same problem is reported again while the first renewal is under way. It must not ask for
  // another address: the count stays at 1 to the end.
  player.become({})
  await vi.advanceTimersByTimeAsync(0)
  expect(player.loads.at(-1)).toBe('a renewed 1 from 5')
  expect(shown(playback)).toBe('plays')
  // The new address has not got past 5 when it is refused, so no further renewal follows. The
  // report names `a renewed 1` because the playback has replaced its video with the renewed one.
  player.become({ problem: 'refused' })
  await vi.advanceTimersByTimeAsync(0)
  expect(shown(playback)).toBe('failed')
  expect(world.renewals).toBe(1)
  expect(world.broken).toEqual(['a renewed 1'])
  playback.retry()
  expect(shown(playback)).toBe('plays')
})

test('a video that has failed comes back by itself, and says so only when there is something to see', async () => {
  const { open, world } = phone()
  const { playback, player } = open('a')
  const refuse = async () => {
    // It takes two refusals to fail: the first is answered with a new address, the second is
    // final.
    for (let times = 0; times < 2; times++) {
      player.become({ problem: 'refused' })
      await vi.advanceTimersByTimeAsync(0)
    }
  }
  await refuse()
  const loads = player.loads.length
  await vi.advanceTimersByTimeAsync(3_000)
  expect(player.loads.length).toBe(loads + 1)
  await refuse()
  await vi.advanceTimersByTimeAsync(3_000)
  expect(shown(playback)).toBe('failed')
  await vi.advanceTimersByTimeAsync(4_000)
  // While a retry runs, the failure stays on the screen, even though the player has been told to
  // play. Only the picture settles the attempt and changes the state.
  expect(shown(playback)).toBe('failed')
  player.become({ hasPicture: true })
  expect(shown(playback)).toBe('plays')
  // The second failure happened during a retry, and those are not reported again.
  expect(world.broken).toHaveLength(1)
})

test('what was stopped before it failed comes back as it stood', async () => {
  const { open } = phone()
  const { playback, player } = open('a')
  // Pausing first keeps the covering below from marking the video as unseen, though it is still at
  // 0. The retry then loads it without playing, so it ends as `open`.
  playback.pause()
  playback.setCovered(true)
  for (let times = 0; times < 2; times++) {
    player.become({ problem: 'lost' })
    await vi.advanceTimersByTimeAsync(0)
  }
  playback.setCovered(false)
  expect(shown(playback)).toBe('failed')
  await vi.advanceTimersByTimeAsync(3_000)
  player.become({ hasPicture: true })
  expect(shown(playback)).toBe('open')
})

test('an answer that stops is asked for again, and then given up', async () => {
  const { open } = phone()
  const { playback, player } = open('a')
  player.become({ position: 2, isWaiting: true })
  await vi.advanceTimersByTimeAsync(15_000)
  expect(player.loads).toEqual(['a from 0', 'a renewed 1 from 2'])
  // Moving from 2 to 3 earns the next stall a renewal of its own. The stall after that finds the
  // video still at 3, and 15 seconds later it is given up.
  player.become({ position: 3, isWaiting: false })
  player.become({ isWaiting: true })
  await vi.advanceTimersByTimeAsync(15_000)
  expect(player.loads.at(-1)).toBe('a renewed 2 from 3')
  await vi.advanceTimersByTimeAsync(15_000)
  expect(shown(playback)).toBe('failed')
})

// Each step plays up to `to` and may then jump. A drop without a jump, 9.9 to 0.1, counts as
// passing the end. Starting at 5 and going round to 6 touches every part, yet does not count: one
// round must run from start to end without a gap. Jumping from 4 back to 1 leaves no gap, jumping
// from 4 to 8 does.
test.each<[string, [to: number, jumpsTo?: number][], boolean]>([
  ['from the start to the end', [[0], [4], [10]], true],
  ['by a phone that is too busy to tell of its beginning', [[3], [10]], true],
  ['over the end and on', [[4], [9.9], [0.1]], true],
  ['from its middle on, and all of the next round', [[0, 5], [9.9], [4], [10]], true],
  ['from its middle on, and as far as that', [[0, 5], [9.9], [6]], false],
  ['with a jump ahead', [[4, 8], [10]], false],
  ['with a jump back', [[4, 1], [10]], true],
])('watched %s', (_, way, isComplete) => {
  const progress = new WatchProgress()
  const ends = way.filter(([to, jumpsTo]) => {
    const isEnd = progress.play(to, 10)
    if (jumpsTo !== undefined) progress.jump(jumpsTo)
    return isEnd
  })
  // Exactly one step may report the end, so a completed round is not told twice.
  expect(ends).toHaveLength(isComplete ? 1 : 0)
})

test('a video counts as watched though the line, the phone and its watcher have stopped it', () => {
  const { open } = phone()
  const completed = vi.fn()
  const { playback, player } = open('a', completed)
  player.become({ position: 3 })
  player.become({ position: 4, isWaiting: true })
  player.become({ position: 4, isWaiting: false })
  // Movement and pause arrive in one report. The state still says playing at that moment, so 4 to
  // 6 counts as watched; taken as a jump, it would leave a gap and `completed` would not be called
  // at 10.
  player.become({ position: 6, isPlaying: false })
  playback.toggle()
  player.become({ position: 9 })
  expect(completed).not.toHaveBeenCalled()
  player.become({ position: 10 })
  expect(completed).toHaveBeenCalledOnce()
})

test('of the videos in a list the largest plays, once the list rests; of equals the one that plays already', () => {
  const choice = new MostVisible()
  // Each step gives a view, its visible area and the choice expected after 200 ms. At 5 against 5
  // `a` stays, at 6 `b` wins, and at 0 `b` drops out.
  const steps: [string, number, string | undefined][] = [
    ['a', 5, 'a'],
    ['b', 5, 'a'],
    ['b', 6, 'b'],
    ['b', 0, 'a'],
  ]
  for (const [view, area, chosen] of steps) {
    choice.report(view, area)
    vi.advanceTimersByTime(200)
    expect(choice.state).toBe(chosen)
  }
  // `b` leads for 100 ms only, and its area is gone before the list has rested, so `a` remains the
  // choice.
  choice.report('b', 9)
  vi.advanceTimersByTime(100)
  choice.report('b', 0)
  vi.advanceTimersByTime(100)
  expect(choice.state).toBe('a')
})
