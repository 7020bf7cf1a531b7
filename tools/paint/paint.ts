// Paints the faces, photos, clips, voice notes, tunes and talks that the local service's people show, and writes their
// list; and what members of the app put behind their profiles.
//   npx tsx tools/paint/paint.ts            everything
//   npx tsx tools/paint/paint.ts photos/    what begins so; the rest stays as it is
// Needs Chromium and ffmpeg, both as Debian packages them.
import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { encode } from 'blurhash'
import * as painted from '../../service/content/index'
import type { Clip, Note, Photo, Portrait, Talk, Tune } from '../../service/content/kinds'
import { clips, photos, talks } from './album'
import { movingBackdrops, stillBackdrops } from './backdrops'
import type { Shot } from './darkroom'
import { portraits } from './people'
import { soundtrack } from './sound'
import { type Picture, Studio } from './studio'
import { play, tunes } from './tunes'
import { notes, speech, waveformOf } from './voices'

const folder = fileURLToPath(new URL('../../service/content/', import.meta.url))
const pictures = fileURLToPath(new URL('../../pictures/', import.meta.url))
const wanted = process.argv.slice(2)
const studio = await Studio.open()

function save(file: string, bytes: Uint8Array | string, place = folder) {
  mkdirSync(dirname(place + file), { recursive: true })
  writeFileSync(place + file, bytes)
}

function blurhash({ small }: Picture): string {
  const [across, down] = small.width > small.height ? [4, 3] : small.width < small.height ? [3, 4] : [4, 4]
  return encode(small.pixels, small.width, small.height, across, down)
}

/** Paints the works that were asked for. Of all others, it keeps what the list says already. */
async function each<W extends { file: string }, P extends { file: string }>(
  works: W[],
  known: P[],
  paint: (work: W) => Promise<P>,
): Promise<P[]> {
  const done: P[] = []
  for (const work of works) {
    const before = known.find(one => one.file === work.file)
    if (wanted.length > 0 && !wanted.some(start => work.file.startsWith(start))) {
      if (before) done.push(before)
      continue
    }
    const start = performance.now()
    done.push(await paint(work))
    console.log(work.file, `${((performance.now() - start) / 1000).toFixed(1)} s`)
  }
  return done
}

async function still(file: string, shot: Shot, most: number) {
  const picture = await studio.take(shot, most)
  save(file, picture.bytes)
  return { file, width: shot.width, height: shot.height, blurhash: blurhash(picture) }
}

const frames = '-v error -y -f image2pipe -framerate'
const film =
  '-c:v libx264 -preset veryslow -pix_fmt yuv420p -threads 1 -movflags +faststart -fflags +bitexact'

interface Filming {
  framesASecond: number
  seconds: number
  /** How often the shots are repeated. */
  rounds?: number
  /** Further options for ffmpeg. */
  options: string
}

/** The shots of a film, from its first part to its last. */
async function shoot(path: string, at: (part: number) => Shot, filming: Filming) {
  const { framesASecond, seconds, rounds = 1, options } = filming
  const encoder = spawn(
    'ffmpeg',
    `${frames} ${framesASecond} -i - ${options} ${film}`.split(' ').concat(path),
    { stdio: ['pipe', 'inherit', 'inherit'] },
  )
  const done = once(encoder, 'close')
  const count = seconds * framesASecond
  const taken: Buffer[] = []
  for (let i = 0; i < count * rounds; i++) {
    const bytes = (taken[i % count] ??= (await studio.take(at(i / count))).bytes)
    if (!encoder.stdin.write(bytes)) await once(encoder.stdin, 'drain')
  }
  encoder.stdin.end()
  const [code] = await done
  if (code !== 0) throw new Error(`ffmpeg could not write ${path}.`)
}

async function clip({
  file,
  poster,
  caption,
  seconds,
  time,
  rounds,
  sound,
  shot,
}: (typeof clips)[number]): Promise<Clip> {
  const at = (part: number) => ({
    ...shot,
    uniforms: { ...shot.uniforms, time: time[0] + part * (time[1] - time[0]) },
  })
  const first = await still(poster, at(0), 30_000)
  const track = `${folder}${file}.f32`
  if (sound) writeFileSync(track, soundtrack(sound, seconds * rounds))
  const heard = sound ? `-f f32le -ar 44100 -ac 1 -i ${track} -c:a aac -b:a 56k` : '-an'
  const options = `${heard} -crf 27 -maxrate 330k -bufsize 330k`
  await shoot(folder + file, at, { framesASecond: 24, seconds, rounds, options })
  rmSync(track, { force: true })
  return { ...first, file, durationMs: seconds * rounds * 1000, poster, caption }
}

