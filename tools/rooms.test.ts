/*
 * Checks the architecture by reading the source as text: which layer may import which, that
 * features form no circles, and two habits of writing. The list of files is gathered once, when
 * this module loads, and all tests share it. `importsOf` turns the import paths of a file into
 * names from that list, and the border and circle tests judge those pairs by regular expressions.
 * Each test collects the offenders and expects an empty list, so a failure names all of them at
 * once.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'

/** A part of the code, and what its files may import. A file belongs to the first room that fits. */
interface Room {
  readonly files: RegExp
  readonly may: readonly RegExp[]
  readonly because: string
}

const platform = /^src\/platform\//
const core = /^src\/core\//
const kit = /^src\/app\/(widgets|theme)\//
/**
 * One or two folders may stand before the layer, as in `features/a/domain/` and
 * `features/a/b/domain/`. The pattern is not tied to one feature, so a domain may import the
 * domain of another.
 */
const domain = /^src\/features\/(?:\w+\/){1,2}domain\//
const data = /^src\/features\/(?:\w+\/){1,2}data\//
const presentation = /^src\/features\/((?:\w+\/){1,2}presentation|media\/(playback|editor))\//
const locations = /^src\/features\/\w+\/\w+_locations\.ts$/
const routes = /^src\/features\/\w+\/\w+_routes\.tsx?$/

/**
 * A room may import from itself just where its own pattern stands in `may`. Routes leave theirs
 * out, so one route file cannot import another.
 */
const rooms: readonly Room[] = [
  { files: platform, may: [platform], because: 'platform stands on packages and the browser alone' },
  { files: core, may: [core, platform], because: 'core stands on platform' },
  { files: kit, may: [kit, core, platform], because: 'the kit stands on core and platform' },
  { files: domain, may: [domain, core, platform], because: 'a domain stands on core and other domains' },
  { files: data, may: [data, domain, core, platform], because: 'data knows no views and no controllers' },
  {
    files: locations,
    may: [locations, domain, core, platform],
    because: 'whoever names a location must not load its screen',
  },
  {
    files: presentation,
    may: [presentation, locations, data, domain, kit, core, platform],
    because: 'of the app, a feature uses the kit and the theme; its screens are reached by locations',
  },
  {
    files: routes,
    may: [presentation, locations, domain, kit, core, platform],
    because: 'routes lead to the screens of their feature',
  },
  { files: /^src\/(app|gallery)\/|^src\/[\w.]+$/, may: [/^src\//], because: 'the app knows every floor' },
  {
    files: /^service\//,
    may: [/^service\//],
    because: 'the service is written against the contract, not the app',
  },
]

const featureOf = (file: string) => /^src\/features\/(\w+)\//.exec(file)?.[1]
/** A subject of a stream has layers of its own; what all of them stand on lies beside their folders. */
const subjectOf = (file: string) =>
  /^src\/features\/(live\/.*?)(?:data|domain|presentation)\//.exec(file)?.[1]
const isScreen = (file: string) => /_screen\.tsx$/.test(file)

const files = ['src', 'service']
  .flatMap(folder =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map(file => join(folder, file)),
  )
  .filter(file => /\.tsx?$/.test(file) && !/\.(test|gallery)\.tsx?$|\/testing\//.test(file))
/**
 * Imports are looked up here, so whatever the filter above leaves out, such as tests, is also
 * ignored as a target.
 */
const known = new Set(files)

/** The files of ours that a file imports, at once or later, by whatever path it names them. */
function importsOf(file: string) {
  // Takes paths in single quotes that begin with `@/`, `./` or `../`, after `from`, `import` or
  // `import(`. Packages do not match and are left alone.
  const named = readFileSync(file, 'utf8').matchAll(/(?:\bfrom|\bimport)\s*\(?\s*'(@\/|\.\.?\/)([^']+)'/g)
  // In `src/features/a/b.ts`, the path `../c/d` becomes `src/features/c/d`; then the endings are
  // tried in turn until a known file fits. A path that fits none, such as a stylesheet, drops out
  // through the empty list.
  return Array.from(named, ([, start, path]) =>
    start === '@/' ? join('src', path!) : join(dirname(file), start!, path!),
  ).flatMap(
    path => ['', '.ts', '.tsx', '/index.ts'].map(end => path + end).find(each => known.has(each)) ?? [],
  )
}

/**
 * Undefined where no room fits: the first test reports such a file, and the second passes over it.
 */
const roomOf = (file: string) => rooms.find(each => each.files.test(file))

test('every file has a room', () => {
  expect(files.filter(file => !roomOf(file))).toEqual([])
})

test('no file reaches over the borders of its room', () => {
  const wrong = files.flatMap(file => {
    const room = roomOf(file)
    if (!room) return []
    return importsOf(file)
      .filter(
        each =>
          !room.may.some(allowed => allowed.test(each)) ||
          (isScreen(each) && featureOf(each) !== featureOf(file)),
      )
      .map(each => `${file} imports ${each}: ${room.because}`)
  })
  expect(wrong).toEqual([])
})

test.each([
  ['features', featureOf],
  ['the subjects of a stream', subjectOf],
])('%s stand on one another without circles', (_, partOf) => {
  // Any feature may name the locations of another one.
  const imports = files.flatMap(file =>
    importsOf(file)
      .filter(each => !locations.test(each))
      .map(each => ({ from: partOf(file), to: partOf(each), sentence: `${file} imports ${each}` })),
  )
  // Files outside the features have no part and drop out, as do imports within one part.
  let left = imports.filter(({ from, to }) => from && to && from !== to)
  // A feature that imports none of those that are left is in no circle.
  for (let before = 0; before !== left.length; ) {
    // With a → b and b → c, c imports nothing: the first pass drops b → c, the second a → b, and
    // nothing is left. With a → b and b → a both stay, and so does c → a, which leads into the
    // circle without being in it.
    before = left.length
    const standing = new Set(left.map(({ from }) => from))
    left = left.filter(({ to }) => standing.has(to))
  }
  expect(left.map(({ sentence }) => sentence)).toEqual([])
})

test('what changes while views watch it is made in presentation, not in data', () => {
  const makesController =
    /import [^;]*?\b(Controller|controllerProvider|controllerFamily)\b[^;]*?container\/container'/
  const wrong = files.filter(file => data.test(file) && makesController.test(readFileSync(file, 'utf8')))
  expect(wrong).toEqual([])
})

test('screens are reached by their locations, which the compiler knows, and not by texts', () => {
  // Matches a text written directly as the first argument: `nav.push('/a')` is reported,
  // `nav.push(place)` is not.
  const written = /\b(?:nav|router)\.(?:push|replace|go)(?:<.*?>)?\(\s*['"`]/
  expect(files.filter(file => !platform.test(file) && written.test(readFileSync(file, 'utf8')))).toEqual([])
})
