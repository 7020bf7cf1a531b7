// Draws the chat's moving stickers: npx tsx tools/paint/stickers.ts
// Needs Chromium and ffmpeg, both as Debian packages them.
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium } from '@playwright/test'

/**
 * Ends in a slash, which the output path relies on: it joins folder and name without adding one.
 */
const folder = fileURLToPath(new URL('../../pictures/gifs/', import.meta.url))
const size = { width: 368, height: 304 }
/**
 * A round lasts 24 / 12 = 2 seconds. The drawings get times from 0 to 23/24 and not 1, since time
 * 1 would show the first frame again.
 */
const frames = 24
const framesASecond = 12

/**
 * Counts in whole turns, not radians. For the film to loop without a jump, `time` must be
 * multiplied by a whole number wherever it goes in here; a fixed shift may be anything.
 */
const wave = (turn: number) => Math.sin(turn * 2 * Math.PI)
const range = (count: number) => Array.from({ length: count }, (_, i) => i)

/** Rises and fades once in every round. */
function note(time: number, delay: number, x: number, y: number, colour: string) {
  // The note jumps back from the top to the bottom when its age wraps to 0. The opacity, sin(age *
  // π), is 0 at both ends, so the jump is not seen.
  const age = (time + delay) % 1
  const place = `translate(${x + 10 * wave(age * 2)} ${y - 90 * age}) rotate(${12 * wave(age)})`
  return `<g transform="${place}" opacity="${Math.sin(age * Math.PI)}" fill="${colour}" stroke="${colour}">
    <ellipse rx="9" ry="7" transform="rotate(-20)"/><path d="M8 -2V-34q10 4 13 14" fill="none" stroke-width="3.5"/>
  </g>`
}

function accordion(time: number) {
  // Goes from 0, closed, to 1, open, twice a round. The bellows then reach from 118 to 250 when
  // closed and from 72 to 296 when open, so each of the nine folds grows from about 14.7 to 24.9
  // wide.
  const pull = 0.5 + 0.5 * wave(time * 2)
  const left = 118 - 46 * pull
  const right = 250 + 46 * pull
  const lean = 5 * wave(time)
  const folds = 9
  const fold = (right - left) / folds
  const bellows = range(folds).map(i => {
    const x = left + i * fold
    // Nothing at place 0 and place 9, where the bellows meet the wooden bodies, and most in the
    // middle. Neighbouring folds work out the same sag for the edge they share, which keeps them
    // joined.
    const sag = (place: number) => 12 * pull * Math.sin((place / folds) * Math.PI)
    return `<path d="M${x} ${112 + sag(i)}L${x + fold / 2} ${104 + sag(i + 0.5)}L${x + fold} ${112 + sag(i + 1)}V${
      232 + sag(i + 1)
    }L${x + fold / 2} ${224 + sag(i + 0.5)}L${x} ${232 + sag(i)}Z" fill="${i % 2 ? '#7a0e22' : '#93142b'}" stroke="#e9c891" stroke-width="1.5"/>`
  })
  const keys = range(6).map(i => {
    // `time * 8` passes eight steps a round, and a key is down for one step in four. Eight is a
    // multiple of four, so the pattern closes with the loop; 2.6 sets the keys apart.
    const isPressed = Math.floor(time * 8 + i * 2.6) % 4 === 0
    return `<rect x="${right + 29}" y="${108 + i * 21}" width="${isPressed ? 17 : 21}" height="18" rx="3" fill="${
      isPressed ? '#d2aa6e' : '#fff8ea'
    }"/>`
  })
  // Two columns of six: `i % 2` picks the column and `i >> 1` the row. Button 5 is in column 1,
  // row 2, so its centre is at left - 16, 160.
  const buttons = range(12).map(
    i => `<circle cx="${left - 30 + (i % 2) * 14}" cy="${122 + (i >> 1) * 19}" r="4.5" fill="#fff8ea"/>`,
  )
  const body = (x: number, width: number) =>
    `<rect x="${x}" y="96" width="${width}" height="148" rx="14" fill="#2b1710" stroke="#d2aa6e" stroke-width="4"/>`
  return `
    <rect width="368" height="304" rx="28" fill="url(#dusk)"/>
    ${note(time, 0, 96, 92, '#e9c891')}${note(time, 0.4, 190, 84, '#f5f2ec')}${note(time, 0.7, 282, 92, '#e9c891')}
    <g transform="rotate(${lean} 184 170)">
      ${bellows.join('')}${body(left - 48, 50)}${body(right - 2, 58)}${buttons.join('')}${keys.join('')}
    </g>`
}

const colours = ['#e9c891', '#e5243b', '#2bb673', '#f5f2ec', '#7fa7e8']

