/** A rising call of our own, twice, and a pause; in seconds and hertz. */
const notes: readonly (readonly [time: number, tone: number])[] = [0, 0.9].flatMap(begin => [
  [begin, 880] as const,
  [begin + 0.16, 1174.7] as const,
  [begin + 0.32, 1568] as const,
])
const length = 3.2
const rate = 22_050

/** Made on the phone, since nothing must be fetched before a call can ring. */
export function makeRingTone(): Blob {
  const samples = new Int16Array(length * rate)
  for (const [begin, tone] of notes)
    for (let place = 0; place < rate; place++) {
      const time = place / rate
      const volume = 0.3 * Math.min(1, time / 0.01) * Math.exp(-6 * time)
      const wave = Math.sin(2 * Math.PI * tone * time) + 0.2 * Math.sin(4 * Math.PI * tone * time)
      const at = Math.round(begin * rate) + place
      samples[at]! += 32_767 * volume * wave
    }
  return waveFile(samples)
}

export const makeSilence = () => waveFile(new Int16Array(rate / 10))

function waveFile(samples: Int16Array<ArrayBuffer>): Blob {
  const format = new DataView(new ArrayBuffer(20))
  format.setUint32(0, 16, true) // bytes of the format
  format.setUint16(4, 1, true) // plain samples
  format.setUint16(6, 1, true) // on one channel
  format.setUint32(8, rate, true)
  format.setUint32(12, rate * 2, true)
  format.setUint16(16, 2, true)
  format.setUint16(18, 16, true) // bits each
  const size = (bytes: number) => new Uint32Array([bytes])
  const { byteLength } = samples
  return new Blob(['RIFF', size(36 + byteLength), 'WAVEfmt ', format, 'data', size(byteLength), samples], {
    type: 'audio/wav',
  })
}
