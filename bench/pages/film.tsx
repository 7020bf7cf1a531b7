// Makes a film with another sound under it as Tavo does, or only decodes and encodes its pictures.
import {
  BlobSource,
  BufferTarget,
  Input,
  MP4,
  Mp4OutputFormat,
  Output,
  Quality,
  VideoSample,
  VideoSampleSink,
  VideoSampleSource,
} from 'mediabunny'
import { createScope } from '@/platform/container/container'
import { filmsProvider } from '@/platform/films/films'

const scope = createScope()
// Keeps the films alive, as an open editor does.
scope.listen(filmsProvider, () => {})
const films = scope.read(filmsProvider)
/**
 * Nothing keeps the controller, so this signal never aborts: the inspection and the render that
 * receive it can't be cancelled through it.
 */
const { signal } = new AbortController()
const [width, height, rate] = [1080, 1920, 30]

/** A film as from a phone: upright, with something that moves in every picture. */
async function take(seconds: number): Promise<Blob> {
  const target = new BufferTarget()
  const output = new Output({ format: new Mp4OutputFormat({ fastStart: 'in-memory' }), target })
  const source = new VideoSampleSource({ codec: 'avc', quality: new Quality({ bitrate: 12_000_000 }) })
  output.addVideoTrack(source)
  await output.start()
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  // Time comes from the index, not from a clock, so two seconds always give 60 pictures with
  // timestamps 0, 1/30, 2/30 and so on, however slowly they are drawn.
  for (let i = 0; i < seconds * rate; i++) {
    for (let row = 0; row < 24; row++) {
      context.fillStyle = `hsl(${15 * row + i} 60% ${40 + (row % 3) * 10}%)`
      // The 24 rows of 80 pixels fill the height of 1920. Each bar goes 20 pixels to the right per
      // picture and wraps at the width: row 1 in picture 50 starts at (1000 + 90) % 1080 = 10. The
      // canvas isn't cleared, so older bars stay visible beside the new one.
      context.fillRect((20 * i + 90 * row) % width, 80 * row, 400, 80)
    }
    const picture = new VideoSample(canvas, { timestamp: i / rate, duration: 1 / rate })
    // Waiting here lets the encoder hold back the loop. The sample is closed only after that, and
    // without the close the pictures' memory would pile up.
    await source.add(picture)
    picture.close()
  }
  // The target has no buffer until the output is finalized, so the line below depends on this one.
  await output.finalize()
  return new Blob([target.buffer!], { type: 'video/mp4' })
}

function hum(seconds: number): Blob {
  // One channel of 16 bits at 48,000 samples a second. A full wave takes 20 × 2π, about 126
  // samples, which is a tone of some 382 Hz.
  const samples = Int16Array.from({ length: seconds * 48_000 }, (_, i) => 9000 * Math.sin(i / 20))
  const head = new DataView(new ArrayBuffer(44))
  const text = (at: number, letters: string) =>
    [...letters].forEach((letter, i) => void head.setUint8(at + i, letter.charCodeAt(0)))
  text(0, 'RIFF')
  // This size leaves out the first eight bytes: 44 - 8 = 36, plus the samples. One second has
  // 96,000 bytes of samples, so 96,036 is written. The last argument makes the number
  // little-endian, as this format needs.
  head.setUint32(4, 36 + samples.byteLength, true)
  text(8, 'WAVEfmt ')
  head.setUint32(16, 16, true)
  head.setUint16(20, 1, true)
  head.setUint16(22, 1, true)
  head.setUint32(24, 48_000, true)
  head.setUint32(28, 96_000, true)
  head.setUint16(32, 2, true)
  head.setUint16(34, 16, true)
  text(36, 'data')
  head.setUint32(40, samples.byteLength, true)
  return new Blob([head, samples])
}

/** The encoder makes the pictures smaller itself: nothing is drawn. */
async function plain(film: Blob) {
  const input = new Input({ source: new BlobSource(film), formats: [MP4] })
  const track = (await input.getPrimaryVideoTrack())!
  let count = 0
  const encoder = new VideoEncoder({
    output: () => void count++,
    error: error => {
      throw error
    },
  })
  encoder.configure({ codec: 'avc1.64001f', width: 720, height: 1280, bitrate: 2_500_000 })
  for await (const picture of new VideoSampleSink(track).samples()) {
    // The frame is a second handle beside the sample, and each has to be closed by itself.
    const frame = picture.toVideoFrame()
    encoder.encode(frame)
    frame.close()
    picture.close()
    // Decoding pauses while more than four frames queue up, so a long film doesn't fill the
    // memory.
    while (encoder.encodeQueueSize > 4)
      await new Promise(resolve => encoder.addEventListener('dequeue', resolve, { once: true }))
  }
  // Without the flush, the count would miss pictures that are still in the encoder.
  await encoder.flush()
  encoder.close()
  return count
}

/** In milliseconds, with the longest time in which the page stood still. */
async function measure(run: () => Promise<unknown>) {
  let [last, pause, isOver] = [performance.now(), 0, false]
  const frame = () => {
    pause = Math.max(pause, performance.now() - last)
    last = performance.now()
    if (!isOver) requestAnimationFrame(frame)
  }
  requestAnimationFrame(frame)
  const start = performance.now()
  await run()
  isOver = true
  return { time: performance.now() - start, pause }
}

let film: Blob
let song: Blob

const api = {
  async prepare(seconds: number) {
    film = await take(seconds)
    song = hum(seconds)
    // Inspected here, before any clock runs, so this isn't part of a measured time. It also means
    // that `prepare` has to finish before `tavo` or `plain` is called, as both use the film it
    // sets.
    await films.inspect(film, signal)
  },
  tavo(seconds: number, isColoured: boolean) {
    // Times are in millionths of a second here: 10 seconds become 10,000,000.
    const end = 1e6 * seconds
    const colorMatrix = [
      ...[0.9, 0.1, 0, 0, 0],
      ...[0, 1, 0, 0, 0],
      ...[0, 0.1, 0.9, 0, 0],
      ...[0, 0, 0, 1, 0],
    ]
    // Spreading `false` adds nothing, so without colours the look has no `colorMatrix` key at all.
    const look = { left: 0, top: 0, width: 1, height: 1, ...(isColoured && { colorMatrix }) }
    const added = { sound: song, start: 0, end, offset: 0, volume: 1 }
    return measure(() =>
      films.render(film, { start: 0, end, volume: 1, added, look }, { signal, onProgress: () => {} }),
    )
  },
  plain: () => measure(() => plain(film)),
}

declare global {
  interface Window {
    film: typeof api
  }
}

window.film = api
