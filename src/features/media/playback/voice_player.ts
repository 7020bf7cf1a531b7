import { sessionGenerationProvider } from '@/core/auth/session'
import { UserFacingError } from '@/core/errors/user_facing_error'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import { playbackFocusProvider } from '@/core/lifecycle/playback_focus'
import { sameData } from '@/core/records/same_data'
import { Controller, controllerProvider } from '@/platform/container/container'
import { type SoundPlayer, soundPlayerProvider } from '@/platform/sound/sound_player'
import { type MediaRenewals, mediaRenewalsProvider } from '../data/media_renewals'
import type { AudioAttachment } from '../domain/audio_attachment'
import { MediaSupply } from './media_supply'

export class VoiceNotPlayed extends UserFacingError {
  override readonly name = 'VoiceNotPlayed'

  text(l10n: AppLocalizations) {
    return l10n.of(voiceTexts).notPlayed
  }
}

const voiceTexts = texts({
  en: { notPlayed: "Couldn't play the voice message. Check your connection" },
  ru: { notPlayed: 'Не удалось воспроизвести голосовое. Проверьте связь' },
})

export interface VoicePlayback {
  /** The note that is loaded: at most one is. */
  readonly id?: string
  readonly isPlaying: boolean
  /** In seconds; while it plays, the player itself knows it for each frame. */
  readonly position: number
  /** In seconds, 0 until it is known. */
  readonly duration: number
  readonly speed: number
}

interface VoiceNeeds {
  readonly player: SoundPlayer
  readonly renewals: Pick<MediaRenewals, 'renew' | 'forget'>
  readonly mayPlay: () => boolean
}

const speeds = [1, 1.5, 2]
const silence = { isPlaying: false, position: 0, duration: 0 }

/** Plays the voice notes of the whole app, one at a time. */
export class VoicePlayer extends Controller<VoicePlayback> {
  readonly #needs: VoiceNeeds
  readonly #stopListening: () => void
  #isCovered = false
  /** Settles what `toggle` or `seek` has returned, once it is known whether the note can be played. */
  #settle: { resolve(): void; reject(error: unknown): void } | undefined
  #supply: MediaSupply<'audio'> | undefined

  constructor(needs: VoiceNeeds) {
    super({ ...silence, speed: needs.player.speed })
    this.#needs = needs
    this.#stopListening = needs.player.listen(() => this.#look())
  }

  get position() {
    return this.#needs.player.facts.position
  }

  /** Settles when the note sounds, or something else came between. */
  async toggle(note: AudioAttachment): Promise<void> {
    const { player, mayPlay } = this.#needs
    if (!mayPlay()) return
    if (this.state.id !== note.id) return this.#start(note, 0)
    if (!player.facts.isPlaying) player.play()
    // While the note still loads, a second tap is no pause: whoever taps twice means to hear it.
    else if (!this.#settle) player.pause()
  }

  /** `share`: from 0 to 1. Another note than the one that is loaded begins to play from there. */
  async seek(note: AudioAttachment, share: number): Promise<void> {
    if (!this.#needs.mayPlay()) return
    if (this.state.id !== note.id) return this.#start(note, (share * note.durationMs) / 1000)
    this.#needs.player.seek(share * (this.state.duration || note.durationMs / 1000))
  }

  readonly changeSpeed = () => {
    const speed = speeds[speeds.indexOf(this.state.speed) + 1] ?? speeds[0]!
    this.#needs.player.speed = speed
    this.state = { ...this.state, speed }
  }

  readonly pause = () => this.#needs.player.pause()

  /** Pauses a note whose page is covered by another one: nobody could silence it there. */
  setCovered(id: string, isCovered: boolean) {
    if (this.state.id !== id) return
    this.#isCovered = isCovered
    if (isCovered) this.pause()
  }

  /** Ends this note, unless another one has begun. */
  end(id: string) {
    if (this.state.id === id) this.stop()
  }

  readonly stop = () => {
    this.#supply?.end()
    this.#supply = undefined
    this.#needs.player.release()
    this.#settled()
    this.state = { ...silence, speed: this.state.speed }
  }

  override dispose() {
    this.#stopListening()
    this.#supply?.end()
    this.#needs.player.release()
  }

  #start(note: AudioAttachment, at: number): Promise<void> {
    this.stop()
    this.#isCovered = false
    this.state = { ...this.state, id: note.id, position: at }
    const { player, renewals } = this.#needs
    renewals.forget(note.id)
    this.#supply = new MediaSupply({
      id: note.id,
      kind: 'audio',
      renewals,
      load: this.#goOn,
      fail: why => this.#fail(why),
    })
    player.load(note.url, at)
    player.play()
    return new Promise((resolve, reject) => {
      this.#settle = { resolve, reject }
    })
  }

  #look() {
    if (!this.#supply) return
    const { player } = this.#needs
    const { position, duration, isPlaying, hasEnded, hasFailed } = player.facts
    this.#supply.watch({ place: position, isMeantToMove: isPlaying, hasProblem: hasFailed })
    if (hasFailed) return
    // A phone plays by itself when somebody presses the button of its headphones, or of its lock screen.
    if (isPlaying && !this.#mayPlay) return player.pause()
    // A note that was paused meanwhile need not load: that is no failure.
    if (duration > 0 || !isPlaying) this.#settled()
    // The next press plays it from the start.
    if (hasEnded) player.seek(0)
    const { id, speed } = this.state
    const next = { id: id!, speed, isPlaying, position: hasEnded ? 0 : position, duration }
    if (!sameData(next, this.state)) this.state = next
  }

  get #mayPlay() {
    return !this.#isCovered && this.#needs.mayPlay()
  }

  readonly #goOn = ({ url }: AudioAttachment, at: number) => {
    const { player } = this.#needs
    const { isPlaying } = player.facts
    player.load(url, at)
    if (isPlaying) player.play()
  }

  #settled() {
    this.#settle?.resolve()
    this.#settle = undefined
  }

  #fail(why: unknown) {
    if (why !== undefined) this.reportFailure(why)
    const settle = this.#settle
    this.#settle = undefined
    this.stop()
    settle?.reject(new VoiceNotPlayed())
  }
}

export const voicePlayerProvider = controllerProvider(
  'voicePlayer',
  ref => {
    const player = new VoicePlayer({
      player: ref.watch(soundPlayerProvider),
      renewals: ref.watch(mediaRenewalsProvider),
      mayPlay: () => ref.read(playbackFocusProvider),
    })
    ref.listen(playbackFocusProvider, mayPlay => mayPlay || player.pause())
    ref.listen(sessionGenerationProvider, player.stop)
    return player
  },
  { keepAlive: true },
)
