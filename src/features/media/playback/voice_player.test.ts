/*
 * Checks `VoicePlayer` with one scripted sound player that all notes of a test share. The ending
 * of an address decides what a load does: it succeeds, fails, or stays silent. `phone` also
 * supplies the renewals, whose answer is one fixed address, and a `mayPlay` that a test can change
 * midway. Tests then read the state of the voice player and the list of loads, in which each entry
 * gives address and starting position.
 */
import { expect, test, vi } from 'vitest'
import type { SoundFacts, SoundPlayer } from '@/platform/sound/sound_player'
import type { AudioAttachment } from '../domain/audio_attachment'
import { VoiceNotPlayed, VoicePlayer } from './voice_player'

const still: SoundFacts = { position: 0, duration: 0, isPlaying: false, hasEnded: false, hasFailed: false }

/** Loads only addresses that end in "works", waits for those that end in "stops", and tells what it was told. */
class ScriptedPlayer implements SoundPlayer {
  facts = still
  speed = 1
  loads: string[] = []
  #heard = () => {}
  /**
   * Keeps one listener: a later call replaces the earlier one, and the returned function does not
   * unsubscribe.
   */
  listen(heard: () => void) {
    this.#heard = heard
    return () => {}
  }
  /**
   * The facts are replaced before the listener runs, and it runs within the call. A test can
   * therefore check the reaction on the very next line.
   */
  become(facts: Partial<SoundFacts>) {
    this.facts = { ...this.facts, ...facts }
    this.#heard()
  }
  /**
   * Resets the facts without telling the listener; a duration of 0 means that nothing has loaded
   * yet. The outcome follows in a microtask, after the caller has finished its own steps.
   */
  load(url: string, at = 0) {
    this.loads.push(`${url} from ${at}`)
    this.facts = { ...still, position: at }
    // Neither success nor failure is ever reported for such an address, so only a time limit can
    // end the wait.
    if (url.endsWith('stops')) return
    void Promise.resolve().then(() =>
      this.become(url.endsWith('works') ? { duration: 10 } : { hasFailed: true }),
    )
  }
  play = () => this.become({ isPlaying: true, hasEnded: false })
  pause = () => this.become({ isPlaying: false })
  seek = (position: number) => this.become({ position, hasEnded: false })
  release() {
    this.facts = still
  }
}

const note = (id: string, url = `${id} works`): AudioAttachment => ({
  kind: 'audio',
  id,
  url,
  durationMs: 10_000,
})

function phone(renewed = 'renewed works') {
  const player = new ScriptedPlayer()
  const world = { mayPlay: true }
  // Answers with the same address whatever the id, and as a mock it lets tests count the requests
  // or replace a single answer.
  const renew = vi.fn(async (id: string) => note(id, renewed))
  const voice = new VoicePlayer({ player, renewals: { renew, forget() {} }, mayPlay: () => world.mayPlay })
  return { player, voice, world, renew }
}

test('a second note silences the first, and one that was heard begins again', async () => {
  const { player, voice } = phone()
  await voice.toggle(note('a'))
  player.become({ position: 4 })
  await voice.toggle(note('b'))
  expect(voice.state).toMatchObject({ id: 'b', isPlaying: true, position: 0 })
  player.become({ position: 10, isPlaying: false, hasEnded: true })
  // The player stands at 10, but a note that has ended is shown at 0, ready to begin again.
  expect(voice.state).toMatchObject({ id: 'b', isPlaying: false, position: 0 })
  // The second argument is a share of the length: 0.5 of 10 seconds is 5. Seeking in the current
  // note leaves it silent, while seeking in another note, as below, loads that one and plays it.
  await voice.seek(note('b'), 0.5)
  expect(voice.state).toMatchObject({ isPlaying: false, position: 5 })
  await voice.seek(note('a'), 0.5)
  expect(voice.state).toMatchObject({ id: 'a', isPlaying: true, position: 5 })
})

