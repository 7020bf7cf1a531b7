import { provider } from '../container/container'
import { after } from '../timers'
import { startWithTouch } from './start_with_touch'

/** Reads out what is written, one text at a time. */
export interface Voice {
  /** Whether the phone speaks it by itself, without asking anybody in the network. */
  speaks(language: string): Promise<boolean>
  /** Settles when the text has been said, or was cut short. */
  say(text: string, language: string): Promise<void>
  /** In the middle of a word. */
  hush(): void
}

/** In milliseconds: the voices of a phone may be known only a while after the page has come. */
const patience = 3_000

/** Some browsers have none. */
const speech = () => (globalThis as { speechSynthesis?: SpeechSynthesis }).speechSynthesis

const voicesToCome = () =>
  new Promise<void>(come => {
    after(patience, come)
    speech()?.addEventListener('voiceschanged', () => come(), { once: true })
  })

const voiceFor = (language: string) =>
  speech()
    ?.getVoices()
    .find(({ lang, localService }) => localService && lang.replace('_', '-') === language)

class SystemVoice implements Voice {
  /** Kept until it is over: of an utterance that nobody holds, the end may never be told. */
  #now: { readonly utterance: SpeechSynthesisUtterance; readonly end: () => void } | undefined

  constructor() {
    // An iPhone speaks for a page only after it has done so in a touch.
    if (speech() && 'audioSession' in navigator)
      startWithTouch(() => this.#speak(Object.assign(new SpeechSynthesisUtterance(' '), { volume: 0 })))
  }

  async speaks(language: string) {
    if (speech()?.getVoices().length === 0) await voicesToCome()
    return voiceFor(language) !== undefined
  }

  async say(text: string, language: string) {
    const voice = voiceFor(language)
    if (voice) await this.#speak(Object.assign(new SpeechSynthesisUtterance(text), { voice, lang: language }))
  }

  hush() {
    this.#now?.end()
    speech()?.cancel()
  }

  #speak(utterance: SpeechSynthesisUtterance) {
    return new Promise<void>((end, fail) => {
      this.#now = { utterance, end }
      utterance.addEventListener('end', () => end())
      utterance.addEventListener('error', ({ error }) =>
        error === 'canceled' || error === 'interrupted' ? end() : fail(new Error(`no speech: ${error}`)),
      )
      speech()!.speak(utterance)
    })
  }
}

export const voiceProvider = provider<Voice>('voice', () => new SystemVoice(), { keepAlive: true })
