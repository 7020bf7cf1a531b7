// The engines beside Chromium that a member may hold in hand: the journey through them needs their programs.
import { fail, installOnDebian, onPath } from './setup.mjs'

const engines = {
  webkit: { title: 'WebKit', programs: ['WebKitWebDriver', 'Xvfb'], packages: ['webkit2gtk-driver', 'xvfb'] },
  firefox: { title: 'Firefox', programs: ['firefox-esr'], packages: ['firefox-esr'] },
}

const isPresent = name =>
  (name === 'firefox' && process.env.FIREFOX) || engines[name].programs.every(each => onPath(each))

/** The names of the engines. Installs what is missing on Debian; elsewhere one may be left out, but never in CI. */
export function findEngines() {
  const names = Object.keys(engines)
  const missing = names.filter(name => !isPresent(name))
  if (missing.length)
    installOnDebian(
      missing.map(name => engines[name].title).join(' and '),
      missing.flatMap(name => engines[name].packages),
    )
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
