// `dist`, for a real server. Phones know a build by its number, so other code must come under a higher one.
import { existsSync, readFileSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { fail, installPackages, root, run } from './setup.mjs'

installPackages()
const made = join(root, '.cache/release')
const dist = join(root, 'dist')
const build = await run('vite', ['build', '--logLevel', 'warn', '--outDir', made])
if (!build.ok) fail(build.output)

const releaseIn = folder => JSON.parse(readFileSync(join(folder, 'release.json'), 'utf8'))
if (existsSync(join(dist, 'release.json'))) {
  const [before, now] = [releaseIn(dist), releaseIn(made)]
  if (now.sha256 !== before.sha256 && now.versionCode <= before.versionCode)
    fail(`dist holds build ${before.versionCode}, and this is other code as build ${now.versionCode}: phones that have the first would never take it.
Raise "version" and "build" in package.json. If nobody was given what lies in dist, remove it instead.`)
  // Only now the packages are certain to be there.
  const { tsImport } = await import('tsx/esm/api')
  const { keepEarlierFiles } = await tsImport('./earlier_files.ts', import.meta.url)
  keepEarlierFiles(dist, made)
}
rmSync(dist, { recursive: true, force: true })
renameSync(made, dist)
