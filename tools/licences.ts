import { readdirSync, readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

/** Gives the app the licences of the packages that it is made of, as `virtual:licences`. */
export function licences(): Plugin {
  const name = 'virtual:licences'
  return {
    name: 'licences',
    resolveId: source => (source === name ? `\0${name}` : undefined),
    load: id => (id === `\0${name}` ? `export default ${JSON.stringify(collect())}` : undefined),
  }
}

function collect() {
  const lock: { packages: Record<string, { dev?: true; devOptional?: true }> } = JSON.parse(
    readFileSync('package-lock.json', 'utf8'),
  )
  // Packages of one project often share a text.
  const names = new Map<string, string[]>()
  for (const [folder, { dev, devOptional }] of Object.entries(lock.packages)) {
    if (!folder || dev || devOptional) continue
    const text = licenceIn(folder)
    names.set(text, [...(names.get(text) ?? []), folder.replace(/^.*node_modules\//, '')])
  }
  return [...names].map(([text, components]) => ({ components: components.join(', '), text }))
}

function licenceIn(folder: string) {
  const files = readdirSync(folder).filter(file => /^(licen[cs]e|copying|notice)/i.test(file))
  if (files.length === 0) throw new Error(`${folder} has no licence to show`)
  return files.map(file => forPhones(readFileSync(`${folder}/${file}`, 'utf8'))).join('\n\n')
}

/** Without what fits a text to a terminal: lines broken at 80 letters, indented or ruled. */
const forPhones = (text: string) =>
  text
    .replaceAll('\r', '')
    .replace(/^[ \t]+|[ \t]+$|^\W{5,}$/gm, '')
    .replace(/(?<=.{50})\n(?=.)/g, ' ')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
