import type { Plugin } from 'vite'
import { namedFiles } from './named_files.ts'

/** The two tabs that are opened at almost every start. */
const tabs = [/\/home_screen\.tsx$/, /\/reels_screen\.tsx$/]
/** The screens for newcomers, who need them before any tab. */
const welcome = [/\/features\/auth\/.*_screen\.tsx$/]
/** What is loaded after the first screen, whichever tab that is. */
const news = [/\/start_announcers\.tsx?$/, /\/outbox\/sending\.ts$/]

/**
 * Modules that the first tabs share with other screens. Each set of sharers would have a file of its own, 70 for "Home"
 * alone, and a phone works longer on asking for them than on running them.
 */
export const tabModules = new Set<string>()
/** Modules that announce news: those that only they need, and those that the tabs need as well. */
export const newsModules = new Set<string>()
export const sharedModules = new Set<string>()
/** Modules that the tabs share with the screens for newcomers, and not with what is loaded later. */
export const commonModules = new Set<string>()

export function tabFiles(): Plugin {
  return {
    name: 'tab-files',
    apply: 'build',
    buildEnd() {
      const neededBy = (roots: readonly RegExp[]) => {
        const needed = namedFiles(this.getModuleIds(), roots)
        // A loop over a set also visits what is added meanwhile. The list of all icons needs none of the modules here.
        for (const id of needed)
          if (!id.includes('lucide-react'))
            for (const each of this.getModuleInfo(id)!.importedIds) needed.add(each)
        return needed
      }
      const [byNewcomers, byTabs, byNews] = [neededBy(welcome), neededBy(tabs), neededBy(news)]
      for (const id of byTabs) {
        if (!byNewcomers.has(id)) (byNews.has(id) ? sharedModules : tabModules).add(id)
        else if (!byNews.has(id)) commonModules.add(id)
      }
      for (const id of byNews) if (!byNewcomers.has(id) && !byTabs.has(id)) newsModules.add(id)
    },
  }
}
