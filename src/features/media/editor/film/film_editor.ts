import { Attempt } from '@/core/attempt'
import { reporter } from '@/core/errors/reporter'
import { playbackFocusProvider } from '@/core/lifecycle/playback_focus'
import { Controller, controllerFamily } from '@/platform/container/container'
import { type FilmPlayer, openFilmPlayerProvider } from '@/platform/films/film_player'
import { FilmProblem } from '@/platform/films/film_problem'
import { filmsProvider } from '@/platform/films/films'
import { openSoundStageProvider, type PlayedSound, type SoundStage } from '@/platform/sound/sound_stage'
import { type AudioEdit, fitTo, isSameAudio, lengthOf } from '../../domain/edit/audio_edit'
import { type FilmCut, isSameCut, withSpan } from '../../domain/edit/film_cut'
import type { OpenedFilm } from '../../domain/edit/media_edit'
import { EditorAudioUnavailable } from '../../domain/editor_audio_unavailable'
import { MediaUnprocessable } from '../../domain/media_unprocessable'
import { HeardExcerpts } from '../sound/heard_excerpts'
import { type AudioWaveform, isOf, waveformOf } from '../sound/waveform'

/** A sound may be this far from its place, in seconds, before it is brought back. */
const tolerance = 0.08

interface FilmState {
  readonly cut: FilmCut
  /** Why this phone cannot show the film at all. */
  readonly error?: unknown
  /** Where the picture is, in the whole film. */
  readonly position: number
  readonly isPlaying: boolean
  /** The film will play as soon as its added sound has loaded. */
  readonly isStarting: boolean
  readonly isSeeking: boolean
  /** The waveform of the excerpt or, until that is there, of another piece of the same sound. */
  readonly waveform?: AudioWaveform | undefined
  readonly waveformError?: unknown
  readonly isWaveformLoading: boolean
}

interface Needs {
  readonly player: FilmPlayer
  readonly stage: SoundStage
  readonly excerpts: HeardExcerpts
  readonly canPlay: () => boolean
}

/** What is kept of a video and sounds with it, played as it will be. Times are whole microseconds. */
export class FilmEditor extends Controller<FilmState> {
  readonly #atOpening: FilmCut
  /** What the last "play" has set going, until the next one or a pause. */
  #playing = new Attempt()
  #target: number | undefined
  #seeking: Promise<void> | undefined
  #sound: { readonly played: PlayedSound; readonly audio: AudioEdit } | undefined
  #buffer: { readonly audio: AudioEdit; readonly sound: AudioBuffer } | undefined

