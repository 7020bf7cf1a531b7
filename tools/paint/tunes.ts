const rate = 44100
const seconds = 12

type Instrument = (time: number, turns: number) => number

const wave = (turns: number) => Math.sin(2 * Math.PI * turns)

/** Each takes the seconds since a note began, and how often its string has swung. */
const instruments: Record<string, Instrument> = {
  bell: (time, turns) =>
    Math.exp(-3 * time) * (wave(turns) + 0.5 * wave(2.76 * turns) + 0.2 * wave(5.4 * turns)),
  string: (time, turns) => {
    let sum = 0
    for (let tone = 1; tone < 9; tone++) sum += (wave(tone * turns) * Math.exp(-time * (2 + tone))) / tone
    return sum * 1.4
  },
  organ: (time, turns) =>
    Math.min(1, 20 * time) *
    Math.exp(-1.2 * time) *
    (wave(turns) + 0.4 * wave(2 * turns) + 0.25 * wave(3 * turns)),
  flute: (time, turns) =>
    Math.min(1, 12 * time) * Math.exp(-1.6 * time) * wave(turns + 0.12 * wave(turns)) * 1.3,
}

const scales = {
  bright: [0, 2, 4, 7, 9],
  dark: [0, 3, 5, 7, 10],
  eastern: [0, 1, 4, 5, 7, 8],
  open: [0, 2, 5, 7, 9],
}

interface Tune {
  readonly instrument: Instrument
  readonly scale: readonly number[]
  /** In hertz. */
  readonly ground: number
  /** Notes in a second. */
  readonly pace: number
  /** How many notes make a beat of the drum; 0: there is no drum. */
  readonly beat: number
  readonly seed: number
}

/** No two have the same instrument, scale and pace. */
export const tunes = Array.from({ length: 24 }, (_, i) => ({
  file: `tunes/${String(i + 1).padStart(2, '0')}.m4a`,
  tune: {
    instrument: Object.values(instruments)[i % 4]!,
    scale: Object.values(scales)[Math.floor(i / 4 + i) % 4]!,
    ground: 196 * 2 ** (((i * 7) % 12) / 12),
    pace: [2.5, 6, 3.75, 5, 3][i % 5]!,
    beat: [0, 2, 4][Math.floor(i / 2) % 3]!,
    seed: 11 * i + 5,
  },
}))

/** Mono samples, the same ones each time: a phrase that comes back, over a bass. */
export function play({ instrument, scale, ground, pace, beat, seed }: Tune): Float32Array {
  const samples = new Float32Array(seconds * rate)
  let state = seed
  const dice = (sides: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return Math.floor((state / 2 ** 32) * sides)
  }
  const phrase = Array.from({ length: 8 }, () => dice(9))
  const pitch = (place: number) =>
    ground * 2 ** ((scale[place % scale.length]! + 12 * Math.floor(place / scale.length)) / 12)
  const add = (at: number, frequency: number, sound: Instrument, loud: number) => {
    const start = Math.round(at * rate)
    for (let i = start; i < Math.min(samples.length, start + 2 * rate); i++) {
      const time = (i - start) / rate
      samples[i]! += loud * sound(time, frequency * time)
    }
  }
  const drum: Instrument = (time, turns) =>
    Math.exp(-14 * time) * wave(turns + 0.6 * (1 - Math.exp(-30 * time)))
  for (let note = 0; note / pace < seconds - 0.5; note++) {
    const isRest = note % 8 === 5 + (seed % 3)
    // The second time it ends higher.
    const lift = note % 16 > 12 ? 2 : 0
    if (!isRest) add(note / pace, pitch(phrase[note % 8]! + lift), instrument, 0.5)
    if (note % 4 === 0) add(note / pace, pitch(note % 16 < 8 ? 0 : 3) / 2, instruments.string!, 0.45)
    if (beat > 0 && note % beat === 0) add(note / pace, 62, drum, 0.7)
  }
  const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
  const fade = 0.4 * rate
  return samples.map((sample, i) => (sample / loudest) * 0.6 * Math.min(1, (samples.length - i) / fade))
}
