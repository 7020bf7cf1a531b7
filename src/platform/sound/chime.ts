import { claimSound } from './audio_session'

let context: AudioContext | undefined
/** By the clock of the context, in seconds: until then, another chime stays silent. */
let quietUntil = 0

/** In hertz: a fourth upwards. */
const tones = [880, 1174.7]

/** Two short tones of our own. A page that nobody has touched stays silent. */
export async function playChime(): Promise<void> {
  if (!globalThis.AudioContext || navigator.userActivation?.hasBeenActive === false) return
  context ??= new AudioContext()
  // Phones stop the context when the app leaves the front.
  if (context.state !== 'running') await context.resume()
  // Messages that come in a row sound once.
  if (context.currentTime < quietUntil) return
  quietUntil = context.currentTime + 1
  const endClaim = claimSound('ambient')
  for (const [place, frequency] of tones.entries()) {
    const begin = context.currentTime + place * 0.09
    const tone = new OscillatorNode(context, { type: 'sine', frequency })
    const volume = new GainNode(context, { gain: 0 })
    volume.gain.setValueAtTime(0, begin)
    volume.gain.linearRampToValueAtTime(0.16, begin + 0.008)
    volume.gain.exponentialRampToValueAtTime(0.001, begin + 0.32)
    tone.connect(volume).connect(context.destination)
    tone.start(begin)
    tone.stop(begin + 0.34)
    if (place === tones.length - 1) tone.onended = endClaim
  }
}
