// Runs before each file of logic tests, and says which courses its random ones play.
import fc from 'fast-check'
import { beforeAll, type RunnerTask, type RunnerTestCase } from 'vitest'
import { repeat, rounds } from './courses'

fc.configureGlobal(repeat ? { ...repeat, endOnFailure: true } : rounds ? {} : { seed: 1 })

// biome-ignore lint/correctness/noEmptyPattern: Vitest wants the fixtures first.
beforeAll(({}, { tasks }) => {
  for (const each of testsOf(tasks)) each.repeats = (rounds ?? 1) - 1
})

const testsOf = (tasks: readonly RunnerTask[]): RunnerTestCase[] =>
  tasks.flatMap(each => (each.type === 'suite' ? testsOf(each.tasks) : each))
