// Takes films of plain colours and single tones, changes them, and reads from what came out what can be seen and heard.
import { registerAacEncoder } from '@mediabunny/aac-encoder'
import {
  ALL_FORMATS,
  type AudioCodec,
  AudioSample,
  AudioSampleSource,
  BlobSource,
  BufferTarget,
  CanvasSink,
  EncodedAudioPacketSource,
  EncodedPacket,
  EncodedPacketSink,
  EncodedVideoPacketSource,
  Input,
  MkvOutputFormat,
  Output,
  Quality,
  type Rotation,
  VideoSample,
  VideoSampleSource,
} from 'mediabunny'
import { createScope } from '@/platform/container/container'
import type { FilmEdit } from '@/platform/films/film_edit'
import { openFilmPlayerProvider } from '@/platform/films/film_player'
import { filmsProvider } from '@/platform/films/films'
import { openSoundStageProvider } from '@/platform/sound/sound_stage'

registerAacEncoder()
const scope = createScope()
const films = scope.read(filmsProvider)
const { signal } = new AbortController()
const rate = 48_000
const framesPerSecond = 10

interface Scene {
  /** The upper left, upper right, lower left and lower right quarter. */
  readonly colours: readonly string[]
  /** In hertz: whole hundreds, which are told apart within 10 ms. */
  readonly tone?: number
}

interface Camera {
  readonly rotation?: Rotation
  readonly codec?: AudioCodec
  readonly width?: number
  readonly height?: number
  /** It keeps pictures only so wide, and players stretch them. */
  readonly keptWidth?: number
  /** In seconds: how much later than the sound the pictures begin. */
  readonly late?: number
}

/** A scene for each second, in this size as the camera keeps it. Without colours it is a song. */
async function take(
  scenes: readonly Scene[],
  { rotation = 0, codec = 'aac', width = 160, height = 80, keptWidth = width, late = 0 }: Camera = {},
): Promise<Blob> {
  const target = new BufferTarget()
  const output = new Output({ format: new MkvOutputFormat(), target })
  const hasPictures = scenes.some(({ colours }) => colours.length > 0)
  const pictures = new VideoSampleSource({ codec: 'avc', quality: new Quality('high'), keyFrameInterval: 1 })
  if (hasPictures) output.addVideoTrack(pictures, { rotation })
  const sound = new AudioSampleSource({ codec, quality: new Quality({ bitrate: 96_000 }) })
  const isSilent = scenes.every(({ tone }) => tone === undefined)
  if (!isSilent) output.addAudioTrack(sound)
  await output.start()

  const canvas = new OffscreenCanvas(keptWidth, height)
  const context = canvas.getContext('2d')!
  context.scale(keptWidth / 160, height / 80)
  for (const [second, { colours }] of scenes.entries()) {
    for (const [place, colour] of colours.entries()) {
      context.fillStyle = colour
      context.fillRect(80 * (place % 2), 40 * Math.floor(place / 2), 80, 40)
    }
    for (let frame = 0; hasPictures && frame < framesPerSecond; frame++) {
      const timestamp = 1e6 * (late + second + frame / framesPerSecond)
      const shown = { displayWidth: width, displayHeight: height }
      const picture = new VideoSample(
        new VideoFrame(canvas, { timestamp, duration: 1e6 / framesPerSecond, ...shown }),
      )
      await pictures.add(picture)
      picture.close()
    }
  }
  for (const [second, { tone = 0 }] of isSilent ? [] : scenes.entries()) {
    const data = Float32Array.from(
      { length: rate },
      (_, i) => 0.4 * Math.sin((2 * Math.PI * tone * i) / rate),
    )
    const sample = new AudioSample({
      data,
      format: 'f32',
      numberOfChannels: 1,
      sampleRate: rate,
      timestamp: second,
    })
    await sound.add(sample)
    sample.close()
  }
  await output.finalize()
  return new Blob([target.buffer!])
}

/**
 * A film that names its codecs, but in this part holds nothing that they can decode; or one of a size that none could.
 * 'middle': of its three seconds, red, green and blue, the second one.
 */
