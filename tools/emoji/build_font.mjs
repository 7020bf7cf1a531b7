// Draws the app's emoji font from the pictures of @iconify-json/twemoji: pieces that load only when a text needs them.
// Run it after tools/emoji/emoji.ts has written a new table:
//
//     node tools/emoji/build_font.mjs

import { execFileSync } from 'node:child_process'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import { fontOf, place } from './font.mjs'
import { layersOf } from './outline.mjs'

const table = 'src/app/widgets/emoji/emoji_table.ts'
const folder = 'src/app/theme/emoji'

// Nothing else needs these packages: they are no part of the project.
const workshop = '.cache/emoji_font'
mkdirSync(workshop, { recursive: true })
writeFileSync(join(workshop, 'package.json'), '{}')
execFileSync('npm', ['install', '--prefix', workshop, '@iconify-json/twemoji@1.2.5', 'wawoff2@2.0.1'], {
  stdio: 'inherit',
})
const load = createRequire(join(process.cwd(), workshop, 'package.json'))
const wawoff2 = load('wawoff2')

/** Emoji that are used often, beside all smileys and hearts. */
const usual =
  '👋 👌 ✌️ 🤞 🤟 🤘 🤙 👈 👉 👆 👇 ☝️ 👍 👎 ✊ 👊 👏 🙌 🫶 👐 🤲 🤝 🙏 💅 💪 👀 🤦 🤷 💃 🕺 👑 🐶 🐱 🐻 🦊 🐰 🐸 🦄 🦋 🐝 🌸 🌹 🌺 🌻 🌷 💐 🌱 🌿 🍀 🍂 🍎 🍓 🍒 🍑 🥑 🍕 🍔 🍟 🍰 🎂 🍫 🍪 🍦 ☕ 🍵 🍷 🍺 🍻 🥂 🍾 🌍 🏠 🚗 ✈️ 🚀 🌙 ☀️ ⭐ 🌟 ☁️ 🌈 ⚡ ❄️ ⛄ 🔥 💧 🌊 🎃 🎄 ✨ 🎈 🎉 🎊 🎀 🎁 🏆 🥇 ⚽ 🏀 🎯 🎮 🎨 💎 🎵 🎶 🎤 🎧 📱 💻 📷 📸 💡 📚 💰 💸 ✏️ 📝 📅 📌 🔒 🔑 💊 🚫 ⚠️ ⛔ ➡️ ⬅️ ⬆️ ⬇️ ❓ ❗ ‼️ ✅ ✔️ ❌ ➕ 💲 🔴 🟢 🔵 ⚫ ⚪'

const keyOf = emoji =>
  [...emoji]
    .map(each => each.codePointAt(0).toString(16))
    .filter(each => each !== 'fe0f')
    .join('-')
const groups = [...readFileSync(table, 'utf8').matchAll(/^ {2}'(.*)',$/gm)].map(([, group]) =>
  group.split(' ').map(keyOf),
)

const read = name => load(`@iconify-json/twemoji/${name}.json`)
const { icons, aliases } = read('icons')
const names = new Map(
  Object.entries(read('chars')).map(([key, name]) => [
    key
      .split('-')
      .map(each => each.replace(/^0+/, ''))
      .filter(each => each !== 'fe0f')
      .join('-'),
    name,
  ]),
)
const pictureOf = key => {
  if (digits.includes(key)) return [{ colour: '00000000', contours: [] }]
  const name = names.get(key)
  if (!name) throw new Error(`Nobody has drawn ${key}`)
  return layersOf((icons[name] ?? icons[aliases[name].parent]).body, place)
}

// All emoji that begin with the same character are in one piece. The first piece also has each character that is a
// picture alone and a part of others, so that it never asks for the piece of those others.
const first = key => key.split('-')[0]
const all = groups.flat()
const people = 1
/** Plain texts have these characters, too: they are in a family of their own, which stands behind the fonts for text. */
const isPlain = key => /^(23|2a|3\d|a9|ae|2122)$/.test(first(key))
const isPart = new Set(all.flatMap(each => each.split('-').slice(1)))
const isUsual = new Set(
  [
    ...groups[0],
    ...usual.split(' ').map(keyOf),
    ...groups.flatMap((group, i) =>
      i === people
        ? []
        : group.filter(each => isPart.has(each) || (each.includes('-') && !/^1f1/.test(each))),
    ),
  ].map(first),
)
const pieces = [
  all.filter(each => isUsual.has(first(each)) && !isPlain(each)),
  ...groups.slice(1).map(group => group.filter(each => !isUsual.has(first(each)) && !isPlain(each))),
  all.filter(isPlain),
]
// Firefox takes a flag or a key from a font only when it has a coloured picture of their first character, too.
pieces.at(-2).push(...[...Array(26).keys()].map(each => (0x1f1e6 + each).toString(16)))
const digits = [...'#*0123456789'].map(each => each.charCodeAt(0).toString(16))
pieces.at(-1).push(...digits)

const range = codes => {
  const runs = []
  for (const code of codes.map(each => parseInt(each, 16)).sort((a, b) => a - b)) {
    if (runs.at(-1)?.[1] === code - 1) runs.at(-1)[1] = code
    else runs.push([code, code])
  }
  return runs
    .map(([from, to]) => `U+${from.toString(16)}${to > from ? `-${to.toString(16)}` : ''}`)
    .join(', ')
}

mkdirSync(folder, { recursive: true })
const faces = []
for (const [i, piece] of pieces.entries()) {
  const { font, codes } = fontOf(new Map(piece.map(each => [each, pictureOf(each)])), {
    name: 'Tavo Emoji',
    version: '17.0',
    licence: 'Pictures: Twemoji, © Twitter, Inc and other contributors, CC BY 4.0, made into a font',
  })
  const packed = await wawoff2.compress(font)
  writeFileSync(join(folder, `emoji-${i}.woff2`), packed)
  const asked = codes.filter(each => each !== 'fe0f')
  const family = i === pieces.length - 1 ? 'Tavo Emoji Signs' : 'Tavo Emoji'
  // Browsers try the last rule first. Until a piece is there, the phone draws its own emoji: Chromium would draw none of
  // the words beside them either.
  faces.unshift(
    `@font-face {\n  font-family: "${family}";\n  src: url("./emoji-${i}.woff2?no-inline") format("woff2");\n  font-display: swap;\n  unicode-range: ${range(asked)};\n}\n`,
  )
  process.stdout.write(`emoji-${i}.woff2: ${piece.length} emoji, ${packed.length} bytes\n`)
}
writeFileSync(join(folder, 'emoji.css'), `/* Written by tools/emoji. */\n${faces.join('\n')}`)
