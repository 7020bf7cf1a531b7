/*
 * Keeps each file as a blob in a map under its whole path, and notes in a second map. Directories
 * are not stored but read off the paths, so they vanish with their last entry. The order of the
 * map stands for age, which `keepNewest` relies on. Some methods call others through `this`, so
 * they must be called on the object.
 */
import type { Content, Files } from './files'

/**
 * A blob takes a copy of the bytes, so a caller who changes the array later does not change the
 * file.
 */
const copyOf = (content: Content) =>
  new Blob([content], { type: content instanceof Blob ? content.type : '' })

/** Files that are gone with the page: for tests, and for what is kept while nobody is signed in. */
export function memoryFiles(): Files {
  // In the order in which they were written, the last one last.
  const files = new Map<string, Blob>()
  const notes = new Map<string, string>()
  // Paths as seen from the directory: of "a/b/c", "b/c" is below "a".
  const below = (directory: string, entries: ReadonlyMap<string, unknown> = files) =>
    [...entries.keys()]
      .filter(path => path.startsWith(`${directory}/`))
      .map(path => path.slice(directory.length + 1))
  const list = (directory: string) => below(directory).filter(path => !path.includes('/'))

  return {
    async read(path) {
      const file = files.get(path)
      return file && new Uint8Array(await file.arrayBuffer())
    },
    async readAll(directory, names) {
      const all = names.map(async name => [name, await this.read(`${directory}/${name}`)] as const)
      return new Map((await Promise.all(all)).flatMap(([name, bytes]) => (bytes ? [[name, bytes]] : [])))
    },
    async open(path) {
      return files.get(path)
    },
    async write(path, content) {
      // Setting a key that is there already would leave it at its old place, and the file would
      // count as old.
      files.delete(path)
      files.set(path, copyOf(content))
    },
    async create(path, content) {
      if (files.has(path)) return false
      files.set(path, copyOf(content))
      return true
    },
    async writeAll(directory, contents) {
      for (const [name, content] of contents) await this.write(`${directory}/${name}`, content)
    },
    async remove(path) {
      files.delete(path)
    },
    async list(directory) {
      return list(directory)
    },
    async directories(directory) {
      // "b/c" yields "b", while a plain "x" is a file and yields nothing.
      const deeper = [...below(directory), ...below(directory, notes)].filter(path => path.includes('/'))
      return [...new Set(deeper.map(path => path.slice(0, path.indexOf('/'))))]
    },
    async removeDirectory(directory) {
      for (const path of below(directory)) files.delete(`${directory}/${path}`)
      for (const path of below(directory, notes)) notes.delete(`${directory}/${path}`)
    },
    async keepNewest(directory, count) {
      // With x, y and z written in this order and a count of 1, z stays while y and x go.
      for (const name of list(directory).toReversed().slice(count)) files.delete(`${directory}/${name}`)
    },
    note(path, words) {
      if (words === undefined) notes.delete(path)
      else notes.set(path, words)
    },
    noted: path => notes.get(path),
  }
}