function trumpets(time: number) {
  const confetti = range(26).map(i => {
    // Even pieces fall once a round and odd ones twice, both whole numbers, so each is back at its
    // start when the film repeats. The height runs from -14 to 318, out of sight at both ends.
    const fall = (time * (1 + (i % 2)) + i * 0.377) % 1
    const x = (i * 61) % 368
    return `<rect x="${x + 8 * wave(time * 2 + i / 5)}" y="${-14 + 332 * fall}" width="8" height="13" rx="2" fill="${
      colours[i % colours.length]
    }" transform="rotate(${360 * fall + i * 40} ${x} ${-14 + 332 * fall})"/>`
  })
  const flags = range(9).map(i => {
    const x = i * 46
    const y = 26 + 12 * Math.sin((i / 8) * Math.PI)
    return `<path d="M${x} ${y}h30l${-15 + 3 * wave(time * 2 + i / 4)} 32z" fill="${colours[i % colours.length]}"/>`
  })
  const trumpet = (x: number, delay: number, turned: number) => {
    const lift = -26 + 9 * wave(time * 2 + delay)
    // Four puffs a round. When `blow` wraps to 0, the second ring takes over the place, height and
    // opacity at which the first one ended (opacity 0.5), and the first starts anew at the mouth
    // of the trumpet.
    const blow = (time * 4 + delay) % 1
    const sound = range(2).map(
      i =>
        `<path d="M${104 + 16 * (blow + i)} -${16 + 9 * (blow + i)}q${12 + 5 * i} ${16 + 9 * (blow + i)} 0 ${
          32 + 18 * (blow + i)
        }" fill="none" stroke="#fff3d6" stroke-width="4" opacity="${1 - (blow + i) / 2}"/>`,
    )
    // A `turned` of -1 mirrors the trumpet, so the left one points left. The lift is applied
    // inside the mirroring, and therefore raises the bell on both sides.
    return `<g transform="translate(${x} 212) scale(${0.74 * turned} 0.74) rotate(${lift})" stroke-linecap="round">
      <path d="M-92 0H52" stroke="#8a5f2b" stroke-width="13"/><path d="M-92 0H52" stroke="#e9c891" stroke-width="8"/>
      <path d="M-56 0v24q0 12 12 12h52q12 0 12-12V0" fill="none" stroke="#d2aa6e" stroke-width="8"/>
      <path d="M40-5Q74-6 96-34V34Q74 6 40 5Z" fill="#e9c891" stroke="#8a5f2b" stroke-width="3"/>
      <path d="M-99-8v16" stroke="#e9c891" stroke-width="8"/>
      ${range(3)
        .map(i => {
          const down = Math.floor(time * 8 + i + delay * 3) % 3 === 0 ? 5 : 0
          return `<path d="M${-34 + i * 17} ${-20 + down}V18" stroke="#fff3d6" stroke-width="8"/>`
        })
        .join('')}${sound.join('')}
    </g>`
  }
  return `
    <rect width="368" height="304" rx="28" fill="url(#night)"/>
    ${flags.join('')}${confetti.join('')}${trumpet(112, 0, -1)}${trumpet(256, 0.5, 1)}`
}

const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' })
const page = await browser.newPage({ viewport: size })
for (const [name, draw] of Object.entries({ accordion, 'trumpet-festival': trumpets })) {
  const drawn = mkdtempSync(join(tmpdir(), 'sticker-'))
  for (const i of range(frames)) {
    await page.setContent(`<style>body { margin: 0 } svg { display: block }</style>
      <svg viewBox="0 0 368 304" width="368" height="304"><defs>
        <clipPath id="card"><rect width="368" height="304" rx="28"/></clipPath>
        <linearGradient id="dusk" y2="1" x2="0"><stop stop-color="#3b2a4a"/><stop offset="1" stop-color="#8c4a3a"/></linearGradient>
        <linearGradient id="night" y2="1" x2="0"><stop stop-color="#1b2140"/><stop offset="1" stop-color="#5a2140"/></linearGradient>
      </defs><g clip-path="url(#card)">${draw(i / frames)}</g></svg>`)
    // Without the page's white background, the corners outside the rounded card stay transparent.
    // The names run from 0.png without padding, as `%d` below expects.
    await page.screenshot({ path: join(drawn, `${i}.png`), omitBackground: true })
  }
  const input = ['-v', 'error', '-y', '-framerate', String(framesASecond), '-i', join(drawn, '%d.png')]
  // Blocks until ffmpeg is done, so the frames can be deleted right after. If ffmpeg fails this
  // throws, and the folder of frames stays behind.
  execFileSync('ffmpeg', [
    ...input,
    '-c:v',
    'libwebp_anim',
    '-loop',
    '0',
    '-q:v',
    '60',
    `${folder}${name}.webp`,
  ])
  rmSync(drawn, { recursive: true })
}
await browser.close()