async function pretend(part: 'pictures' | 'middle' | 'sound' | 'size'): Promise<Blob> {
  const colours = part === 'middle' ? ['#f00', '#0f0', '#00f'] : ['#f00']
  const film = await take(colours.map(colour => ({ colours: Array(4).fill(colour) })))
  const track = (await new Input({
    source: new BlobSource(film),
    formats: ALL_FORMATS,
  }).getPrimaryVideoTrack())!
  const target = new BufferTarget()
  const output = new Output({ format: new MkvOutputFormat(), target })
  const pictures = new EncodedVideoPacketSource('avc')
  const sound = new EncodedAudioPacketSource('ac3')
  output.addVideoTrack(pictures)
  if (part === 'sound') output.addAudioTrack(sound)
  await output.start()
  const noise = new Uint8Array(400).fill(7)
  const decoderConfig = {
    ...(await track.getDecoderConfig())!,
    ...(part === 'size' && { codedWidth: 16_000, codedHeight: 16_000 }),
  }
  for await (const packet of new EncodedPacketSink(track).packets()) {
    const isNoise = part === 'pictures' || (part === 'middle' && Math.floor(packet.timestamp) === 1)
    await pictures.add(isNoise ? packet.clone({ data: noise }) : packet, { decoderConfig })
  }
  if (part === 'sound')
    await sound.add(new EncodedPacket(noise, 'key', 0, 1), {
      decoderConfig: { codec: 'ac-3', numberOfChannels: 2, sampleRate: rate },
    })
  await output.finalize()
  return new Blob([target.buffer!])
}

/** How loud a tone is. */
function strength(samples: Float32Array, tone: number) {
  let [sine, cosine] = [0, 0]
  for (const [i, sample] of samples.entries()) {
    sine += sample * Math.sin((2 * Math.PI * tone * i) / rate)
    cosine += sample * Math.cos((2 * Math.PI * tone * i) / rate)
  }
  return (2 * Math.hypot(sine, cosine)) / samples.length
}

/** For each tone from when to when it sounds, in milliseconds, and how loud in its middle, beside how it was taken. */
async function listen(film: Blob) {
  const decoded = await new OfflineAudioContext(1, 1, rate).decodeAudioData(await film.arrayBuffer())
  const samples = decoded.getChannelData(0)
  const piece = rate / 100
  const heard: Record<number, readonly [from: number, to: number, volume: number]> = {}
  for (let tone = 300; tone <= 900; tone += 200) {
    const volumes = Array.from(
      { length: Math.floor(samples.length / piece) },
      (_, i) => strength(samples.subarray(i * piece, (i + 1) * piece), tone) / 0.4,
    )
    const isHeard = (volume: number) => volume > 0.1
    const [from, to] = [volumes.findIndex(isHeard), volumes.findLastIndex(isHeard) + 1]
    if (to > 0) heard[tone] = [from * 10, to * 10, volumes[Math.floor((from + to) / 2)]!]
  }
  return heard
}

async function look(picture: CanvasImageSource) {
  const context = new OffscreenCanvas(4, 4).getContext('2d', { willReadFrequently: true })!
  context.drawImage(picture, 0, 0, 4, 4)
  return [0, 1, 2, 3].map(place => {
    const pixel = context.getImageData(3 * (place % 2), 3 * Math.floor(place / 2), 1, 1).data
    return [0, 1, 2].map(i => (pixel[i]! > 127 ? 'f' : '0')).join('')
  })
}

/** Browsers tell of a picture up to a frame before they paint it: until then all is black, which no film here is. */
async function firstColourOf(video: HTMLVideoElement): Promise<string> {
  for (let frames = 60; ; frames--) {
    const [colour] = await look(video)
    if (colour !== '000' || frames === 0) return colour!
    await new Promise(requestAnimationFrame)
  }
}

async function render(film: Blob, edit: FilmEdit) {
  const { content, cover, width, height, durationMs } = await films.render(film, edit, {
    signal,
    onProgress: () => {},
  })
  const input = new Input({ source: new BlobSource(content), formats: ALL_FORMATS })
  const track = (await input.getPrimaryVideoTrack())!
  const pictures = new CanvasSink(track)
  const begin = await track.getFirstTimestamp()
  const last = await pictures.getCanvas(Number.POSITIVE_INFINITY)
  return {
    first: await look((await pictures.getCanvas(begin))!.canvas),
    last: await look(last!.canvas),
    cover: await look(await createImageBitmap(cover)),
    size: `${await track.getDisplayWidth()} × ${await track.getDisplayHeight()}`,
    isAsSaid: width === (await track.getDisplayWidth()) && height === (await track.getDisplayHeight()),
    /** In milliseconds: when the picture comes. */
    begins: Math.round(1000 * begin),
    durations: [durationMs, Math.round(1000 * (await input.computeDuration()))],
    heard: (await input.getPrimaryAudioTrack()) ? await listen(content) : {},
  }
}

/** What the editor shows of a film at these moments, one after the other. */
async function show(film: Blob, moments: readonly number[]) {
  const player = scope.read(openFilmPlayerProvider)(film, scope.read(openSoundStageProvider)())
  player.showIn(document.body)
  const seen: string[] = []
  for (const moment of moments)
    seen.push(
      await player.seek(moment).then(
        () => firstColourOf(document.querySelector('video')!),
        (error: Error) => error.name,
      ),
    )
  player.close()
  return seen
}

const api = { take, pretend, render, show, inspect: (film: Blob) => films.inspect(film, signal) }

declare global {
  interface Window {
    films: typeof api
  }
}

window.films = api