  constructor(
    film: OpenedFilm,
    private readonly needs: Needs,
  ) {
    const { cut } = film
    super({
      cut,
      position: cut.start,
      isPlaying: false,
      isStarting: false,
      isSeeking: false,
      isWaveformLoading: false,
    })
    this.#atOpening = film.cutAtOpening
    this.#setVolume()
    needs.player.listen(() => this.#follow())
    this.seek(cut.start)
      // Players read ahead, and get no picture where the next ones are damaged. The rest can still be cut out.
      .catch(() => this.seek(Math.round((cut.start + cut.end) / 2)))
      .catch(error => this.#show({ error }))
    void this.refreshWaveform()
  }

  get hasChanges() {
    return !isSameCut(this.state.cut, this.#atOpening)
  }

  /** Where the picture is within what is kept. */
  get #place() {
    return this.needs.player.position - this.state.cut.start
  }

  async play() {
    const { player, stage, canPlay } = this.needs
    const { cut, position } = this.state
    // After the last picture the browser would begin with the film, not with the cut.
    if (position >= cut.end) void this.seek(cut.start).catch(() => {})
    this.pause()
    if (!canPlay()) return
    const playing = (this.#playing = new Attempt())
    this.#show({ isStarting: true })
    try {
      // Browsers let sound begin only within a tap: so before any wait.
      await playing.still(Promise.all([stage.wake(), this.#loadSound(), this.#seeking]))
      await playing.still(player.play())
      this.#show({ isStarting: false })
    } catch (error) {
      if (playing.isOver) return
      this.pause()
      throw unreadable(error)
    }
  }

  showIn(place: HTMLElement) {
    this.needs.player.showIn(place)
  }

  /** Silent at once. */
  readonly pause = () => {
    this.#playing.end()
    this.#stopSound()
    this.needs.player.pause()
    this.#show({ isPlaying: false, isStarting: false })
  }

  /**
   * A finger may ask for more places than there is time for: the last one wins. It fails with a `MediaUnprocessable` if
   * nothing can be shown from there.
   */
  seek(position: number): Promise<void> {
    this.pause()
    this.#target = position
    this.#seeking ??= this.#seekOn().finally(() => {
      this.#seeking = undefined
      this.#show({ isSeeking: false })
    })
    this.#show({ position, isSeeking: true })
    return this.#seeking
  }

  async #seekOn() {
    while (this.#target !== undefined && this.isCurrent) {
      const target = this.#target
      this.#target = undefined
      await this.needs.player.seek(target).catch(error => {
        if (this.#target === undefined) throw unreadable(error)
      })
    }
  }

  setSpan({ start, end }: Pick<FilmCut, 'start' | 'end'>) {
    this.pause()
    this.#change(withSpan(this.state.cut, start, end))
    void this.refreshWaveform()
    return this.seek(start)
  }

  toggleMuted() {
    const { cut } = this.state
    this.#change({ ...cut, isMuted: !cut.isMuted })
  }

  /** With volume 0 the video's own sound is muted, and its last volume is remembered. */
  setSounds(audio: AudioEdit | undefined, volume: number) {
    const { cut } = this.state
    this.setAudio(audio)
    this.#change({ ...this.state.cut, isMuted: volume === 0, volume: volume || cut.volume })
    void this.refreshWaveform()
  }

  setAudio(audio: AudioEdit | undefined) {
    const { cut, waveform } = this.state
    const next = audio && fitTo(audio, lengthOf(cut))
    if (isSameAudio(next, cut.audio)) return
    this.pause()
    this.#change({ ...cut, audio: next })
    if (next?.source !== waveform?.source) this.#show({ waveform: undefined })
  }

  /** Reads the waveform of the excerpt. If another excerpt is chosen meanwhile, the result is dropped. */
  readonly refreshWaveform = async () => {
    const { audio } = this.state.cut
    const { waveform } = this.state
    if (!audio) return this.#show({ waveform: undefined, waveformError: undefined, isWaveformLoading: false })
    if (waveform && isOf(waveform, audio))
      return this.#show({ waveformError: undefined, isWaveformLoading: false })
    this.#show({ waveformError: undefined, isWaveformLoading: true })
    const isStill = () => {
      const now = this.state.cut.audio
      return (
        this.isCurrent && now?.source === audio.source && now.start === audio.start && now.end === audio.end
      )
    }
    try {
      const sound = await this.needs.excerpts.of(audio)
      if (isStill()) this.#show({ waveform: waveformOf(audio, sound), isWaveformLoading: false })
    } catch (error) {
      if (!isStill()) return
      if (error instanceof EditorAudioUnavailable)
        reporter.reportError(error, 'Editor waveform extraction failed')
      this.#show({ waveformError: error, isWaveformLoading: false })
    }
  }

  override dispose() {
    this.pause()
    this.needs.player.close()
    this.needs.stage.close()
    this.needs.excerpts.dispose()
  }

  async #loadSound() {
    const { audio } = this.state.cut
    this.#buffer = audio && { audio, sound: await this.needs.excerpts.of(audio) }
  }

  #follow() {
    const { player, canPlay } = this.needs
    if (this.#seeking) return
    const { cut } = this.state
    if (player.isPlaying && !canPlay()) return this.pause()
    // A finger may also have been drawn to the end: only a film that has played there goes back.
    const hasPlayed = player.isPlaying || this.state.isPlaying
    this.#show({ position: Math.max(cut.start, player.position), isPlaying: player.isPlaying })
    // After its end, the film goes back to the beginning of the cut and waits.
    if ((hasPlayed && player.hasEnded) || (player.isPlaying && player.position >= cut.end)) {
      void this.seek(cut.start).catch(() => {})
      return
    }
    this.#followWithSound(player.isPlaying && !player.isWaiting)
  }

  #followWithSound(sounds: boolean) {
    const { audio } = this.state.cut
    if (!sounds || !audio || !this.#buffer) return this.#stopSound()
    const at = (this.#place - audio.offset) / 1e6
    const length = lengthOf(audio) / 1e6
    if (this.#sound && Math.abs(this.#sound.played.position - at) <= tolerance) return
    this.#stopSound()
    if (at < length)
      this.#sound = {
        audio,
        played: this.needs.stage.play(this.#buffer.sound, { at, volume: audio.volume }),
      }
  }

  #stopSound() {
    this.#sound?.played.stop()
    this.#sound = undefined
  }

  #change(cut: FilmCut) {
    if (isSameCut(cut, this.state.cut)) return
    this.#show({ cut })
    this.#setVolume()
  }

  #setVolume() {
    const { isMuted, volume } = this.state.cut
    this.needs.player.setVolume(isMuted ? 0 : volume)
  }

  #show(change: Partial<FilmState>) {
    this.state = { ...this.state, ...change }
  }
}

const unreadable = (error: unknown) =>
  error instanceof FilmProblem ? new MediaUnprocessable('videoUnreadable', error.code) : error

export const filmEditorProvider = controllerFamily('filmEditor', (ref, film: OpenedFilm) => {
  const stage = ref.read(openSoundStageProvider)()
  const editor = new FilmEditor(film, {
    stage,
    player: ref.read(openFilmPlayerProvider)(film.content, stage),
    excerpts: new HeardExcerpts(ref.read(filmsProvider)),
    canPlay: () => ref.read(playbackFocusProvider),
  })
  ref.listen(playbackFocusProvider, canPlay => {
    if (!canPlay) editor.pause()
  })
  return editor
})
