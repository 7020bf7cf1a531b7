import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'
import { namedFiles } from './named_files.ts'
import { rarePages } from './rare_pages.ts'

/**
 * Files that a start without a network can do without: fonts of other languages, rare emoji, what only iPhones
 * need while they send a photo, what makes videos smaller, and the pictures and films behind profiles.
 */
const rare = [
  /emoji-[1-9]-.*\.woff2$/,
  /-(latin-ext|cyrillic-ext|math|symbols|vietnamese)-.*\.woff2$/,
  /\/webp/,
  /\/film_worker/,
  /\/mediabunny/,
  /\.webp$/,
  /\.mp4$/,
]
/** Modules that, like rare pages, are loaded for few members. No phone copies them ahead, nor what only they need. */
const rareParts = [
  /\/own_stream_window\./,
  /\/watched_stream_window\./,
  /\/room_live_media\./,
  /\/livekit\/media_room\./,
  /\/playlist_loader\./,
]

const rareModules = new Set<string>()

/** The worker belongs to no build: the browser renews it by itself. */
const worker = '/service_worker.js'

const digestOf = (content: Buffer | string) => createHash('sha256').update(content).digest('hex')

/**
 * Makes the build a release, from which phones update themselves: the page says which build it is, `release_files.json`
 * lists its files, and `release.json` proves the list.
 */
export function release(): Plugin {
  let { version, build } = JSON.parse(readFileSync('package.json', 'utf8'))
  let before: { code?: string; versionCode?: number } = {}
  let code: string | undefined
  return {
    name: 'release',
    configResolved({ build: { outDir } }) {
      const last = join(outDir, 'release.json')
      if (existsSync(last)) before = JSON.parse(readFileSync(last, 'utf8'))
    },
    transformIndexHtml(page, { bundle = {} }) {
      // For `npm start`, changed code must be a newer build, or phones that were here before would not take it. The
      // names of files tell whether their content has changed.
      if (process.env.LOCAL_BUILD) {
        code = digestOf([page, ...Object.keys(bundle).sort()].join())
        build = before.code === code ? before.versionCode : Math.floor(Date.now() / 1000)
        version = version.replace(/\d+$/, build)
      }
      // A build of the same code under another number differs in this line alone.
      return [{ tag: 'meta', attrs: { name: 'build', content: `${version}+${build}` }, injectTo: 'head' }]
    },
    async buildEnd() {
      const all = Array.from(this.getModuleIds(), id => this.getModuleInfo(id)!)
      const loadedLater = all.flatMap(({ dynamicallyImportedIds }) => dynamicallyImportedIds)
      const forFew = new Set([...namedFiles(loadedLater, rareParts), ...(await rarePages(this))])
      const common = new Set(all.filter(({ isEntry }) => isEntry).map(({ id }) => id))
      // A loop over a set also visits what is added meanwhile.
      for (const id of common) {
        const { importedIds, dynamicallyImportedIds } = this.getModuleInfo(id)!
        const later = dynamicallyImportedIds.filter(each => !forFew.has(each))
        for (const each of [...importedIds, ...later]) common.add(each)
      }
      for (const { id } of all) if (!common.has(id)) rareModules.add(id)
    },
    writeBundle({ dir }, bundle) {
      const chunks = Object.values(bundle).filter(file => file.type === 'chunk')
      // The list of all icons counts as needed by everybody, though some icons are only on rare screens.
      const isRareOrIcon = (id: string) => rareModules.has(id) || id.includes('/lucide-react/')
      const rareChunks = chunks.filter(
        ({ moduleIds }) => moduleIds.some(id => rareModules.has(id)) && moduleIds.every(isRareOrIcon),
      )
      const rareFiles = new Set(
        rareChunks.flatMap(chunk => [chunk.fileName, ...(chunk.viteMetadata?.importedCss ?? [])]),
      )
      const all = readdirSync(dir!, { recursive: true, withFileTypes: true })
        .filter(entry => entry.isFile())
        .map(entry => join(entry.parentPath, entry.name).slice(dir!.length).replaceAll('\\', '/'))
        .filter(path => path !== worker && !path.startsWith('/release'))
        .sort()
        .map(path => {
          const content = readFileSync(join(dir!, path))
          return { path, size: content.length, sha256: digestOf(content) }
        })
      const named = namedFiles(
        all.map(({ path }) => path),
        rare,
      )
      const isRare = ({ path }: { path: string }) => named.has(path) || rareFiles.has(path.slice(1))
      const files = all.filter(file => !isRare(file))
      const list = JSON.stringify({ files, rareFiles: all.filter(isRare) })
      writeFileSync(join(dir!, 'release_files.json'), list)
      const manifest = {
        versionCode: build,
        versionName: version,
        url: 'release_files.json',
        size: files.reduce((sum, { size }) => sum + size, 0),
        sha256: digestOf(list),
        ...(code !== undefined && { code }),
      }
      writeFileSync(join(dir!, 'release.json'), JSON.stringify(manifest))
    },
  }
}
