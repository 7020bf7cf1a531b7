/*
 * Runs FilmEditor against a player, a sound stage and a clock that move only when a test moves
 * them. Opening an editor makes it seek at once, so open() lets that seek arrive and waits for it
 * to settle. Tests therefore begin paused at 2 s, in a cut from 2 to 10 s, or at its middle if the
 * beginning is damaged. From there they call the editor, settle seeks by hand and compare the
 * player with the sounds that are on.
 */
import { expect, test, vi } from 'vitest'
import type { FilmPlayer } from '@/platform/films/film_player'
import { FilmProblem } from '@/platform/films/film_problem'
import type { AudioEdit } from '../../domain/edit/audio_edit'
import { firstCut } from '../../domain/edit/film_cut'
import type { OpenedFilm } from '../../domain/edit/media_edit'
import type { HeardExcerpts } from '../sound/heard_excerpts'
import { FilmEditor } from './film_editor'

/**
 * Film times are microseconds, but the stage and its clock count in seconds.
 */
const second = 1_000_000
/**
 * With this offset the sound begins 2 s into the cut, which is at 4 s of the film.
 */
const song: AudioEdit = {
  source: new Blob(),
  title: 'Song',
  duration: 60 * second,
  start: 0,
  end: 5 * second,
  volume: 0.5,
  offset: 2 * second,
}

/** Stands still until a test moves it. */
class StillPlayer implements FilmPlayer {
  position = 0
  isPlaying = false
  isWaiting = false
  hasEnded = false
  isClosed = false
  volume = 1
  /** The places that it was sent to; each arrives when it is told to. */
  readonly seeks: { readonly position: number; arrive: () => void; fail: (error: Error) => void }[] = []
  #heard = () => {}

  listen(heard: () => void) {
    this.#heard = heard
    return () => {}
  }
  /**
   * The news goes out before the promise resolves, so the editor has already begun the sound when
   * its own play() returns.
   */
  async play() {
    this.isPlaying = true
    this.#heard()
  }
  pause() {
    this.isPlaying = false
  }
  /**
   * Stays pending until the test calls arrive or fail, and the position changes only on arrival.
   */
  seek(position: number) {
    return new Promise<void>((resolve, fail) => {
      const arrive = () => {
        this.position = position
        resolve()
      }
      this.seeks.push({ position, arrive, fail })
    })
  }
  setVolume(volume: number) {
    this.volume = volume
  }
  showIn() {}
  close() {
    this.isClosed = true
  }
  moveTo(position: number) {
    this.position = position
    this.#heard()
  }
}

interface Opening {
  audio?: AudioEdit
  load?: Promise<AudioBuffer>
  isDamaged?: boolean
}

async function open({ audio, load, isDamaged = false }: Opening = {}) {
  const player = new StillPlayer()
  let isAllowed = true
  /** What sounds, from where it was begun. */
  const sounds: number[] = []
  /** The clock of the sounds, in seconds. The picture has its own. */
  const clock = { now: 0 }
  // Needs no samples, as the stage below ignores what it plays and notes only where it begins.
  const buffer = { length: 0, numberOfChannels: 1, getChannelData: () => new Float32Array() }
  const cut = { ...firstCut(10 * second), start: 2 * second, ...(audio && { audio }) }
  const film = { cut, cutAtOpening: cut, duration: 20 * second } as OpenedFilm
  const editor = new FilmEditor(film, {
    player,
    excerpts: {
      of: () => load ?? Promise.resolve(buffer as unknown as AudioBuffer),
      dispose() {},
    } as unknown as HeardExcerpts,
    stage: {
      wake: async () => {},
      lead: () => () => {},
      close: () => {},
      // A negative place means that the sound is still to come: begun at -2, it reaches 0.5 when
      // the clock has gone on by 2.5.
      play(_, { at }) {
        const begun = clock.now
        sounds.push(at)
        return {
          get position() {
            return at + clock.now - begun
          },
          // Empties the list, which thus holds what sounds now and not all that ever did.
          stop: () => void sounds.splice(0),
        }
      },
    },
    canPlay: () => isAllowed,
  })
  // The failed seek to 2 s makes the editor try the middle, (2 + 10) / 2 = 6 s, which is the
  // second seek.
  if (isDamaged) {
    player.seeks[0]!.fail(new FilmProblem('unreadable'))
    await vi.waitFor(() => expect(player.seeks).toHaveLength(2))
  }
  player.seeks.at(-1)!.arrive()
  // While a seek is under way the editor ignores news from the player, so a test that moved it
  // earlier would see nothing.
  await vi.waitFor(() => expect(editor.state.isSeeking).toBe(false))
  const forbid = () => {
    isAllowed = false
  }
  return { editor, player, sounds, clock, forbid }
}

