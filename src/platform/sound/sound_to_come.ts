import { after } from '../time/timers'
import { claimSound } from './audio_session'
import { makeSilence } from './ring_tone'

/** In milliseconds. Whoever waits longer touches the page again. */
const patience = 20_000

/**
 * An iPhone lets nothing sound by itself, except beside what sounds already. So the tap that opens what will sound in
 * a moment begins with silence.
 */
export function awaitSound() {
  // Elsewhere any touch of the page allows all of it to sound.
  if (!('audioSession' in navigator)) return
  const endClaim = claimSound('playback')
  const silence = URL.createObjectURL(makeSilence())
  const audio = new Audio(silence)
  audio.loop = true
  const end = () => {
    audio.pause()
    URL.revokeObjectURL(silence)
    endClaim()
  }
  const stopWaiting = after(patience, end)
  audio.play().catch(() => {
    stopWaiting()
    end()
  })
}
