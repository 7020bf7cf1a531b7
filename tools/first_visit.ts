import { brotliCompressSync, constants } from 'node:zlib'
import type { Plugin } from 'vite'

/** KiB of scripts, as they travel. Whoever comes by a link on a slow line waits for them. */
const budget = 130

/** Where a piece of the first visit comes from: a package, or a folder of ours. */
const originOf = (module: string) =>
  /node_modules\/((?:@[^/]+\/)?[^/]+)/.exec(module)?.[1] ??
  /\/(src\/(?:[^/]+\/){1,2})/.exec(module)?.[1] ??
  'others'

/** A build whose first page loads too much fails, and says what is in it. */
export function firstVisit(): Plugin {
  return {
    name: 'first-visit',
    apply: 'build',
    enforce: 'post',
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        const first = new Set<string>()
        const add = (file: string) => {
          const chunk = bundle[file]
          if (chunk?.type !== 'chunk' || first.has(file)) return
          first.add(file)
          chunk.imports.forEach(add)
        }
        for (const chunk of Object.values(bundle))
          if (chunk.type === 'chunk' && chunk.isEntry && chunk.name === 'index') add(chunk.fileName)

        const params = { [constants.BROTLI_PARAM_QUALITY]: 5 }
        let size = 0
        const origins = new Map<string, number>()
        for (const file of first) {
          const chunk = bundle[file]
          if (chunk?.type !== 'chunk') continue
          size += brotliCompressSync(chunk.code, { params }).length / 1024
          for (const [module, { renderedLength }] of Object.entries(chunk.modules))
            origins.set(originOf(module), (origins.get(originOf(module)) ?? 0) + renderedLength)
        }
        if (process.env.SIZES || size > budget) {
          const biggest = [...origins].sort(([, a], [, b]) => b - a).slice(0, 15)
          const list = biggest.map(([origin, length]) => `  ${Math.round(length / 1024)} KiB ${origin}`)
          const sentence = `The first visit loads ${size.toFixed(1)} KiB of scripts; ${budget} are allowed. Before squeezing:`
          const message = [sentence, ...list].join('\n')
          if (size > budget) this.error(message)
          console.log(message)
        }
      },
    },
  }
}