test('it plays what is kept, with the added sound in its place, and then stands at its beginning', async () => {
  const { editor, player, sounds, clock } = await open({ audio: song })
  await editor.play()
  expect([player.isPlaying, sounds]).toEqual([true, [-2]])
  clock.now = 2.5
  // The sound should be at 4.57 - 2 - 2 = 0.57 s and is at -2 + 2.5 = 0.5 s. The gap of 0.07 s is
  // within the tolerance of 0.08 s.
  player.moveTo(4.57 * second)
  expect(sounds, 'a little late is nothing').toEqual([-2])
  // Now it should be at 0 s but is at 0.5 s, so it is stopped and begun again.
  player.moveTo(4 * second)
  expect(sounds, 'the picture stood still for a moment').toEqual([0])

  // The end of the cut pauses at once and sends the picture back, before that seek has arrived.
  player.moveTo(10 * second)
  expect([player.isPlaying, sounds, player.seeks.at(-1)!.position]).toEqual([false, [], 2 * second])
  player.seeks.at(-1)!.arrive()
  await vi.waitFor(() => expect(editor.state.isSeeking).toBe(false))
  expect(player.isPlaying).toBe(false)
})

test('a film whose beginning cannot be shown opens in its middle, so that the rest can be cut out', async () => {
  const { editor } = await open({ isDamaged: true })
  expect(editor.state).toMatchObject({ position: 6 * second, cut: { start: 2 * second, end: 10 * second } })
  expect(editor.state.error).toBeUndefined()
})

test('from the last picture it plays what is kept once more', async () => {
  const { editor, player } = await open()
  const atEnd = editor.seek(10 * second)
  player.seeks.at(-1)!.arrive()
  await atEnd
  const playing = editor.play()
  // play() waits for the seek back to the beginning, so without this arrival it would never
  // finish.
  player.seeks.at(-1)!.arrive()
  await playing
  expect([player.isPlaying, player.position]).toEqual([true, 2 * second])
})

test('a finger at the end looks at the last picture', async () => {
  const { editor, player } = await open()
  const atEnd = editor.seek(10 * second)
  player.seeks.at(-1)!.arrive()
  await atEnd
  // The player has ended but was not playing, so the editor does not go back to the beginning.
  player.hasEnded = true
  player.moveTo(10 * second)
  expect([editor.state.position, player.seeks.at(-1)!.position]).toEqual([10 * second, 10 * second])
})

test('a finger that is quicker than the film sees the last place, with none between on the way', async () => {
  const { editor, player } = await open()
  const first = player.seeks.length
  // The seek to 3 s starts at once. The others only replace the waiting target, so 7 s is all that
  // is left when the first arrives.
  for (const place of [3, 4, 5, 6, 7]) void editor.seek(place * second)
  player.seeks.at(-1)!.arrive()
  await vi.waitFor(() => expect(player.seeks).toHaveLength(first + 2))
  player.seeks.at(-1)!.arrive()
  await vi.waitFor(() => expect(editor.state.isSeeking).toBe(false))
  expect(player.seeks.slice(first).map(({ position }) => position / second)).toEqual([3, 7])
})

// The first two end the waiting attempt. The third lets the player start, and its first news makes
// the editor ask canPlay and pause before any sound is begun.
test.each<[string, (film: Awaited<ReturnType<typeof open>>) => void]>([
  ['paused', ({ editor }) => editor.pause()],
  ['left', ({ editor }) => editor.dispose()],
  ['interrupted by a call', ({ forbid }) => forbid()],
])('%s while its sound still loads, it stays silent', async (_, interrupt) => {
  let come = (_: AudioBuffer) => {}
  const load = new Promise<AudioBuffer>(resolve => {
    come = resolve
  })
  const film = await open({ audio: song, load })
  const playing = film.editor.play()
  interrupt(film)
  come({ length: 0, numberOfChannels: 0 } as AudioBuffer)
  await playing
  expect([film.player.isPlaying, film.sounds]).toEqual([false, []])
})

test('muted, it remembers how loud it was', async () => {
  const { editor, player } = await open()
  editor.setSounds(undefined, 0.4)
  // Muting sends the player 0 but leaves the volume in the cut, so the second toggle finds 0.4
  // again.
  editor.toggleMuted()
  const muted = player.volume
  editor.toggleMuted()
  expect([muted, player.volume, editor.hasChanges]).toEqual([0, 0.4, true])
})
