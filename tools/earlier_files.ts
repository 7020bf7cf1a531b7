import { cpSync, existsSync, readdirSync, readFileSync, statSync, utimesSync } from 'node:fs'
import { join } from 'node:path'

/** In milliseconds: so long after a newer one was made, phones find the parts of an earlier build that they fetch when used. */
const kept = 60 * 24 * 3_600_000

/**
 * Copies what earlier builds had below "/assets/" from the last release to the new one, whose list names none of it. The
 * time of a file tells since when no release has it.
 */
export function keepEarlierFiles(last: string, made: string, now = Date.now()) {
  const { files, rareFiles }: Record<string, { path: string }[]> = JSON.parse(
    readFileSync(join(last, 'release_files.json'), 'utf8'),
  )
  const listed = new Set([...files!, ...rareFiles!].map(({ path }) => path))
  for (const name of readdirSync(join(last, 'assets'))) {
    const from = join(last, 'assets', name)
    const to = join(made, 'assets', name)
    if (existsSync(to)) continue
    const isNewlyGone = listed.has(`/assets/${name}`)
    if (!isNewlyGone && now - statSync(from).mtimeMs > kept) continue
    cpSync(from, to, { preserveTimestamps: true })
    if (isNewlyGone) utimesSync(to, now / 1000, now / 1000)
  }
}
