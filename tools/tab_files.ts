import type { Plugin } from 'vite'
import { namedFiles } from './named_files.ts'

/** Both are opened at almost every start. */
const tabs = [/\/home_screen\.tsx$/, /\/reels_screen\.tsx$/]
/** Newcomers have them without the tabs. */
const welcome = [/\/features\/auth\/.*_screen\.tsx$/]
/** What comes after the first screen, whichever tab that is. */
const news = [/\/start_announcers\.tsx?$/, /\/outbox\/sending\.ts$/]

/**
 * What the first tabs share with other screens. Each set of sharers would have a file of its own, 70 for "Home" alone,
 * and a phone works longer on asking for them than on running them.
 */
export const tabModules = new Set<string>()
/** The same of all that announces something: alone, and together with the tabs. */
export const newsModules = new Set<string>()
export const sharedModules = new Set<string>()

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
      const [byNewcomers, byTabs, byNews] = [neededBy(welcome), neededBy(tabs), neededBy(news)]
      for (const id of byTabs) if (!byNewcomers.has(id)) (byNews.has(id) ? sharedModules : tabModules).add(id)
      for (const id of byNews) if (!byNewcomers.has(id) && !byTabs.has(id)) newsModules.add(id)
    },
  }
}
