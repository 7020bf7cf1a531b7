/*
 * Finds the modules that rare routes import dynamically, by searching the syntax tree of each
 * route file in the build for `screen(` calls and comparing their source text. It reads the
 * build's module list, so the modules have to be loaded before it is called.
 */
import type { Rolldown } from 'vite'
import { childrenOf, type Node } from './assigned_later.ts'

/** What is loaded only for pages that their routes call `isRare`. */
export async function rarePages(build: Rolldown.PluginContext): Promise<string[]> {
  const found: string[] = []
  for (const file of build.getModuleIds()) {
    if (!/_routes\.tsx?$/.test(file)) continue
    const code = build.getModuleInfo(file)!.code!
    const textOf = ({ start, end }: Node) => code.slice(start, end)
    const all = everythingIn(build.parse(code))
    /** Several routes may take the same options from a variable: `...forStaff`. */
    const shared = (name: string) =>
      all
        .filter(each => each.type === 'VariableDeclarator' && textOf(each).startsWith(`${name} `))
        .map(textOf)

    for (const route of all) {
      if (route.type !== 'CallExpression' || !textOf(route).startsWith('screen(')) continue
      // The text of the call, and of the variables it spreads: with `...forStaff` in the call, an
      // `isRare: true` in the declaration of `forStaff` counts too. Spreads inside that
      // declaration are not followed.
      const said = [
        textOf(route),
        ...Array.from(textOf(route).matchAll(/\.\.\.(\w+)/g), ([, name]) => shared(name!)),
      ]
      if (!said.join().includes('isRare: true')) continue
      for (const each of everythingIn(route))
        if (each.type === 'ImportExpression') {
          const path = (each.source as { value: string }).value
          // The path is written relative to the route file, so that file is passed as the
          // importer; the result is the module's id in the build.
          found.push((await build.resolve(path, file))!.id)
        }
    }
  }
  if (found.length === 0) throw new Error('No route says isRare: are they written in another way?')
  return found
}

const everythingIn = (node: object): Node[] => childrenOf(node).flatMap(each => [each, ...everythingIn(each)])
