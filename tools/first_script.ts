import type { Plugin } from 'vite'
import { assignedLater } from './assigned_later.ts'

/**
 * Browsers keep what they have compiled of a classic script, and compile modules anew at every start. So the app's first
 * file is a classic script, and a module in its place hands out what it exports to the others. It does so once: the build
 * fails if a function assigns anew what is exported.
 */
export function firstScript(): Plugin {
  return {
    name: 'first-script',
    apply: 'build',
    enforce: 'post',
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        const entry = Object.values(bundle).find(each => each.type === 'chunk' && each.isEntry)
        const page = bundle['index.html']
        if (entry?.type !== 'chunk' || page?.type !== 'asset') return this.error('No first file')
        const names: string[] = []

        /** A module as an expression, which gives its exports. */
        const run = (file: string): string => {
          const chunk = bundle[file]
          if (chunk?.type !== 'chunk') return this.error(`No file ${file}`)
          let { code } = chunk
          let exports = ''
          const script = this.parse(code)
          const changing = assignedLater(script)
          for (const node of script.body.toReversed()) {
            let instead: string
            if (node.type === 'ImportDeclaration') {
              const pairs = node.specifiers.map(each => {
                if (each.type !== 'ImportSpecifier') return this.error('Unknown import')
                return `${nameOf(each.imported)}:${each.local.name}`
              })
              instead = `const{${pairs}}=${run(`assets/${node.source.value.replace('./', '')}`)};`
            } else if (node.type === 'ExportNamedDeclaration') {
              for (const { local } of node.specifiers) {
                const at = changing.get(nameOf(local))
                if (at === undefined) continue
                const place = chunk.code.slice(Math.max(0, at - 80), at + 80)
                this.error(`Other files would keep the first value of what is assigned here:\n${place}`)
              }
              exports = `return{${node.specifiers.map(each => `${nameOf(each.exported)}:${nameOf(each.local)}`)}}`
              if (chunk === entry) names.push(...node.specifiers.map(each => nameOf(each.exported)))
              instead = ''
            } else continue
            code = code.slice(0, node.start) + instead + code.slice(node.end)
          }
          return `(()=>{"use strict";${code}\n${exports}})()`
        }

        const script = run(entry.fileName).replaceAll('import.meta', 'firstFile')
        const fileName = entry.fileName.replace('index-', 'start-')
        // The comment tells the browser to compile everything while it loads: nearly all of it runs at the start.
        const source = `//# allFunctionsCalledOnLoad
const firstFile={url:document.currentScript.src};firstFile.exports=${script}`
        this.emitFile({ type: 'asset', fileName, source })
        if (entry.map) {
          // All that was added stands above the code, but for the line of its exports.
          const added = linesOf(source) - linesOf(entry.code) - 1
          const map = { ...entry.map, mappings: ';'.repeat(added) + entry.map.mappings }
          this.emitFile({ type: 'asset', fileName: `${fileName}.map`, source: JSON.stringify(map) })
        }
        entry.code = `const{${names.map((name, i) => `${name}:_${i}`)}}=firstFile.exports;export{${names.map((name, i) => `_${i} as ${name}`)}}`
        page.source = String(page.source)
          .replace(/<script type="module"[^>]*>/, `<script defer src="/${fileName}">`)
          .replace(/ *<link rel="modulepreload"[^>]*>\n/g, '')
      },
    },
  }
}

const linesOf = (code: string) => code.split('\n').length

const nameOf = (node: { name?: string; value?: unknown }) => node.name ?? JSON.stringify(node.value)
