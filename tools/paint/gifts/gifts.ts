// Makes the gifts that members give each other: a cover, an animation that lets see what lies below, and a sound.
//   npx tsx tools/paint/gifts/gifts.ts [name …]
// Needs Chromium and ffmpeg, both as Debian packages them.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { chromium } from '@playwright/test'
import { type GiftName, gifts } from '../../../service/areas/gifts/catalogue'
import { chimes } from './chimes'
import { type Draw, setUpDrawings } from './drawings'

/**
 * The declaration gives only a type. The name is used inside a callback that Playwright sends to
 * the browser as source text, so it must exist in the page, not in Node.
 */
declare const drawGift: Draw

const size = 480
const framesASecond = 18
const folder = fileURLToPath(new URL('../../../service/areas/gifts/files/', import.meta.url))
const wanted = process.argv.slice(2)

const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' })
const page = await browser.newPage()
// tsx marks functions with this helper; the page has to know it too.
await page.addInitScript('globalThis.__name = made => made')
await page.goto('about:blank')
await page.evaluate(setUpDrawings)

/**
 * A part from 0 to just under 1 is a moment of the animation, and -1 asks for the cover. The page
 * answers with text, of which only what follows the first comma is base64.
 */
async function draw(name: GiftName, part: number) {
  const data = await page.evaluate(given => drawGift(...given), [name, part, size] as const)
  return Buffer.from(data.slice(data.indexOf(',') + 1), 'base64')
}

/**
 * Options are split at each space, so no value in them may contain one, the path of the sound
 * track included.
 */
async function encode(options: string, pictures: AsyncIterable<Buffer> | Buffer[], file: string) {
  const encoder = spawn('ffmpeg', ['-v', 'error', '-y', ...options.split(' '), folder + file], {
    stdio: ['pipe', 'inherit', 'inherit'],
  })
  // Listening starts before the first write, so that an early end of ffmpeg is not missed.
  const done = once(encoder, 'close')
  for await (const each of pictures) if (!encoder.stdin.write(each)) await once(encoder.stdin, 'drain')
  encoder.stdin.end()
  const [code] = await done
  if (code !== 0) throw new Error(`ffmpeg could not write ${file}.`)
}

for (const { name, durationMs } of gifts) {
  if (wanted.length > 0 && !wanted.includes(name)) continue
  mkdirSync(folder + name, { recursive: true })
  // A gift of 2500 ms gets 45 frames, with parts from 0 to 44/45.
  const count = (durationMs / 1000) * framesASecond
  // Frames are drawn one by one as the encoder takes them, so they don't pile up in memory.
  async function* frames() {
    for (let i = 0; i < count; i++) yield draw(name, i / count)
  }
  const pictures = '-f image2pipe -i - -c:v'
  await encode(`${pictures} libwebp -q:v 84`, [await draw(name, -1)], `${name}/cover.webp`)
  await encode(
    `-f image2pipe -framerate ${framesASecond} -i - -c:v libwebp_anim -pix_fmt yuva420p -q:v 36 -compression_level 4 -loop 1`,
    frames(),
    `${name}/animation.webp`,
  )
  const track = `${folder}${name}/sound.f32`
  writeFileSync(
    track,
    chimes(
      gifts.findIndex(each => each.name === name),
      durationMs / 1000,
    ),
  )
  // Nothing is piped in here: the list of pictures is empty, and ffmpeg reads the track from disk.
  await encode(`-f f32le -ar 44100 -ac 1 -i ${track} -c:a aac -b:a 72k`, [], `${name}/sound.m4a`)
  rmSync(track)
  console.log(name)
}
await browser.close()
