import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

/**
 * Licences of things that bring no text along, or not their own: data and pictures of others, and a few packages. Each
 * file is named after the thing.
 */
const ownFolder = 'tools/licences'

/** Gives the app the licences of everything of others that it is made of, as `virtual:licences`. */
export function licences(): Plugin {
  const name = 'virtual:licences'
  return {
    name: 'licences',
    resolveId: source => (source === name ? `\0${name}` : undefined),
    load: id => (id === `\0${name}` ? `export default ${JSON.stringify(collect())}` : undefined),
  }
}

function collect() {
  // Packages of one project often share a text, which is then shown once.
  const named = new Map<string, string[]>()
  const add = (name: string, folder: string, files: string[]) => {
    const text = files.map(file => forPhones(readFileSync(join(folder, file), 'utf8'))).join('\n\n')
    named.set(text, [...(named.get(text) ?? []), name])
  }

  const own = readdirSync(ownFolder, { recursive: true, encoding: 'utf8' }).filter(file =>
    file.endsWith('.txt'),
  )
  for (const file of own) add(file.slice(0, -'.txt'.length), ownFolder, [file])
  for (const folder of shippedPackages()) {
    const name = folder.replace(/^.*node_modules\//, '')
    if (own.includes(`${name}.txt`)) continue
    const files = readdirSync(folder).filter(file => /^(licen[cs]e|copying|notice)/i.test(file))
    if (files.length === 0)
      throw new Error(`${name} brings no licence text: find it, and put it into ${ownFolder}/${name}.txt`)
    add(name, folder, files)
  }
  return [...named].map(([text, names]) => ({ components: names.join(', '), text }))
}

function shippedPackages() {
  const lock: { packages: Record<string, { dev?: true; devOptional?: true }> } = JSON.parse(
    readFileSync('package-lock.json', 'utf8'),
  )
  return Object.entries(lock.packages).flatMap(([folder, { dev, devOptional }]) =>
    folder && !dev && !devOptional && existsSync(folder) ? [folder] : [],
  )
}

/** Takes away what fits a text to a terminal: lines broken at 80 letters, indented or ruled. */
const forPhones = (text: string) =>
  text
    .replaceAll('\r', '')
    .replace(/^[ \t]+|[ \t]+$|^\W{5,}$/gm, '')
    .replace(/(?<=.{50})\n(?=.)/g, ' ')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
