// The engines beside Chromium that a member may hold in hand: the journey through them needs their programs.
import { spawnSync } from 'node:child_process'
import { fail, onPath } from './setup.mjs'

const engines = {
  webkit: { title: 'WebKit', programs: ['WebKitWebDriver', 'Xvfb'], packages: ['webkit2gtk-driver', 'xvfb'] },
  firefox: { title: 'Firefox', programs: ['firefox-esr'], packages: ['firefox-esr'] },
}

const isPresent = name =>
  (name === 'firefox' && process.env.FIREFOX) || engines[name].programs.every(each => onPath(each))

/** Their names. Installs what is missing on Debian; elsewhere one may be left out, but never in CI. */
export function findEngines() {
  const names = Object.keys(engines)
  const missing = names.filter(name => !isPresent(name))
  if (missing.length && process.getuid?.() === 0 && onPath('apt-get')) {
    console.log(`Installing ${missing.map(name => engines[name].title).join(' and ')}…`)
    const quiet = { stdio: 'ignore', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
    spawnSync('apt-get', ['update'], quiet)
    spawnSync('apt-get', ['install', '-y', ...missing.flatMap(name => engines[name].packages)], quiet)
  }
  const absent = names.filter(name => !isPresent(name))
  if (absent.length) {
    const needed = absent.map(
      name => `${engines[name].title} (Debian: apt-get install ${engines[name].packages.join(' ')})`,
    )
    const sentence = `Not tried, because it is not installed: ${needed.join(', ')}`
    if (process.env.CI) fail(sentence)
    console.log(sentence)
  }
  return names.filter(isPresent)
}
