/*
 * Plays random steps on random graphs and compares the container with a plain model that works out
 * each value from scratch. One function, `evaluate`, serves both: in a build it looks through
 * `ref.watch`, in the model through `expected`. Builds record what they saw in `alive` and move it
 * to `ended` when disposed of, and the checks after a step use these records to find old views,
 * needless builds and things that outlive their use. Assertions inside builds and listeners arrive
 * through the observer and are thrown again from the loop.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  batch,
  Controller,
  controllerProvider,
  createScope,
  type Provider,
  provider,
  type Ref,
} from './container'

// Random graphs of numbers, with selections, failures and inputs that are only sometimes watched. After every
// step the container must agree with working everything out again, having done no more than it had to.

type Look = (node: number, modulo?: number) => number

/**
 * What a node looks at: `first` always, then `odd` or `even` by what that gave. Its inputs can
 * thus change from one build to the next.
 */
interface Formula {
  first: number
  odd: number
  even: number
  modulo: number
  refuses: number
  forgives: boolean
}

/**
 * With 3 from `first` and 4 from `odd` the sum is 7: it throws if `refuses` is 7, and gives 7 % 6
 * = 1 otherwise.
 */
function evaluate({ first, odd, even, modulo, refuses, forgives }: Formula, look: Look): number {
  const a = look(first)
  let b: number
  // Only the second look can be forgiven; a failure of `first` always goes on to whoever asked.
  try {
    b = a % 2 ? look(odd) : look(even, modulo)
  } catch (error) {
    if (!forgives) throw error
    b = 7
  }
  // The remainder is at most 10, while `refuses` goes up to 20, so many formulas never fail.
  if ((a + b) % 11 === refuses) throw new Error(`refused ${a + b}`)
  return (a + b) % 6
}

const sources = 3

const someFormulas = fc
  .array(
    fc.record({
      first: fc.nat(1000),
      odd: fc.nat(1000),
      even: fc.nat(1000),
      modulo: fc.integer({ min: 1, max: 3 }),
      refuses: fc.nat(20),
      forgives: fc.boolean(),
    }),
    { minLength: 1, maxLength: 12 },
  )
  .map(formulas =>
    formulas.map((formula, index) => {
      // A node may only look at those before it, which rules out circles. The first formula is
      // node 3 and can reach nodes 0 to 2.
      const earlier = sources + index
      const { first, odd, even } = formula
      return { ...formula, first: first % earlier, odd: odd % earlier, even: even % earlier }
    }),
  )

const step = <Name extends string, Rest extends object>(
  name: Name,
  rest: { [K in keyof Rest]: fc.Arbitrary<Rest[K]> },
) => fc.record({ name: fc.constant(name), ...rest }) as fc.Arbitrary<{ name: Name } & Rest>

const someSteps = fc.array(
  fc.oneof(
    {
      weight: 4,
      arbitrary: step('set', { numbers: fc.dictionary(fc.nat(sources - 1).map(String), fc.nat(9)) }),
    },
    { weight: 2, arbitrary: step('listen', { node: fc.nat(1000) }) },
    { weight: 1, arbitrary: step('stop', { listener: fc.nat(1000) }) },
    { weight: 1, arbitrary: step('read', { node: fc.nat(1000) }) },
    { weight: 1, arbitrary: step('invalidate', { node: fc.nat(1000) }) },
    { weight: 1, arbitrary: step('wait', {}) },
  ),
  { maxLength: 40 },
)

class Source extends Controller<number> {
  set(next: number) {
    this.state = next
  }
}

/**
 * Turns a failure into its message, so that values and failures can be compared alike; a number
 * never equals a text.
 */
