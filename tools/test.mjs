// Everything that a change must pass. The quick checks run side by side, the journeys alone after them.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { findChromium, installPackages, root, run } from './setup.mjs'

installPackages()
const chromium = findChromium()
const counts = { passed: 0, failed: 0, skipped: 0 }
let isGood = true

const check = async (title, name, args, options) => {
  const started = Date.now()
  const { ok, output } = await run(name, args, options)
  isGood &&= ok
  console.log(`${ok ? '✓' : '✗'} ${title} (${((Date.now() - started) / 1000).toFixed(1)} s)`)
  if (!ok) console.log(output)
}

const logic = join(root, '.cache/logic.json')
const journeys = join(root, '.cache/journeys.json')

await Promise.all([
  check('types', 'tsc', []),
  check('format, lint and the rules of the rooms', 'biome', ['check', '--error-on-warnings', '.']),
  check('nothing unused', 'knip', []),
  check('logic', 'vitest', ['run', '--reporter=default', '--reporter=json', `--outputFile=${logic}`]),
  check('build', 'vite', ['build', '--logLevel', 'warn']),
])
count(logic, report => [report.numPassedTests, report.numFailedTests, report.numPendingTests])

await check('journeys', 'playwright', ['test'], {
  env: { CHROMIUM: chromium, PLAYWRIGHT_JSON_OUTPUT_NAME: journeys },
})
count(journeys, ({ suites, stats }) => {
  for (const { title, failure } of failedAtFirst(suites))
    console.log(`! failed at first: ${title}\n${failure}`)
  return [stats.expected + stats.flaky, stats.unexpected, stats.skipped]
})

console.log(`\n${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`)
process.exit(isGood ? 0 : 1)

function failedAtFirst(suites) {
  return suites.flatMap(({ specs = [], suites: inner = [] }) => [
    ...specs.flatMap(({ title, tests }) =>
      tests
        .filter(({ status }) => status === 'flaky')
        .map(({ results }) => ({ title, failure: results[0].error?.message })),
    ),
    ...failedAtFirst(inner),
  ])
}

function count(file, read) {
  try {
    const [passed, failed, skipped] = read(JSON.parse(readFileSync(file, 'utf8')))
    counts.passed += passed
    counts.failed += failed
    counts.skipped += skipped
  } catch {
    isGood = false
    console.log(`No report at ${file.slice(root.length)}: the tests did not run.`)
  }
}
