/*
 * Drives the system voice with a fake speech engine and fake timers, so that late voices, missing
 * end events and touches come exactly when a test wants them. The engine keeps what it was told to
 * speak, and a test ends the latest utterance by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createScope } from '../container/container'
import { voiceProvider } from './voice'

class Utterance extends EventTarget {
  volume = 1
  constructor(readonly text: string) {
    super()
  }
}

/** A browser as it comes: its voices are not known yet. */
class Speech extends EventTarget {
  voices: object[] = []
  readonly spoken: Utterance[] = []
  getVoices = () => this.voices
  speak = (utterance: Utterance) => void this.spoken.push(utterance)
  /**
   * Like a browser that reports a cut as an error: the voice must take 'canceled' for a normal
   * end.
   */
  cancel = () => this.end('error', { error: 'canceled' })
  end = (how = 'end', more = {}) => this.spoken.at(-1)!.dispatchEvent(Object.assign(new Event(how), more))
  learn(...voices: [lang: string, localService: boolean][]) {
    this.voices = voices.map(([lang, localService]) => ({ lang, localService }))
    this.dispatchEvent(new Event('voiceschanged'))
  }
}

let speech: Speech
beforeEach(() => {
  vi.useFakeTimers()
  speech = new Speech()
  vi.stubGlobal('SpeechSynthesisUtterance', Utterance)
  vi.stubGlobal('speechSynthesis', speech)
  // Without `audioSession` no utterance waits for a touch, so `spoken` holds only what a test
  // says.
  vi.stubGlobal('navigator', {})
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * A new scope for each call builds a new voice, whose constructor sees the globals stubbed by
 * then.
 */
const open = () => createScope().read(voiceProvider)

test.each<[string, [lang: string, localService: boolean][][], boolean]>([
  [
    'late, after those of other languages',
    [
      [['en-US', true]],
      [
        ['en-US', true],
        ['ru_RU', true],
      ],
    ],
    true,
  ],
  ['only by the network', [[['ru-RU', false]]], false],
  ['never', [], false],
])('a Russian voice comes %s', async (_, news, isThere) => {
  const answer = open().speaks('ru-RU')
  for (const voices of news) speech.learn(...voices)
  // Longer than the 3,000 ms that the voice waits for news, so a missing voice has been answered
  // with false.
  await vi.advanceTimersByTimeAsync(5_000)
  expect(await answer).toBe(isThere)
})

test('a browser without speech has no voice', async () => {
  vi.stubGlobal('speechSynthesis', undefined)
  expect(await open().speaks('ru-RU')).toBe(false)
})

test('what is cut short is over, and so is what the browser ends itself', async () => {
  const voice = open()
  speech.learn(['en-US', true])
  // `hush` needs its `this`; `end` is an arrow function and keeps its own.
  for (const end of [voice.hush.bind(voice), speech.end]) {
    const said = voice.say('Hello', 'en-US')
    end()
    await said
  }
  const refused = voice.say('Hello', 'en-US')
  speech.end('error', { error: 'not-allowed' })
  await expect(refused).rejects.toThrow('not-allowed')
})

test('the next text waits until the browser has stopped, and may be stopped meanwhile', async () => {
  const voice = open()
  speech.learn(['en-US', true])
  // A browser that stops to speak, and does not say so.
  speech.cancel = () => true
  const spoken = () => speech.spoken.map(({ text }) => text)
  void voice.say('One', 'en-US')
  void voice.say('Two', 'en-US')
  // The second text hushes the first, whose end is made up after 300 ms: at 100 ms it still waits,
  // at 1,100 ms it has been spoken.
  await vi.advanceTimersByTimeAsync(100)
  expect(spoken()).toEqual(['One'])
  await vi.advanceTimersByTimeAsync(1_000)
  expect(spoken()).toEqual(['One', 'Two'])
  void voice.say('Three', 'en-US')
  // Raises the count of stops while 'Three' waits, so it gives up instead of speaking.
  voice.hush()
  await vi.advanceTimersByTimeAsync(1_000)
  expect(spoken()).toEqual(['One', 'Two'])
})

test('an iPhone says something silent in the first touch, once', async () => {
  const page = new EventTarget()
  vi.stubGlobal('document', page)
  vi.stubGlobal('navigator', { audioSession: {} })
  open()
  expect(speech.spoken).toEqual([])
  page.dispatchEvent(new Event('click'))
  speech.end()
  // Lets the promise of the first touch settle, which removes the listeners before the second
  // click.
  await vi.advanceTimersByTimeAsync(0)
  page.dispatchEvent(new Event('click'))
  expect(speech.spoken.map(({ volume }) => volume)).toEqual([0])
})
