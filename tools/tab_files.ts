import type { Plugin } from 'vite'
import { namedFiles } from './named_files.ts'

/** Both are opened at almost every start. */
const tabs = [/\/home_screen\.tsx$/, /\/reels_screen\.tsx$/]
/** They come without the tabs: to newcomers, and to whoever only looks at the first screen. */
const others = [/\/features\/auth\/.*_screen\.tsx$/, /\/start_announcers\.tsx?$/, /\/outbox\/sending\.ts$/]

/**
 * What the first tabs share with other screens. Each set of sharers would have a file of its own, 70 for "Home" alone,
 * and a phone works longer on asking for them than on running them.
 */
export const tabModules = new Set<string>()

export function tabFiles(): Plugin {
  return {
    name: 'tab-files',
    apply: 'build',
    buildEnd() {
      const neededBy = (roots: readonly RegExp[]) => {
        const needed = namedFiles(this.getModuleIds(), roots)
        // A set also gives what is added on the way. The list of all icons needs none of them.
        for (const id of needed)
          if (!id.includes('lucide-react'))
            for (const each of this.getModuleInfo(id)!.importedIds) needed.add(each)
        return needed
      }
      const elsewhere = neededBy(others)
      for (const id of neededBy(tabs)) if (!elsewhere.has(id)) tabModules.add(id)
    },
  }
}
