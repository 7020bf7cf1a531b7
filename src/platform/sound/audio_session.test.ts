/*
 * Walks the page's one sound setting through overlapping claims and checks it after each step. A
 * fake player drives the claim that follows its state, while the ringing and the calls claim and
 * end by hand. The steps share their claims, so their order matters.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { claimSound, claimSoundWhileHeard } from './audio_session'

afterEach(() => void vi.unstubAllGlobals())

class Player extends EventTarget {
  paused = true
  muted = false
  /**
   * The facts are set first, because the listener reads them from the player. One event is enough
   * even when both change.
   */
  become(facts: Partial<Pick<Player, 'paused' | 'muted'>>) {
    Object.assign(this, facts)
    this.dispatchEvent(new Event('muted' in facts ? 'volumechange' : facts.paused ? 'pause' : 'play'))
  }
}

test('whoever stops takes the sound from nobody else: the strongest claim holds', () => {
  const audioSession = { type: 'auto' }
  vi.stubGlobal('navigator', { audioSession })
  const player = new Player()
  claimSoundWhileHeard(player as unknown as HTMLMediaElement)
  const endings: Record<string, () => void> = {}
  const steps: [string, () => void, string][] = [
    ['a video plays without sound', () => player.become({ muted: true, paused: false }), 'auto'],
    ['it rings', () => (endings.ring = claimSound('ambient')), 'ambient'],
    ['the video gets its sound', () => player.become({ muted: false }), 'playback'],
    ['a call begins', () => (endings.call = claimSound('play-and-record')), 'play-and-record'],
    ['the video stops', () => player.become({ paused: true }), 'play-and-record'],
    ['the ringing ends', () => endings.ring!(), 'play-and-record'],
    ['another call begins', () => (endings.other = claimSound('play-and-record')), 'play-and-record'],
    ['the first one ends, and says so twice', () => [1, 2].forEach(endings.call!), 'play-and-record'],
    ['the other one ends', () => endings.other!(), 'auto'],
  ]
  // Both calls claim the same use, so ending the first one twice must leave the other's claim in
  // place.
  for (const [what, happens, type] of steps) {
    happens()
    expect(audioSession.type, what).toBe(type)
  }
})
