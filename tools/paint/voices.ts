const rate = 44100

interface Speech {
  /** In hertz. */
  pitch: number
  /** The length of each syllable in seconds; a negative one is a pause. */
  syllables: readonly number[]
}

/** Where the mouth gives the voice its colour, in hertz: a, e, i, o, u. */
const vowels = [
  [800, 1200],
  [500, 1900],
  [300, 2300],
  [480, 850],
  [330, 720],
] as const

/** Somebody hums what they would say: mono samples, the same ones each time. */
export function speech({ pitch, syllables }: Speech): Float32Array {
  const samples: number[] = []
  let turn = 0
  for (const [place, seconds] of syllables.entries()) {
    const count = Math.round(Math.abs(seconds) * rate)
    const vowel = vowels[(place * 7 + syllables.length) % vowels.length]!
    const height = pitch * (1 + 0.12 * Math.sin(place * 1.7)) * (1 - (0.15 * place) / syllables.length)
    const loudness = seconds < 0 ? 0 : 0.6 + 0.4 * Math.sin(place * 2.3) ** 2
    for (let i = 0; i < count; i++) {
      const part = i / count
      turn += (height * (1 + 0.05 * Math.sin(Math.PI * part))) / rate
      let sample = 0
      for (let tone = 1; tone <= 24; tone++) {
        const near = vowel.reduce((sum, peak) => sum + 1 / (1 + ((tone * height - peak) / 120) ** 2), 0.02)
        sample += (Math.sin(2 * Math.PI * tone * turn) * near) / Math.sqrt(tone)
      }
      samples.push(sample * loudness * 0.25 * Math.sin(Math.PI * part) ** 0.5)
    }
  }
  return Float32Array.from(samples)
}

/** The loudness along the way, from 0 to 255, as phones send it with a voice note. */
export function waveformOf(samples: Float32Array, count = 48): number[] {
  const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
  const size = samples.length / count
  return Array.from({ length: count }, (_, i) => {
    const piece = samples.subarray(Math.round(i * size), Math.round((i + 1) * size))
    const square = piece.reduce((sum, sample) => sum + sample ** 2, 0) / piece.length
    return Math.min(255, Math.round((255 * 2 * Math.sqrt(square)) / loudest))
  })
}

const spoken = (count: number, seed: number) =>
  Array.from({ length: count }, (_, i) => ((i * seed) % 7 === 3 ? -0.35 : 0.14 + ((i * seed) % 5) * 0.035))

export const notes = [
  { file: 'notes/quick_question.m4a', speech: { pitch: 205, syllables: spoken(14, 3) }, hasWaveform: true },
  { file: 'notes/long_story.m4a', speech: { pitch: 118, syllables: spoken(95, 5) }, hasWaveform: true },
  { file: 'notes/in_passing.m4a', speech: { pitch: 160, syllables: spoken(26, 2) }, hasWaveform: false },
]
