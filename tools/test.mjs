// Everything that a change must pass: the quick checks side by side, and the journeys alone after them.
// `npm test people` runs only the logic tests and journeys whose files are named so, and looks for nothing unused.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { stripVTControlCharacters } from 'node:util'
import { findEngines } from './engines.mjs'
import { findChromium, installPackages, root, run } from './setup.mjs'

// This comes first because `run` starts its programs from `node_modules/.bin`.
installPackages()
const chromium = findChromium({ isShellEnough: true })
const engines = findEngines().join(' ')
const counts = { passed: 0, failed: 0, skipped: 0 }
let isGood = true

/**
 * A failed check resolves like a good one, so `Promise.all` waits for the others too. `isGood` can
 * only fall: once false, no later success raises it again. Output is held back until the end and
 * printed only on failure, so checks running together don't mix their lines.
 */
const check = async (title, name, args, options) => {
  const started = Date.now()
  const { ok, output } = await run(name, args, options)
  isGood &&= ok
  console.log(`${ok ? '✓' : '✗'} ${title} (${((Date.now() - started) / 1000).toFixed(1)} s)`)
  if (!ok) console.log(output)
}

const logic = join(root, '.cache/logic.json')
const journeys = join(root, '.cache/journeys.json')

const wanted = process.argv.slice(2)
/**
 * A function, as `check` starts its program the moment it is called.
 */
const build = () => check('build, and the size of the first visit', 'vite', ['build', '--logLevel', 'warn'])
const testLogic = () =>
  check('logic', 'vitest', [
    'run',
    ...wanted,
    '--passWithNoTests',
    '--reporter=default',
    '--reporter=json',
    `--outputFile=${logic}`,
  ])

// The journeys need this wait as well: they use the app that `build` leaves in `.cache/app`.
await Promise.all([
  check('types', 'tsc', []),
  check('format and lint', 'biome', ['check', '--error-on-warnings', '.']),
  ...(wanted.length > 0 ? [] : [check('nothing unused', 'knip', [])]),
  testLogic(),
  build(),
])
count(logic, report => [report.numPassedTests, report.numFailedTests, report.numPendingTests])

// What fails is tried once more after all others: no change should wait for a busy machine.
await check('journeys', 'playwright', ['test', ...wanted, '--pass-with-no-tests', '--retries=1'], {
  env: { CHROMIUM: chromium, ENGINES: engines, PLAYWRIGHT_JSON_OUTPUT_NAME: journeys },
})
// A flaky journey counts as passed: 10 expected and 1 flaky give 11, and the run can still
// succeed.
count(journeys, ({ stats, suites }) => {
  for (const { file, title, error } of unsteady(suites))
    console.log(`\nUnsteady, and to be mended: ${file} › ${title}\nIt passed alone, after this:\n${error}`)
  return [stats.expected + stats.flaky, stats.unexpected, stats.skipped]
})

console.log(`\n${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`)
process.exit(isGood ? 0 : 1)

/**
 * Suites nest, so this calls itself and falls back to an empty list where there are none inside. A
 * flaky test failed first and passed on its retry, so the first of its results holds the error.
 */
function unsteady(suites) {
  return suites.flatMap(({ suites = [], specs }) => [
    ...unsteady(suites),
    ...specs.flatMap(({ file, title, tests }) =>
      tests
        .filter(each => each.status === 'flaky')
        .map(({ results: [{ error }] }) => ({
          file,
          title,
          error: stripVTControlCharacters(error?.stack ?? error?.message ?? 'no word'),
        })),
    ),
  ])
}

/**
 * `read` runs inside the `try`, so a report of unexpected shape that makes it throw is treated
 * like a missing one, before any number is added.
 */
function count(file, read) {
  try {
    const [passed, failed, skipped] = read(JSON.parse(readFileSync(file, 'utf8')))
    counts.passed += passed
    counts.failed += failed
    counts.skipped += skipped
  } catch {
    // This fails the run even if the program itself ended with status 0.
    isGood = false
    console.log(`No report at ${file.slice(root.length)}: the tests did not run.`)
  }
}
