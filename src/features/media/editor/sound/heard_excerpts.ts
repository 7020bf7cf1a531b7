import type { Films } from '@/platform/films/films'
import { wait } from '@/platform/time/timers'
import type { AudioEdit } from '../../domain/edit/audio_edit'
import { EditorAudioUnavailable } from '../../domain/editor_audio_unavailable'

/** In milliseconds. Some phones never get an odd sound open, and say nothing. */
const patience = 30_000

export const inTime = <T>(opening: Promise<T>): Promise<T> =>
  Promise.race([
    opening,
    wait(patience).then(() => {
      throw new EditorAudioUnavailable('timeout', 'load')
    }),
  ])

/** Decodes what is heard of a sound, and keeps the last excerpt: never more of a long song than that. */
export class HeardExcerpts {
  readonly #end = new AbortController()
  #last: { readonly audio: AudioEdit; readonly sound: Promise<AudioBuffer> } | undefined

  constructor(private readonly films: Pick<Films, 'hear'>) {}

  /** It fails with an `EditorAudioUnavailable`. */
  of(audio: AudioEdit): Promise<AudioBuffer> {
    const { source, start, end } = audio
    const last = this.#last
    if (last?.audio.source === source && last.audio.start === start && last.audio.end === end)
      return last.sound
    const sound = this.#decode(audio)
    this.#last = { audio, sound }
    sound.catch(() => {
      if (this.#last?.sound === sound) this.#last = undefined
    })
    return sound
  }

  dispose() {
    this.#end.abort()
    this.#last = undefined
  }

  async #decode({ source, start, end }: AudioEdit) {
    try {
      const sound = await inTime(this.films.hear(source, { start, end }, this.#end.signal))
      if (sound) return sound
    } catch (error) {
      throw EditorAudioUnavailable.from(error, 'load')
    }
    throw new EditorAudioUnavailable('no_audio', 'load')
  }
}
