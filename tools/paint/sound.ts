/** What a clip sounds like: any of these together. */
export interface Sound {
  /** Water, wind, rain: noise between two frequencies that swells so many times. */
  rush?: { low: number; high: number; swell: number }
  /** Soft long tones, in hertz. */
  chord?: number[]
  /** Short clicks, so many a second. */
  crackle?: number
  /** The beat of a train on its rails. */
  wheels?: boolean
}

const rate = 44100

/** Mono samples; the same ones each time. */
export function soundtrack(sound: Sound, seconds: number): Float32Array {
  const samples = new Float32Array(seconds * rate)
  // One generator serves the whole clip, so the order of the steps shapes the result: a rush draws
  // one number per sample before the crackle draws three per click.
  const random = dice(7)
  if (sound.rush) addRush(samples, sound.rush, random)
  for (const [i, tone] of (sound.chord ?? []).entries()) addTone(samples, tone, i)
  if (sound.crackle)
    for (let n = 0; n < sound.crackle * seconds; n++)
      addKnock(samples, random() * seconds, 900 + 3500 * random(), 0.05 + 0.22 * random() ** 3, 0.004)
  if (sound.wheels)
    for (let at = 0.15; at < seconds; at += 0.95)
      for (const [later, loud] of [
        [0, 0.3],
        [0.14, 0.22],
      ] as const)
        addKnock(samples, at + later, 95, loud, 0.035)
  const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
  // The loudest sample is brought to 0.5, and each end fades over 0.25 * 44100 = 11025 samples.
  // Math.min picks the lowest of full level, the way in and the way out.
  const fade = 0.25 * rate
  return samples.map(
    (sample, i) => (sample / loudest) * 0.5 * Math.min(1, i / fade, (samples.length - i) / fade),
  )
}

function addRush(
  samples: Float32Array,
  { low, high, swell }: NonNullable<Sound['rush']>,
  random: () => number,
) {
  // How far a one-pole low-pass filter moves towards its input with each sample. For 1000 Hz that
  // is 1 - exp(-2π * 1000 / 44100), about 0.13.
  const [slow, quick] = [low, high].map(frequency => 1 - Math.exp((-2 * Math.PI * frequency) / rate)) as [
    number,
    number,
  ]
  let below = 0
  let smooth = 0
  for (let i = 0; i < samples.length; i++) {
    smooth += quick * (random() * 2 - 1 - smooth)
    // `smooth` holds what lies below `high`, `below` the part of that below `low`; their
    // difference is the band between. `smooth` moves first, because `below` follows its new value.
    below += slow * (smooth - below)
    const breath = 0.65 - 0.35 * Math.cos((2 * Math.PI * swell * i) / samples.length)
    samples[i]! += (smooth - below) * breath * (0.12 / Math.sqrt(quick))
  }
}

function addTone(samples: Float32Array, frequency: number, place: number) {
  for (let i = 0; i < samples.length; i++) {
    const t = i / rate
    const breath = 0.6 + 0.4 * Math.sin((2 * Math.PI * i) / samples.length + place * 1.9)
    for (const [detune, loud] of [
      [1, 1],
      [1.003, 0.8],
      [2.001, 0.25],
    ] as const)
      samples[i]! += Math.sin(2 * Math.PI * frequency * detune * t + place) * loud * breath * 0.035
  }
}

function addKnock(samples: Float32Array, at: number, frequency: number, loud: number, decay: number) {
  const start = Math.floor(at * rate)
  // After eight decay times the knock has sunk to e^-8, about 0.0003 of its start, and can end
  // unheard. The second condition cuts a knock that would run past the clip.
  for (let i = 0; i < decay * 8 * rate && start + i < samples.length; i++)
    samples[start + i]! +=
      Math.sin((2 * Math.PI * frequency * i) / rate) * Math.exp(-i / (decay * rate)) * loud
}

function dice(seed: number): () => number {
  let state = seed
  return () => {
    // Math.imul keeps the low 32 bits of the product and `>>> 0` makes the sum unsigned, so the
    // division gives at least 0 and less than 1.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return state / 2 ** 32
  }
}
