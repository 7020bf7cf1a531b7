/*
 * Compares the files named in the content lists with those in the folders, so that neither a
 * missing nor a forgotten file goes unnoticed.
 */
import { readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { clips, notes, photos, portraits, talks, tunes } from './index'

test('the lists name exactly the pictures and sounds that are there', () => {
  // Talks and clips each name a second file, which has to be counted too.
  const named = [
    ...portraits,
    ...photos,
    ...notes,
    ...tunes,
    ...talks,
    ...talks.map(({ film }) => ({ file: film })),
    ...clips,
    ...clips.map(({ poster }) => ({ file: poster })),
  ]
  const there = ['portraits', 'photos', 'clips', 'notes', 'tunes', 'talks'].flatMap(folder =>
    readdirSync(fileURLToPath(new URL(folder, import.meta.url))).map(file => `${folder}/${file}`),
  )
  // Sorted lists and not sets, so a file named twice also fails.
  expect(named.map(({ file }) => file).sort()).toEqual(there.sort())
})
