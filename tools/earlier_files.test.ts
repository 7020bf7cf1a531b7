import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { keepEarlierFiles } from './earlier_files'

const day = 24 * 3_600_000

test('a release brings the files of earlier ones along, for weeks after each was replaced', () => {
  const folder = mkdtempSync(join(tmpdir(), 'releases-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  let last: string | undefined
  const release = (name: string, days: number, ...files: string[]) => {
    const made = join(folder, name)
    mkdirSync(join(made, 'assets'), { recursive: true })
    for (const file of files) writeFileSync(join(made, 'assets', file), name)
    const list = { files: files.map(file => ({ path: `/assets/${file}` })), rareFiles: [] }
    writeFileSync(join(made, 'release_files.json'), JSON.stringify(list))
    if (last) keepEarlierFiles(last, made, Date.now() + days * day)
    last = made
    return readdirSync(join(made, 'assets')).join(' ')
  }
  release('first', 0, 'a', 'shared')
  expect(release('after a year', 365, 'b', 'shared')).toBe('a b shared')
  expect(release('some weeks later', 400, 'c')).toBe('a b c shared')
  expect(release('two months later', 430, 'd')).toBe('b c d shared')
})
