import { provider } from '../container/container'
import { after } from '../time/timers'
import { startWithTouch } from './start_with_touch'

/** Reads out what is written, one text at a time. */
export interface Voice {
  /** Whether the phone speaks it by itself, without asking anybody in the network. */
  speaks(language: string): Promise<boolean>
  /** Settles when the text has been said, or was cut short. */
  say(text: string, language: string): Promise<void>
  /** Falls silent, also in the middle of a word. */
  hush(): void
}

/** In milliseconds: the voices of a phone may be known only a while after the page has come, and not all at once. */
const patience = 3_000
const stopping = 300

/** Undefined in browsers that cannot speak. */
const speech = () => (globalThis as { speechSynthesis?: SpeechSynthesis }).speechSynthesis

const voiceFor = (language: string) =>
  speech()
    ?.getVoices()
    .find(({ lang, localService }) => localService && lang.replace('_', '-') === language)

class SystemVoice implements Voice {
  /** Held until they are over: of an utterance that nobody holds, the end may never be told. */
  readonly #open = new Map<SpeechSynthesisUtterance, Promise<void>>()
  #stops = 0

  constructor() {
    // An iPhone speaks for a page only after it has done so in a touch.
    if (speech() && 'audioSession' in navigator)
      startWithTouch(() => this.#speak(Object.assign(new SpeechSynthesisUtterance(' '), { volume: 0 })))
  }

  async speaks(language: string) {
    const synthesis = speech()
    if (!synthesis || voiceFor(language)) return synthesis !== undefined
    return new Promise<boolean>(answer => {
      const settle = (isThere: boolean) => {
        giveUp()
        synthesis.removeEventListener('voiceschanged', look)
        answer(isThere)
      }
      const look = () => voiceFor(language) && settle(true)
      const giveUp = after(patience, () => settle(false))
      synthesis.addEventListener('voiceschanged', look)
    })
  }

  async say(text: string, language: string) {
    if (this.#open.size > 0) {
      this.hush()
      const stops = this.#stops
      // A browser that has not stopped yet may stop the next one, too.
      await Promise.allSettled(this.#open.values())
      if (stops !== this.#stops) return
    }
    const voice = voiceFor(language)
    if (voice) await this.#speak(Object.assign(new SpeechSynthesisUtterance(text), { voice, lang: language }))
  }

  hush() {
    this.#stops++
    speech()?.cancel()
    // Not every browser says that it has stopped.
    for (const utterance of this.#open.keys())
      after(stopping, () => utterance.dispatchEvent(new Event('end')))
  }

  #speak(utterance: SpeechSynthesisUtterance) {
    const over = new Promise<void>((end, fail) => {
      utterance.addEventListener('end', () => end())
      utterance.addEventListener('error', ({ error }) =>
        error === 'canceled' || error === 'interrupted' ? end() : fail(new Error(`no speech: ${error}`)),
      )
      speech()!.speak(utterance)
    }).finally(() => this.#open.delete(utterance))
    this.#open.set(utterance, over)
    return over
  }
}

export const voiceProvider = provider<Voice>('voice', () => new SystemVoice(), { keepAlive: true })