function outcome(work: () => number): number | string {
  try {
    return work()
  } catch (error) {
    return (error as Error).message
  }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('agrees with working everything out again, and builds nothing twice or for nobody', () => {
  fc.assert(
    fc.property(someFormulas, someSteps, (formulas, steps) => {
      const numbers = new Array<number>(sources).fill(0)
      // Remembers nothing between calls, so it cannot be out of date. Without a modulo the
      // remainder by infinity leaves the number as it is.
      const expected: Look = (node, modulo = Number.POSITIVE_INFINITY) =>
        (node < sources ? numbers[node]! : evaluate(formulas[node - sources]!, expected)) % modulo

      // What each living build saw, and what it would see now.
      interface Input {
        saw: number | string
        now: () => number | string
      }
      const isOld = ({ saw, now }: Input) => saw !== now()
      const alive = new Map<number, Input[]>()
      const built = new Set<number>()
      const ended = new Map<number, Input[]>()
      let invalidated: number | undefined

      const controllers = numbers.map(start =>
        controllerProvider('source', () => new Source(start), { keepAlive: true }),
      )
      const nodes: Provider<number>[] = [...controllers]
      const build = (node: number, ref: Ref) => {
        expect(built, 'one change, one build').not.toContain(node)
        built.add(node)
        // A failure counts as a reason: it may have been replaced by another one like it.
        const hadReason = ended.get(node)?.some(input => isOld(input) || typeof input.saw === 'string')
        // `hadReason` is undefined when the node did not end in this step, which is fine. It is
        // false only if a build ended though none of its inputs had changed or failed.
        if (node !== invalidated) expect(hadReason, 'built for a reason').not.toBe(false)
        const inputs: Input[] = []
        alive.set(node, inputs)
        ref.onDispose(() => {
          alive.delete(node)
          ended.set(node, inputs)
        })
        return evaluate(formulas[node - sources]!, (other, modulo) => {
          const look = () =>
            modulo ? ref.watch(nodes[other]!, value => value % modulo) : ref.watch(nodes[other]!)
          const input = { saw: outcome(look), now: () => outcome(() => expected(other, modulo)) }
          expect(input.saw, 'no half-updated view').toBe(input.now())
          inputs.push(input)
          // Looks again because `outcome` has turned a failure into text, and `evaluate` must get
          // the real error to forgive it or pass it on.
          return look()
        })
      }
      for (const index of formulas.keys())
        nodes.push(provider(`node ${sources + index}`, ref => build(sources + index, ref)))

      // The container catches what builds and listeners throw, our own findings included.
      const findings: unknown[] = []
      const scope = createScope({
        // Refusals belong to the game. Any other error, a failed expectation included, is kept for
        // the loop to throw.
        observer: (_, error) => (error as Error).message.startsWith('refused') || findings.push(error),
      })

      const listeners: { node: number; known: number | undefined; calls: number; stop: () => void }[] = []
      // The formula nodes that listeners reach with the present numbers. Sources are left out,
      // since they are kept alive and never appear in `alive`.
      const neededNow = () => {
        const needed = new Set<number>()
        const need = (node: number) => {
          if (node < sources || needed.has(node)) return
          needed.add(node)
          const look: Look = (other, modulo) => {
            // Noted before the value is worked out, because a node that fails is needed too: its
            // recovery must be noticed.
            need(other)
            return expected(other, modulo)
          }
          outcome(() => evaluate(formulas[node - sources]!, look))
        }
        for (const { node } of listeners) need(node)
        return needed
      }

      for (const step of steps) {
        built.clear()
        ended.clear()
        invalidated = undefined
        for (const listener of listeners) listener.calls = 0

        if (step.name === 'set') {
          const neededBefore = neededNow()
          // Nodes that were read or left may still await their end, and a change can rebuild what
          // they use. The check for needless builds is made only when there are none.
          const someLinger = [...alive.keys()].some(node => !neededBefore.has(node))
          Object.assign(numbers, step.numbers)
          // Sets every source, also those whose number is the same, in one batch: this must count
          // as one change.
          batch(() =>
            controllers.forEach((source, node) => void scope.read(source.controller).set(numbers[node]!)),
          )
          const needed = neededNow()
          if (!someLinger)
            expect(
              [...built].filter(node => !needed.has(node)),
              'built for nobody',
            ).toEqual([])
        } else if (step.name === 'listen') {
          const node = step.node % nodes.length
          const listener = { node, known: undefined as number | undefined, calls: 0, stop: () => {} }
          listener.stop = scope.listen(nodes[node]!, (now, before) => {
            expect(before).toBe(listener.known)
            expect(now, 'an equal value tells nobody').not.toBe(before)
            listener.known = now
            listener.calls++
          })
          const now = outcome(() => expected(node))
          // A listener is not called for the value it finds, so that is noted here. If the node is
          // failing, `known` stays undefined, and the first good value must come with that as
          // `before`.
          if (typeof now === 'number') listener.known = now
          listeners.push(listener)
        } else if (step.name === 'stop') {
          // The index may equal the length, in which case nobody is removed; this also covers an
          // empty list.
          for (const { stop } of listeners.splice(step.listener % (listeners.length + 1), 1)) stop()
        } else if (step.name === 'read') {
          const node = step.node % nodes.length
          expect(outcome(() => scope.read(nodes[node]!))).toBe(outcome(() => expected(node)))
        } else if (step.name === 'invalidate') {
          // Formula nodes only: a source made anew would start at 0 again, while `numbers` kept
          // its last value.
          invalidated = sources + (step.node % formulas.length)
          scope.invalidate(nodes[invalidated]!)
        } else {
          // Long enough for everything left or only read to end, so the living nodes must be
          // exactly the needed ones.
          vi.advanceTimersByTime(5000)
          expect(new Set(alive.keys()), 'what nobody needs has ended').toEqual(neededNow())
        }

        // Comes before the other checks, so that the first cause is shown and not what followed
        // from it.
        if (findings.length > 0) throw findings[0]
        expect([...alive.values()].flat().filter(isOld), 'nobody goes on with an old view').toEqual([])
        for (const { node, known, calls } of listeners) {
          const now = outcome(() => expected(node))
          // While a node fails, listeners keep the last good value, so there is nothing to
          // compare.
          if (typeof now === 'number') expect(known, 'everybody has heard').toBe(now)
          expect(calls, 'one change, one call').toBeLessThanOrEqual(1)
        }
      }
      scope.dispose()
      expect(alive.size, 'nothing outlives its scope').toBe(0)
    }),
    { numRuns: 300 },
  )
})
