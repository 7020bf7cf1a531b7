/**
 * Adds up decaying sine waves into a short mono melody, seven bells and a closing chord, then
 * brings it to an even loudness and fades out its end; the same gift always gives the same
 * samples.
 */
const rate = 44100
const scale = [0, 4, 7, 11, 12, 16, 19, 24]

/** A little run of bells, another one for each gift. */
export function chimes(gift: number, seconds: number): Float32Array {
  const samples = new Float32Array(seconds * rate)
  // Steps of 5 in 12 give twelve gifts in a row twelve different pitches.
  const ground = 392 * 2 ** (((gift * 5) % 12) / 12 - 0.3)
  for (let i = 0; i < 7; i++) {
    const step = scale[(i * (gift % 2 ? 3 : 2) + gift) % scale.length]!
    addBell(samples, 0.08 + i * 0.16, ground * 2 ** (step / 12), 0.5 - i * 0.03)
  }
  for (const step of [0, 7, 12]) addBell(samples, 1.3, ground * 2 ** (step / 12), 0.34)
  // Bells overlap and may add up beyond 1; dividing by the peak brings the loudest sample to 0.6
  // at most.
  const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
  const fade = 0.4 * rate
  return samples.map((sample, i) => (sample / loudest) * 0.6 * Math.min(1, (samples.length - i) / fade))
}

function addBell(samples: Float32Array, at: number, frequency: number, loud: number) {
  const start = Math.floor(at * rate)
  for (let i = start; i < samples.length; i++) {
    const t = (i - start) / rate
    // Higher partials are quieter and die sooner.
    for (const [ratio, share, decay] of [
      [1, 1, 1.1],
      [2.01, 0.45, 0.6],
      [3.02, 0.2, 0.3],
      [5.4, 0.08, 0.12],
    ] as const)
      samples[i]! += Math.sin(2 * Math.PI * frequency * ratio * t) * Math.exp(-t / decay) * loud * share
  }
}
