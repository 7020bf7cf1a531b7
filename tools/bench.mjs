// Figures side by side with a peer, each in one run: `npm run bench`, or `npm run bench container` for one.
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { fail, findChromium, installPackages, root, run } from './setup.mjs'

/** The longest that one file may take. Its own waits end sooner, and say what they missed. */
const minutes = 10

installPackages()
const env = { CHROMIUM: findChromium() }
const build = await run('vite', ['build', '--logLevel', 'warn'])
if (!build.ok) fail(build.output)

const wanted = process.argv.slice(2)
const all = readdirSync(join(root, 'bench'))
  .filter(file => file.endsWith('.ts'))
  .map(file => file.slice(0, -3))
const missed = []
for (const name of wanted.length ? wanted : all) {
  const { ok } = await run('tsx', [`bench/${name}.ts`], { env, show: true, minutes })
  if (!ok) missed.push(name)
}
if (missed.length) fail(`Over their budget, or not measured to the end: ${missed.join(', ')}`)
