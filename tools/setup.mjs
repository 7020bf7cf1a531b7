// What `npm start` and `npm test` need on a fresh machine. Plain Node: it runs before anything is installed.
import { spawn, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { accessSync, constants, existsSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

/** Installs what the lock file names, when that is missing or was changed since. */
export function installPackages() {
  const stamp = join(root, 'node_modules/.tavo-lock')
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return
  console.log('Installing packages…')
  // npm would warn of a package that wants a newer Node, though only browsers run it.
  const install = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: ['ignore', 'ignore', 'inherit'],
  })
  if (install.status !== 0) fail('The packages could not be installed: see the lines above.')
  writeFileSync(stamp, wanted)
}

/**
 * The browser for journeys and figures: the setting CHROMIUM, one on PATH, or Debian's package. The small shell, which
 * draws no windows, does journeys for a quarter less work.
 */
export function findChromium({ isShellEnough = false } = {}) {
  const shell = 'chromium-headless-shell'
  return (
    process.env.CHROMIUM ??
    (isShellEnough ? (onPath(shell) ?? installOnDebian('Chromium', [shell], shell)) : undefined) ??
    onPath('chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable') ??
    installOnDebian('Chromium', ['chromium'], 'chromium') ??
    fail('Install Chromium (Debian: apt-get install chromium), or set CHROMIUM to the path of its program.')
  )
}

/** Installs Debian packages, where that is possible. Returns where the first of `programs` lies then. */
export function installOnDebian(title, packages, ...programs) {
  if (process.getuid?.() !== 0 || !onPath('apt-get')) return
  console.log(`Installing ${title}…`)
  const quiet = { stdio: 'ignore', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
  spawnSync('apt-get', ['update'], quiet)
  spawnSync('apt-get', ['install', '-y', ...packages], quiet)
  return onPath(...programs)
}

export function onPath(...names) {
  for (const name of names)
    for (const folder of (process.env.PATH ?? '').split(delimiter)) {
      const file = join(folder, name)
      try {
        accessSync(file, constants.X_OK)
        return file
      } catch {
        // Not in this folder.
      }
    }
}

/** Runs a program of node_modules, so many minutes at most; settles with what it printed and whether it went well. */
export function run(name, args, { env, show = false, minutes } = {}) {
  return new Promise(settle => {
    const child = spawn(join(root, 'node_modules/.bin', name), args, {
      cwd: root,
      env: { ...process.env, ...env },
      stdio: ['ignore', show ? 'inherit' : 'pipe', show ? 'inherit' : 'pipe'],
    })
    let output = ''
    child.stdout?.on('data', text => (output += text))
    child.stderr?.on('data', text => (output += text))
    const limit = minutes && setTimeout(() => child.kill(), minutes * 60_000)
    child.on('close', status => {
      clearTimeout(limit)
      settle({ ok: status === 0, output })
    })
  })
}

export function fail(sentence) {
  console.error(sentence)
  process.exit(1)
}
