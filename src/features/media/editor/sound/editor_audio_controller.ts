import { reporter } from '@/core/errors/reporter'
import { playbackFocusProvider } from '@/core/lifecycle/playback_focus'
import { Controller, controllerFamily } from '@/platform/container/container'
import { pickFiles } from '@/platform/files/file_picker'
import { type Films, filmsProvider } from '@/platform/films/films'
import { openSoundStageProvider, type PlayedSound, type SoundStage } from '@/platform/sound/sound_stage'
import { type AudioEdit, fitTo, isSameAudio, longestExcerpt, withStart } from '../../domain/edit/audio_edit'
import { EditorAudioUnavailable } from '../../domain/editor_audio_unavailable'
import { HeardExcerpts, inTime } from './heard_excerpts'

const audioFiles = 'audio/*,.mp3,.m4a,.aac,.wav,.flac,.ogg'

interface ChoiceState {
  readonly track: AudioEdit | undefined
  /** How loud the video's own sound is, from 0 to 1. */
  readonly originalVolume: number
  /** A sound is being picked, loaded or begun. */
  readonly isBusy: boolean
  readonly isPlaying: boolean
}

interface Needs {
  readonly stage: SoundStage
  readonly films: Pick<Films, 'hear' | 'soundDuration'>
  readonly pick: () => Promise<File | undefined>
  readonly canPlay: () => boolean
}

/** What is chosen in the sheet of sounds. Nothing of it is in the video before the member says so. */
export class EditorAudioController extends Controller<ChoiceState> {
  readonly #excerpts: HeardExcerpts
  readonly #end = new AbortController()
  /** Replaced when something else is to be heard: whoever has waited and finds another one stays silent. */
  #wish = {}
  #played: PlayedSound | undefined

  constructor(
    private readonly videoDuration: number,
    chosen: Pick<ChoiceState, 'track' | 'originalVolume'>,
    private readonly needs: Needs,
  ) {
    super({ ...chosen, isBusy: false, isPlaying: false })
    this.#excerpts = new HeardExcerpts(needs.films)
  }

  readonly pause = () => {
    this.#wish = {}
    this.#played?.stop()
    this.#played = undefined
    if (this.state.isPlaying) this.#show({ isPlaying: false })
  }

  update(change: Partial<Pick<ChoiceState, 'track' | 'originalVolume'>>) {
    if (this.state.isBusy) return
    const track = 'track' in change ? change.track : this.state.track
    const originalVolume = change.originalVolume ?? this.state.originalVolume
    const next = track && fitTo(track, this.videoDuration)
    if (isSameAudio(next, this.state.track) && originalVolume === this.state.originalVolume) return
    this.pause()
    this.#show({ track: next, originalVolume })
  }

  get maxExcerptLength() {
    return longestExcerpt(this.state.track!, this.videoDuration)
  }

  setExcerptStart(start: number) {
    const { track } = this.state
    if (track) this.update({ track: withStart(track, Math.round(start)) })
  }

  setExcerptLength(length: number) {
    const { track } = this.state
    if (track) this.update({ track: { ...track, end: track.start + Math.round(length) } })
  }

  pick() {
    return this.importTrack(async () => {
      const file = await this.needs.pick()
      return file && this.#open(file)
    })
  }

  /** A new sound begins where the last one did. One that the phone can't play does not replace the last. */
  importTrack(load: (signal: AbortSignal) => Promise<AudioEdit | undefined>) {
    return this.#whileBusy(async () => {
      this.pause()
      const loaded = await load(this.#end.signal)
      if (!loaded || !this.isCurrent) return
      const offset = this.state.track?.offset ?? loaded.offset
      const track = fitTo({ ...loaded, offset }, this.videoDuration)
      await this.#excerpts.of(track)
      if (this.isCurrent) this.#show({ track })
    })
  }

  /** Plays the excerpt from its beginning, or stops it. */
  preview() {
    return this.#whileBusy(async () => {
      const { track, isPlaying } = this.state
      const { stage, canPlay } = this.needs
      if (!canPlay()) return
      this.pause()
      if (isPlaying || !track) return
      const wish = this.#wish
      // Browsers let sound begin only within a tap: so before any wait.
      const awake = stage.wake()
      const sound = await this.#excerpts.of(track)
      await awake
      if (wish !== this.#wish || !canPlay()) return
      this.#played = stage.play(sound, { at: 0, volume: track.volume, onEnded: this.pause })
      this.#show({ isPlaying: true })
    })
  }

  override dispose() {
    this.pause()
    this.#end.abort()
    this.#excerpts.dispose()
    this.needs.stage.close()
  }

  async #open(source: File): Promise<AudioEdit> {
    const opening = inTime(this.needs.films.soundDuration(source, this.#end.signal))
    const duration = await opening.catch(error => {
      throw EditorAudioUnavailable.from(error, 'load')
    })
    if (!duration) throw new EditorAudioUnavailable()
    // As much as fits into the video from where the last sound began.
    const end = Math.min(duration, this.videoDuration - (this.state.track?.offset ?? 0))
    return { source, title: source.name, duration, start: 0, end, volume: 1, offset: 0 }
  }

  async #whileBusy(run: () => Promise<void>) {
    if (this.state.isBusy) return
    this.#show({ isBusy: true })
    try {
      await run()
    } catch (error) {
      if (this.#end.signal.aborted) return
      if (error instanceof EditorAudioUnavailable)
        reporter.reportError(error, 'Editor audio selection or preview failed')
      throw error
    } finally {
      this.#show({ isBusy: false })
    }
  }

  #show(change: Partial<ChoiceState>) {
    this.state = { ...this.state, ...change }
  }
}

/** What the sheet was opened with. `opening` is unique, so each opening gets a controller of its own. */
export interface AudioChoice extends Pick<ChoiceState, 'track' | 'originalVolume'> {
  readonly videoDuration: number
  readonly opening: symbol
}

export const editorAudioControllerProvider = controllerFamily(
  'editorAudioController',
  (ref, { videoDuration, track, originalVolume }: AudioChoice) => {
    const choice = { track, originalVolume }
    const controller = new EditorAudioController(videoDuration, choice, {
      stage: ref.read(openSoundStageProvider)(),
      films: ref.read(filmsProvider),
      pick: async () => (await pickFiles({ accept: audioFiles }))[0],
      canPlay: () => ref.read(playbackFocusProvider),
    })
    ref.listen(playbackFocusProvider, canPlay => {
      if (!canPlay) controller.pause()
    })
    return controller
  },
)
