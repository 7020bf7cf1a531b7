// Writes the table of the emoji picker. When there are new emoji, unpack the package emojibase-data somewhere and
// name its folder:
//
//     npx tsx tools/emoji/emoji.ts FOLDER

import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

interface Emoji {
  hexcode: string
  order: number
  /** Absent for the letters that flags are made of. */
  group?: number
  skins?: Emoji[]
}

/** The group of skin tones and hair, which are no emoji alone. */
const components = 2

const known: Emoji[] = JSON.parse(readFileSync(join(process.argv[2]!, 'en/data.json'), 'utf8'))
const all = known.flatMap(each => [each, ...(each.skins ?? [])]).sort((a, b) => a.order - b.order)
const numbers = [...new Set(all.map(each => each.group))].filter(
  each => each !== undefined && each !== components,
)
const lines = numbers.map(number => {
  const group = all.filter(each => each.group === number)
  return `  '${group.map(each => fullyQualified(each.hexcode)).join(' ')}',\n`
})
writeFileSync(
  new URL('../../src/app/widgets/emoji/emoji_table.ts', import.meta.url),
  `/** The emoji of each group, in the order of the Unicode standard. Written by tools/emoji. */
export const emojiTable = [
${lines.join('')}]
`,
)

/** Adds the marks that ask for a picture where a character would otherwise be drawn as plain text. */
function fullyQualified(hexcode: string) {
  const characters = hexcode.split('-').map(code => String.fromCodePoint(Number.parseInt(code, 16)))
  const emoji = characters
    .filter(each => each !== '\ufe0f')
    .map((each, i, others) => {
      const isText = /\p{Emoji}/u.test(each) && !/\p{Emoji_Presentation}/u.test(each)
      const isToned = /\p{Emoji_Modifier}/u.test(others[i + 1] ?? '')
      return isText && !isToned ? `${each}\ufe0f` : each
    })
    .join('')
  if (!/^\p{RGI_Emoji}$/v.test(emoji)) throw new Error(`${hexcode} is no emoji of the standard`)
  return emoji
}