test('an address that has expired is renewed where it stopped, and only then somebody hears of a failure', async () => {
  const { player, voice, renew } = phone()
  await voice.toggle(note('a', 'expired'))
  expect(voice.state).toMatchObject({ id: 'a', isPlaying: true, duration: 10 })
  player.become({ position: 4, hasFailed: true })
  await vi.waitFor(() => expect(player.loads.at(-1)).toBe('renewed works from 4'))
  // One renewal was for the address that failed at the start, the other for the failure at 4.
  expect(renew).toHaveBeenCalledTimes(2)

  const { voice: lost, renew: ask } = phone('expired as well')
  await expect(lost.toggle(note('a', 'expired'))).rejects.toThrow(VoiceNotPlayed)
  expect(lost.state).toEqual({ isPlaying: false, position: 0, duration: 0, speed: 1 })
  expect(ask).toHaveBeenCalledTimes(1)
})

test.each<[string, Partial<SoundFacts>]>([
  ['before it begins', {}],
  ['in its middle', { duration: 10, position: 4 }],
  ['while its member looks away', { isPlaying: false }],
])('a note whose download stops %s is loaded anew, and goes on where it was', async (_, facts) => {
  vi.useFakeTimers()
  const { player, voice } = phone()
  const playing = voice.toggle(note('a', 'stops'))
  player.become(facts)
  // Here the player has been paused before any sound came. The second tap asks for the note again,
  // and it must still be playing after the reload.
  if (facts.isPlaying === false) await voice.toggle(note('a', 'stops'))
  await vi.advanceTimersByTimeAsync(15_000)
  vi.useRealTimers()
  await playing
  const { position = 0 } = facts
  // The new load starts at the last known position: 4 for the note that stopped in its middle, 0
  // for the other two.
  expect(player.loads).toEqual(['stops from 0', `renewed works from ${position}`])
  expect(voice.state).toMatchObject({ isPlaying: true, duration: 10, position })
})

test('a note whose download stops a second time is given up', async () => {
  vi.useFakeTimers()
  const { voice } = phone('stops')
  // The expectation is attached before the clock moves. Otherwise the promise would be rejected
  // during the advance with nobody handling it.
  const refused = expect(voice.toggle(note('a', 'stops'))).rejects.toThrow(VoiceNotPlayed)
  // Two waits of 15 seconds: one for the first address, one for its renewal.
  await vi.advanceTimersByTimeAsync(30_000)
  vi.useRealTimers()
  await refused
  expect(voice.state.isPlaying).toBe(false)
})

test('a second note gets its new address, also while the first still waits for one', async () => {
  const { player, voice, renew } = phone()
  let answer = (_: AudioAttachment) => {}
  // Holds back the first answer only; the request for `b` gets the usual one. `answer` is usable
  // once `renew` has been called, which the wait below makes sure of.
  renew.mockImplementationOnce(() => new Promise(resolve => (answer = resolve)))
  const first = voice.toggle(note('a', 'expired'))
  await vi.waitFor(() => expect(renew).toHaveBeenCalledWith('a'))
  await voice.toggle(note('b', 'expired'))
  // The late answer for `a` must not load anything, since `b` has taken the player meanwhile.
  answer(note('a'))
  await first
  expect(voice.state).toMatchObject({ id: 'b', isPlaying: true })
  expect(player.loads.at(-1)).toBe('renewed works from 0')
})

test('what the phone starts by itself stops at once behind another page, and behind a call', async () => {
  const { player, voice, world } = phone()
  await voice.toggle(note('a'))
  voice.setCovered('a', true)
  // Called on the player itself, as when the phone starts the sound. The report reaches the voice
  // player at once, and it pauses again within this call.
  player.play()
  expect(player.facts.isPlaying).toBe(false)
  voice.setCovered('a', false)
  player.play()
  expect(player.facts.isPlaying).toBe(true)
  world.mayPlay = false
  player.play()
  expect(player.facts.isPlaying).toBe(false)
})

test('nothing begins behind a call, nor when an answer comes after it', async () => {
  const { player, voice, world } = phone()
  const playing = voice.toggle(note('a', 'expired'))
  world.mayPlay = false
  // The address is still being renewed here. When the answer comes, `toggle` settles without an
  // error but starts no sound.
  voice.pause()
  await playing
  expect(player.facts.isPlaying).toBe(false)
  await voice.toggle(note('b'))
  // The refused tap does not even change the current note: it remains `a`.
  expect(voice.state).toMatchObject({ id: 'a', isPlaying: false })
})
