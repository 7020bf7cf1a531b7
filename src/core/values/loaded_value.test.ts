/*
 * Runs a loaded value through scripted rows and compares what a viewer would see after each step.
 * The subclass holds every request open, and a numbered step settles one, so a row decides in
 * which order answers arrive. After each step the state becomes a short text: the value, then "!"
 * for an error, then "…" while busy.
 */
import { expect, test } from 'vitest'
import { wait } from '@/platform/time/timers'
import { LoadedValue } from './loaded_value'

/** Puts the letter at the end, and only there. */
const including = (letter: string) => (text: string) => without(letter)(text) + letter
/**
 * Takes out the first match only, and leaves a text without the letter as it is. So adding twice
 * is harmless, as it must be for a change that may run again: "axb" with x gives "abx", and again
 * "abx".
 */
const without = (letter: string) => (text: string) => text.replace(letter, '')

/** Letters from a service that answers when the test says so. */
class Letters extends LoadedValue<string> {
  /**
   * Loads and acts share this list in the order they were sent. After "ask", "add x", "ask", the
   * act is 1 and the second load is 2. A repeated "add x" under way sends nothing and takes no
   * number.
   */
  readonly answers: ((answer: string) => void)[] = []

  constructor() {
    const fetch = () =>
      new Promise<string>((resolve, reject) => {
        this.answers.push(answer => (answer === 'failure' ? reject(answer) : resolve(answer)))
      })
    super(fetch, { busy: false })
  }

  ask() {
    // The failure is already in the state, but is thrown as well, and uncaught it would fail the
    // run. `refresh` would queue a second question behind the first, so none could overtake
    // another.
    this.load().catch(() => {})
  }

  /** Adds this letter at the service first, and then here. */
  add(letter: string) {
    const send = () => new Promise<string>(resolve => this.answers.push(resolve))
    void this.act(letter, send, including(letter))
  }

  remember(kept: string) {
    void this.showKept(async () => kept)
  }
}

// "ask" asks the service, "open" opens a page that shows it, "+x" and "-x" are changes, "add x" is done there first,
// "= kept" comes from the phone, "0: abc" answers the first request.
test.each<[string, string[], string[]]>([
  ['loads', ['ask', '0: ab'], ['…', 'ab']],
  ['keeps the value while it loads again', ['ask', '0: ab', 'ask', '1: cd'], ['…', 'ab', 'ab…', 'cd']],
  ['… and when that fails', ['ask', '0: ab', 'ask', '1: failure'], ['…', 'ab', 'ab…', 'ab!']],
  ['only the newest load counts', ['ask', 'ask', '0: old', '1: new'], ['…', '…', '…', 'new']],
  ['… also when the older one comes last', ['ask', 'ask', '1: new', '0: failure'], ['…', '…', 'new', 'new']],
  [
    'a change during a load shows at once, and is not lost',
    ['ask', '0: a', 'ask', '+x', '1: b'],
    ['…', 'a', 'a…', 'ax…', 'bx'],
  ],
  [
    '… but the next answer knows of it',
    ['ask', '0: a', 'ask', '+x', '1: b', '+y', 'ask', '2: bxy'],
    ['…', 'a', 'a…', 'ax…', 'bx', 'bxy', 'bxy…', 'bxy'],
  ],
  [
    'only news that came after the question had left are laid over its answer',
    ['+x', 'ask', '+y', '0: failure', '+z', 'ask', '+v', '1: axyz'],
    ['', '…', '…', '!', '!', '!…', '!…', 'axyzv'],
  ],
  ['whoever opens it later sees no old failure', ['ask', '0: failure', 'open', '1: a'], ['…', '!', '…', 'a']],
  ['… nor an old value for long', ['ask', '0: a', 'open', '1: b'], ['…', 'a', 'a…', 'b']],
  [
    'what the member does shows when it is answered, once, however often they tap',
    ['ask', '0: a', 'add x', 'add x', '1: done'],
    ['…', 'a', 'a', 'a', 'ax'],
  ],
  [
    '… below what came before the answer',
    ['ask', '0: a', 'add x', '-x', '1: done', 'add x', '+y', '2: done'],
    ['…', 'a', 'a', 'a', 'a', 'a', 'ay', 'axy'],
  ],
  [
    '… but over what was there before, whatever was answered meanwhile',
    ['ask', '0: x', 'add y', '-x', 'add x', '1: done', '2: done'],
    ['…', 'x', 'x', '', '', 'y', 'yx'],
  ],
  [
    '… and in an answer that may not know it',
    ['ask', '0: a', 'add x', 'ask', '1: done', '2: a'],
    ['…', 'a', 'a', 'a…', 'ax…', 'ax'],
  ],
  ['the kept value shows until the answer', ['ask', '= k', '+x', '0: a'], ['…', 'k…', 'kx…', 'ax']],
  ['… and never after it', ['ask', '0: a', '= k'], ['…', 'a', 'a']],
])('%s', async (_, happens, expected) => {
  const letters = new Letters()
  const shown: string[] = []
  for (const happen of happens) {
    const [number, answer] = happen.split(': ')
    if (happen === 'ask') letters.ask()
    else if (happen === 'open') letters.readSince(performance.now())
    else if (answer !== undefined) letters.answers[Number(number)]!(answer)
    else if (happen.startsWith('= ')) letters.remember(happen.slice(2))
    else if (happen.startsWith('add ')) letters.add(happen.slice(4))
    else letters.update((happen[0] === '+' ? including : without)(happen.slice(1)))
    // An answer passes through several awaits before it reaches the state, which must not be read
    // earlier.
    await wait(0)
    const { value = '', error, busy } = letters.state
    // Both signs can stand together: a load after a failure keeps the error until it is answered,
    // hence "!…".
    shown.push(`${value}${error === undefined ? '' : '!'}${busy ? '…' : ''}`)
  }
  expect(shown).toEqual(expected)
})