/** Mono samples as a small file. */
function press(file: string, samples: Float32Array) {
  const track = `${folder}${file}.f32`
  save(`${file}.f32`, new Uint8Array(samples.buffer))
  const options = `-v error -y -f f32le -ar 44100 -ac 1 -i ${track} -c:a aac -b:a 32k -movflags +faststart`
  execFileSync('ffmpeg', `${options} -fflags +bitexact ${folder}${file}`.split(' '), { stdio: 'inherit' })
  rmSync(track)
  return { file, durationMs: Math.round(samples.length / 44.1) }
}

async function note({ file, speech: spoken, hasWaveform }: (typeof notes)[number]): Promise<Note> {
  const samples = speech(spoken)
  return { ...press(file, samples), ...(hasWaveform && { waveform: waveformOf(samples) }) }
}

const tune = async ({ file, tune }: (typeof tunes)[number]): Promise<Tune> => press(file, play(tune))

/**
 * A talk in the formats of media rooms and of playlists. Whoever joins waits for the next whole picture: rooms have
 * one in each second, playlists at the beginning of each piece. In playlists, sound and picture end together, or each
 * new round would tear them apart.
 */
async function talk({ file, film, clip, note }: (typeof talks)[number]): Promise<Talk> {
  save(file, '')
  const over = '-stream_loop -1 -i'
  const shown = '-vf scale=360:-2,fps=24'
  const press = (to: string, seconds: number, picture: string, sound: string) => {
    const options = `-map 0:v -map 1:a -t ${seconds} ${shown} ${picture} ${sound} -ac 1 -fflags +bitexact`
    const command = `-v error -y ${over} ${folder}${clip} ${over} ${folder}${note} ${options} ${folder}${to}`
    execFileSync('ffmpeg', command.split(' '), { stdio: 'inherit' })
  }
  const vp8 = '-c:v libvpx -b:v 260k -g 24 -deadline best -threads 1'
  press(file, 12, vp8, '-c:a libopus -b:a 24k -application voip -frame_duration 20')
  const pieces = '-g 48 -keyint_min 48 -sc_threshold 0 -bf 0'
  const h264 = `-c:v libx264 -preset veryslow -pix_fmt yuv420p -b:v 260k -maxrate 330k -bufsize 330k ${pieces} -threads 1`
  press(film, 8, h264, '-c:a aac -ar 48000 -b:a 32k -frames:a 375 -movflags +faststart')
  return { file, film }
}

async function backdrop({ file, shot }: (typeof stillBackdrops)[number]) {
  save(`${file}.webp`, (await studio.take(shot, 90_000)).bytes, pictures)
  return { file }
}

/** Small and soft: the film lies under a page, and is loaded over any line. */
async function movingBackdrop({ file, shot }: (typeof movingBackdrops)[number]) {
  await backdrop({ file, shot })
  const small = { ...shot, width: 540, height: 756, exposures: 4 }
  const at = (time: number) => ({ ...small, uniforms: { ...shot.uniforms, time } })
  const options = '-an -crf 23 -maxrate 640k -bufsize 640k'
  await shoot(`${pictures}${file}.mp4`, at, { framesASecond: 18, seconds: 8, options })
  return { file }
}

await each(stillBackdrops, [], backdrop)
await each(movingBackdrops, [], movingBackdrop)
const lists = {
  portraits: await each(
    portraits,
    painted.portraits,
    async ({ file, looks, shot }): Promise<Portrait> => ({ ...(await still(file, shot, 20_000)), looks }),
  ),
  photos: await each(
    photos,
    painted.photos,
    async ({ file, caption, shot }): Promise<Photo> => ({ ...(await still(file, shot, 72_000)), caption }),
  ),
  clips: await each(clips, painted.clips, clip),
  notes: await each(notes, painted.notes, note),
  tunes: await each(tunes, painted.tunes, tune),
  talks: await each(talks, painted.talks, talk),
}
await studio.close()

save(
  'index.ts',
  `// Written by tools/paint.
import type { Clip, Note, Photo, Portrait, Talk, Tune } from './kinds'

export const portraits: Portrait[] = ${JSON.stringify(lists.portraits)}

export const photos: Photo[] = ${JSON.stringify(lists.photos)}

export const clips: Clip[] = ${JSON.stringify(lists.clips)}

export const notes: Note[] = ${JSON.stringify(lists.notes)}

export const tunes: Tune[] = ${JSON.stringify(lists.tunes)}

export const talks: Talk[] = ${JSON.stringify(lists.talks)}
`,
)
execFileSync('npx', ['biome', 'check', '--write', `${folder}index.ts`], { stdio: 'inherit' })
