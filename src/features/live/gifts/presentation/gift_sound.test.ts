/*
 * Checks that the sound of a gift catches up at most once, when the player really begins to move,
 * and that stopping removes the listener. A fake player reports positions in seconds, while
 * `place` is in milliseconds.
 */
import { expect, test, vi } from 'vitest'
import { createScope, override } from '@/platform/container/container'
import { openSoundPlayerProvider, type SoundFacts, type SoundPlayer } from '@/platform/sound/sound_player'
import { giftSoundProvider } from './gift_sound'

const still: SoundFacts = { position: 0, duration: 0, isPlaying: false, hasEnded: false, hasFailed: false }

test.each([
  ['stays where it is in time', 550, []],
  ['goes where it should be by then when it was slow to begin', 900, [900]],
])('the sound of a gift %s', (_, now, sought) => {
  const heard = new Set<() => void>()
  const seek = vi.fn()
  const player = {
    facts: still,
    listen(each: () => void) {
      heard.add(each)
      return () => void heard.delete(each)
    },
    load: () => {},
    play: () => {},
    pause: () => {},
    seek,
    speed: 1,
    release: () => {},
  } satisfies SoundPlayer
  const become = (position: number) => {
    player.facts = { ...still, isPlaying: true, position }
    for (const each of heard) each()
  }
  let place = 500
  const sound = createScope({ overrides: [override(openSoundPlayerProvider, () => () => player)] }).read(
    giftSoundProvider,
  )
  sound.play(new Blob(), () => place)
  // Still at the starting position, so it doesn't count as begun and the listener stays.
  become(0.5)
  place = now
  // At 510 ms the sound is 40 ms late for 550, under the limit of 80, but 390 ms late for 900, so
  // it jumps to 0.9 s.
  become(0.51)
  place = 3_000
  // Far behind by now, yet the listener has let go: a second jump would fail the test.
  become(0.8)
  expect(seek.mock.calls.map(([position]) => position * 1000)).toEqual(sought)
  sound.stop()
  expect(heard.size).toBe(0)
})
