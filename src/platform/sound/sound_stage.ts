import { provider } from '../container/container'
import { claimSound, claimSoundWhileHeard } from './audio_session'

export interface PlayedSound {
  /** How far it has come, in seconds; less than nothing before it begins. */
  readonly position: number
  stop(): void
}

/** Where the editor's sounds are heard, each as loud as it was chosen. Times in seconds. */
export interface SoundStage {
  /** Called within a tap, before the first sound. The phone may refuse: then all is silent. */
  wake(): Promise<void>
  /** `at`: the place in the sound to begin at. A negative one lets it begin later. */
  play(sound: AudioBuffer, options: { at: number; volume: number; onEnded?: () => void }): PlayedSound
  /** Leads a player's sound through here. Gives what sets its volume: an iPhone lets no script do so at the player. */
  lead(player: HTMLMediaElement): (volume: number) => void
  /** Ends all sounds at once, and for good. */
  close(): void
}

class WebSoundStage implements SoundStage {
  readonly #context = new AudioContext()

  async wake() {
    if (this.#context.state !== 'running') await this.#context.resume()
  }

  play(
    buffer: AudioBuffer,
    { at, volume, onEnded }: { at: number; volume: number; onEnded?: () => void },
  ): PlayedSound {
    const context = this.#context
    const gain = new GainNode(context, { gain: volume })
    const source = new AudioBufferSourceNode(context, { buffer })
    source.connect(gain).connect(context.destination)
    const begin = context.currentTime - at
    const endClaim = claimSound('playback')
    source.onended = () => {
      endClaim()
      onEnded?.()
    }
    source.start(Math.max(context.currentTime, begin), Math.max(0, at))
    return {
      get position() {
        return context.currentTime - begin
      },
      stop() {
        source.onended = null
        source.stop()
        gain.disconnect()
        endClaim()
      },
    }
  }

  lead(player: HTMLMediaElement) {
    claimSoundWhileHeard(player)
    const gain = new GainNode(this.#context)
    new MediaElementAudioSourceNode(this.#context, { mediaElement: player })
      .connect(gain)
      .connect(this.#context.destination)
    return (volume: number) => {
      gain.gain.value = volume
    }
  }

  close() {
    void this.#context.close()
  }
}

/** Whoever opens one closes it. */
export const openSoundStageProvider = provider('openSoundStage', () => (): SoundStage => new WebSoundStage())
