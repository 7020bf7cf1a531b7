/*
 * Lets several windows of one app compete for a lock kept in memory, and checks which of them ends
 * up active. Each window is an `ActiveWindow` with a lifecycle that the test drives, and within a
 * test they meet only in one shared `Locks`. The timers are fake, so a delay runs out only when a
 * test advances the clock: how far it does decides which of the windows' waits are over.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DrivenLifecycle } from './lifecycle'
import { ActiveWindow } from './windows'

/**
 * One request with both ends of its promise, so that a grant can settle it later and a steal or an
 * abort can fail it.
 */
interface Asked {
  readonly options: LockOptions
  readonly run: (lock: Lock | null) => unknown
  readonly settle: (end: unknown) => void
  readonly fail: (error: unknown) => void
}

/** The browser's locks, for one name. */
class Locks implements LockManager {
  #holder: Asked | undefined
  #queue: Asked[] = []

  request(
    _: string,
    options: LockOptions | LockGrantedCallback<unknown>,
    run?: LockGrantedCallback<unknown>,
  ) {
    return new Promise<never>((settle, fail) => {
      const asked = { options, run, settle, fail } as Asked
      const { ifAvailable, steal, signal } = asked.options
      signal?.addEventListener('abort', () => {
        // An abort counts only in the queue: a request that was granted keeps the lock until its
        // callback ends or another one steals it.
        if (!this.#queue.includes(asked)) return
        this.#queue = this.#queue.filter(other => other !== asked)
        fail(signal.reason)
      })
      if (steal) {
        // The robbed holder hears of it through its failed promise, while its callback goes on.
        // The thief goes to the front, so the grant below picks it before those who waited longer.
        this.#holder?.fail(new DOMException('stolen', 'AbortError'))
        this.#holder = undefined
        this.#queue.unshift(asked)
      } else if (ifAvailable && this.#holder) settle(run!(null) as never)
      else this.#queue.push(asked)
      this.#grant()
    })
  }

  async query() {
    return {}
  }

  async #grant() {
    // Up to the callback's first wait all of this runs at once, so a free lock is already held
    // when `request` returns.
    if (this.#holder) return
    const next = this.#queue.shift()
    this.#holder = next
    if (!next) return
    next.settle(await next.run({ name: '', mode: 'exclusive' }))
    // A robbed callback may end long after the steal. The lock then belongs to another one and
    // must not be freed here.
    if (this.#holder !== next) return
    this.#holder = undefined
    void this.#grant()
  }
}

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

type Step = 'open' | `${'take' | 'hide' | 'show' | 'close'} ${number}`

test.each<[string, Step[], string]>([
  ['the first window runs the app, the second offers to', ['open', 'open'], 'active elsewhere'],
  ['the second takes over', ['open', 'open', 'take 1'], 'elsewhere active'],
  ['and the first takes it back', ['open', 'open', 'take 1', 'take 0'], 'active elsewhere'],
  ['the other one closes', ['open', 'open', 'close 0'], 'closed active'],
  ['the one that took over closes', ['open', 'open', 'take 1', 'close 1'], 'active closed'],
  [
    'a forgotten window in the background leaves the app to a new one',
    ['open', 'open', 'hide 1', 'close 0', 'open'],
    'closed elsewhere active',
  ],
  ['and goes on when it is looked at', ['open', 'open', 'hide 1', 'close 0', 'show 1'], 'closed active'],
  [
    'hidden while it runs, then taken over',
    ['open', 'open', 'close 0', 'hide 1', 'open', 'take 2'],
    'closed elsewhere active',
  ],
])('%s', async (_, steps, states) => {
  const locks = new Locks()
  const windows: { window: ActiveWindow; lifecycle: DrivenLifecycle; isClosed?: boolean }[] = []
  for (const step of steps) {
    const [what, number] = step.split(' ')
    // "open" has no number: the index is NaN and finds nothing, and the empty object keeps the
    // destructuring from failing.
    const { window, lifecycle } = windows[Number(number)] ?? {}
    if (what === 'open') {
      const lifecycle = new DrivenLifecycle()
      windows.push({ window: new ActiveWindow(locks, lifecycle), lifecycle })
    } else if (what === 'take') window!.takeOver()
    else if (what === 'close') {
      window!.dispose()
      // `dispose` leaves the state as it was, so a closed window could still read as active. This
      // mark keeps it out of the count.
      windows[Number(number)]!.isClosed = true
    } else lifecycle!.change({ state: what === 'hide' ? 'hidden' : 'resumed' })
    // Longer than the longest delay, the 3,000 ms that a window waits after the other one has
    // gone, so each step is settled before the next.
    await vi.advanceTimersByTimeAsync(5_000)
    expect(
      windows.filter(({ window, isClosed }) => !isClosed && window.state === 'active').length,
    ).toBeLessThan(2)
  }
  expect(windows.map(({ window, isClosed }) => (isClosed ? 'closed' : window.state)).join(' ')).toBe(states)
})

test('two windows that grab the app at once do not both run it', async () => {
  const locks = new Locks()
  const windows = [0, 1, 2].map(() => new ActiveWindow(locks, new DrivenLifecycle()))
  await vi.advanceTimersByTimeAsync(1_000)
  windows[1]!.takeOver()
  await vi.advanceTimersByTimeAsync(100)
  // Window 1 stole the lock at 1,000 ms and would be active at 1,300. Robbed at 1,100, it has to
  // notice after its pause that it lost, while window 2 becomes active at 1,400.
  windows[2]!.takeOver()
  await vi.advanceTimersByTimeAsync(100)
  expect(windows.map(({ state }) => state)).toEqual(['elsewhere', 'elsewhere', 'waiting'])
  await vi.advanceTimersByTimeAsync(1_000)
  expect(windows.map(({ state }) => state)).toEqual(['elsewhere', 'elsewhere', 'active'])
})

test('a window that is loaded again stays the active one', async () => {
  const locks = new Locks()
  const open = () => new ActiveWindow(locks, new DrivenLifecycle())
  const [loaded, other] = [open(), open()]
  await vi.advanceTimersByTimeAsync(1_000)
  loaded.dispose()
  await vi.advanceTimersByTimeAsync(1_000)
  // The other window got the lock at 1,000 ms, let go at once and asks again only at 4,000. The
  // new one comes at 2,000 and finds it free.
  const again = open()
  await vi.advanceTimersByTimeAsync(10_000)
  expect([again.state, other.state]).toEqual(['active', 'elsewhere'])
})

test('who opens Tavo again while its last window is still being closed waits no longer than that takes', async () => {
  const locks = new Locks()
  const open = () => new ActiveWindow(locks, new DrivenLifecycle())
  const closed = open()
  const opened = open()
  // Less than the 500 ms after which a new window gives up its first request: it is still queued
  // and gets the lock directly, without the long wait.
  await vi.advanceTimersByTimeAsync(100)
  closed.dispose()
  await vi.advanceTimersByTimeAsync(0)
  expect(opened.state).toBe('active')
})

test.each(['before', 'after'])(
  'a window that comes back together with its network goes on if the other one was closed %s',
  async closes => {
    const locks = new Locks()
    const lifecycle = new DrivenLifecycle('hidden', false)
    const [other, window] = [
      new ActiveWindow(locks, new DrivenLifecycle()),
      new ActiveWindow(locks, lifecycle),
    ]
    await vi.advanceTimersByTimeAsync(1_000)
    if (closes === 'before') other.dispose()
    // The page hears of both before the browser has answered about the lock.
    lifecycle.change({ state: 'resumed' })
    // If the other window still runs, both changes ask and both are refused. The second refusal
    // ends the wait that the first began, so one request stays in the queue.
    lifecycle.change({ online: true })
    await vi.advanceTimersByTimeAsync(1_000)
    // Closing a second time changes nothing in the "before" case.
    other.dispose()
    await vi.advanceTimersByTimeAsync(10_000)
    expect(window.state).toBe('active')
  },
)

test('a browser that refuses locks still runs the app', async () => {
  const refusing = {
    query: async () => ({}),
    request: async () => {
      throw new DOMException('no storage', 'SecurityError')
    },
  }
  // The error is no `AbortError`, so it does not count as a lost lock, and the window becomes
  // active.
  const window = new ActiveWindow(refusing, new DrivenLifecycle())
  await vi.advanceTimersByTimeAsync(0)
  expect(window.state).toBe('active')
})
