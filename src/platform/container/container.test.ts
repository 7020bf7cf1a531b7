/*
 * Checks the container by what a caller can see of it: when builds are made and ended, who hears
 * of changes and failures, and which keys share a family member. Many providers here watch the
 * controller `input`, which the tests change with `set`, so that one call sends a change through
 * the graph. The life-cycle tests write what is made and ended into `story` and compare it with a
 * list, order included. Timers are faked, except where garbage collection needs the real clock.
 * Providers are shared between tests, but state lives in a scope, and tests make their own.
 */
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import {
  batch,
  Controller,
  controllerFamily,
  controllerProvider,
  createScope,
  override,
  provider,
  type Ref,
  type Scope,
} from './container'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

class Value<T> extends Controller<T> {
  set = (next: T) => {
    this.state = next
  }
}

/**
 * Starts at 1 in a new scope. Kept alive, because the tests often set it while nobody watches, and
 * the number must survive until somebody does.
 */
const input = controllerProvider('input', () => new Value(1), { keepAlive: true })
/**
 * An operation that takes a minute, far longer than an unwatched thing lives, so a test can see
 * whether the running call kept its controller.
 */
class Saver extends Controller<string> {
  async save() {
    await new Promise(done => setTimeout(done, 60_000))
    this.state = 'saved'
  }
}

const set = (scope: Scope, to: number) => scope.read(input.controller).set(to)

describe('the life of a thing', () => {
  let story: string[]
  // Called first in a build, before it watches anything. That is why 'watcher made' comes before
  // 'thing made' in the stories: the thing is only built by the `watch` that follows.
  const tell = (ref: Ref, name: string) => {
    story.push(`${name} made`)
    ref.onDispose(() => story.push(`${name} ended`))
  }
  const thing = provider('thing', ref => {
    tell(ref, 'thing')
    return ref.watch(input)
  })
  // Watches a yes or no instead of the number: from 1 to 2 the answer stays false, from 2 to 3 it
  // turns true.
  const watcher = provider('watcher', ref => {
    tell(ref, 'watcher')
    return ref.watch(thing, value => value > 2)
  })
  const kept = provider(
    'kept',
    ref => {
      tell(ref, 'kept')
      return ref.watch(input)
    },
    { keepAlive: true },
  )
  const saver = controllerProvider('saver', ref => {
    tell(ref, 'saver')
    return new Saver(`for ${ref.watch(input)}`)
  })
  // Watches nothing, so no change of `input` can replace it; only being left ends it.
  const filmer = controllerProvider(
    'filmer',
    ref => {
      tell(ref, 'filmer')
      return new Saver('')
    },
    { endsWhenLeft: true },
  )
  const ignore = () => {}
  const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms)

  // Each row has a name, what happens in a fresh scope, and the story it must leave. Steps may be
  // synchronous or not, since the test awaits either.
  test.each<[string, (scope: Scope) => unknown, string[]]>([
    ['nothing is made before somebody needs it', scope => set(scope, 2), []],
    [
      'one thing for all who need it',
      scope => [scope.listen(thing, ignore), scope.listen(thing, ignore), scope.read(thing)],
      ['thing made'],
    ],
    [
      'it ends a moment after the last one went, and what it watched after it',
      async scope => {
        // Listening returns the function that stops it, called here at once. The thing loses its
        // only watcher when the watcher ends, so it ends second.
        scope.listen(watcher, ignore)()
        await wait(200)
      },
      ['watcher made', 'thing made', 'watcher ended', 'thing ended'],
    ],
    [
      'a view that goes and comes again finds it as it was',
      async scope => {
        // The second listener comes before any timer can run. The long wait then shows that the
        // end which was due does not happen after all.
        scope.listen(thing, ignore)()
        scope.listen(thing, ignore)
        await wait(5000)
      },
      ['thing made'],
    ],
    [
      'what was only read waits for the view that read it',
      async scope => {
        scope.read(thing)
        // Something only read is given longer than something left: it must survive these 500 ms,
        // while a thing whose listener went is gone within 200. The next row shows that it does
        // not last 5000.
        await wait(500)
        scope.listen(thing, ignore)
        await wait(5000)
      },
      ['thing made'],
    ],
    [
      'and ends when none comes',
      async scope => {
        scope.read(thing)
        await wait(5000)
      },
      ['thing made', 'thing ended'],
    ],
    [
      'an operation goes on when its view has gone',
      async scope => {
        const stop = scope.listen(saver, ignore)
        // Called through the controller that the scope hands out, which subscribes to the cell
        // until the returned promise settles. That subscription alone carries the saver after
        // `stop`.
        void scope.read(saver.controller).save()
        stop()
        // Together with the 100 ms below this makes 60,000, the moment at which the save finishes.
        // Only then does the hold go, and the saver ends within the last wait.
        await wait(59_900)
        story.push('still there')
        await wait(100)
        story.push(scope.read(saver))
        await wait(2000)
      },
      ['saver made', 'still there', 'saved', 'saver ended'],
    ],
    [
      'unless it would leave a device open',
      async scope => {
        const stop = scope.listen(filmer, ignore)
        void scope.read(filmer.controller).save()
        await wait(5000)
        // 5 of the 60 seconds have passed. With `endsWhenLeft` the running call takes no hold, so
        // the filmer ends in the middle of it and the next listener gets a new one.
        stop()
        await wait(200)
        scope.listen(filmer, ignore)
      },
      ['filmer made', 'filmer ended', 'filmer made'],
    ],
    [
      'nor for another account',
      async scope => {
        void scope.read(saver.controller).save()
        // The saver watches `input`, so this replaces its build. Disposing of the old build also
        // lets go of the hold its save had, so the replacement has nobody and ends within 200 ms.
        set(scope, 2)
        await wait(200)
      },
      ['saver made', 'saver ended', 'saver made', 'saver ended'],
    ],
    [
      'kept alive, it follows its input with nobody watching',
      async scope => {
        scope.read(kept)
        await wait(5000)
        set(scope, 2)
      },
      ['kept made', 'kept ended', 'kept made'],
    ],
    [
      'an old one that nobody watches ends at once, and no new one is made',
      scope => {
        // No time passes in this row: the change itself ends the old thing, without waiting for
        // the delay after a read.
        scope.read(thing)
        set(scope, 2)
      },
      ['thing made', 'thing ended'],
    ],
    [
      'only a change of the selected piece makes a new watcher',
      scope => {
        scope.listen(watcher, ignore)
        // The thing is made again, since 1 became 2, but the watcher still sees false and stays.
        // At 3 the new thing must exist before the watcher's answer can be compared, hence the
        // order of the last four entries.
        set(scope, 2)
        story.push('now more than 2')
        set(scope, 3)
      },
      [
        ...['watcher made', 'thing made', 'thing ended', 'thing made', 'now more than 2'],
        ...['thing ended', 'thing made', 'watcher ended', 'watcher made'],
      ],
    ],
    [
      'several changes may be one',
      scope => {
        scope.listen(thing, ignore)
        batch(() => {
          set(scope, 5)
          set(scope, 6)
        })
        // From 6 to 7 and back to 6: at the end of the batch nothing has changed, so nothing is
        // built. The first batch goes from 1 through 5 to 6 and builds once.
        batch(() => {
          set(scope, 7)
          set(scope, 6)
        })
      },
      ['thing made', 'thing ended', 'thing made'],
    ],
    [
      'asked for again, it is made again',
      scope => {
        scope.listen(thing, ignore)
        scope.invalidate(thing)
      },
      ['thing made', 'thing ended', 'thing made'],
    ],
    [
      'a scope ends watchers before what they watch',
      scope => {
        // Makes the thing before its watcher, so that ending things in the order in which they
        // were made would fail here.
        scope.read(thing)
        scope.listen(watcher, ignore)
        scope.dispose()
      },
      ['thing made', 'watcher made', 'watcher ended', 'thing ended'],
    ],
  ])('%s', async (_, happens, expected) => {
    story = []
    await happens(createScope())
    expect(story).toEqual(expected)
  })
})

test('a reference knows when its build is over, and closes what comes too late', () => {
  const refs: Ref[] = []
  const thing = provider('thing', ref => {
    refs.push(ref)
    return ref.watch(input)
  })
  const scope = createScope()
  scope.listen(thing, () => {})
  set(scope, 2)
  expect(refs.map(ref => ref.isCurrent)).toEqual([false, true])

  const lateConnection = { close: vi.fn() }
  // A build that has ended runs such a callback immediately. Otherwise a connection that opens
  // after its build is over would stay open.
  refs[0]!.onDispose(lateConnection.close)
  expect(lateConnection.close).toHaveBeenCalled()
  expect(() => refs[0]!.watch(input)).toThrow('thing: this build has ended')
  // An old reference must not disturb the build that replaced its own, so there are still two
  // builds.
  refs[0]!.invalidateSelf()
  expect(refs).toHaveLength(2)
})

describe('failures', () => {
  const picky = provider('picky', ref => {
    const value = ref.watch(input)
    if (value > 1) throw new Error(`no ${value}`)
    return value
  })
  const reader = provider('reader', ref => ref.watch(picky) * 10)
  class Later extends Controller<number> {
    /**
     * The wait puts `work`, and the `ref.watch` in it, after the build has returned. A failure
     * there reaches no caller, so it is caught and reported.
     */
    async take(work: () => number) {
      await Promise.resolve()
      try {
        this.state = work()
      } catch (error) {
        this.reportFailure(error)
      }
    }
  }
  const lateReader = controllerProvider('lateReader', ref => {
    const later = new Later(0)
    void later.take(() => ref.watch(reader) + 1)
    return later
  })

  test('are heard once, where they began, and stay until something changes', async () => {
    const heard: string[] = []
    const scope = createScope({
      observer: (name, error) => heard.push(`${name}: ${(error as Error).message}`),
    })
    const values: number[] = []
    scope.listen(reader, value => values.push(value))
    scope.listen(lateReader, () => {})
    await vi.advanceTimersByTimeAsync(0)

    // `picky` throws, `reader` passes the same error on, and the new `Later` catches it and keeps
    // its 0. Though three providers meet the error, the observer hears it once, under the name
    // where it began.
    set(scope, 2)
    await vi.advanceTimersByTimeAsync(10_000)
    expect(() => scope.read(reader)).toThrow('no 2')
    expect(() => scope.read(reader)).toThrow('no 2')
    expect(scope.read(lateReader)).toBe(0)
    expect(heard).toEqual(['picky: no 2'])

    set(scope, 0)
    await vi.advanceTimersByTimeAsync(0)
    // The first value, 10, is not told to a listener, and the failure in between is no value; only
    // the 0 that follows counts.
    expect(values).toEqual([0])
    expect(scope.read(lateReader)).toBe(1)
    scope.invalidate(picky)
    expect(heard).toHaveLength(1)
  })

  test('of what lives on end when somebody tries again', () => {
    // A plain variable, which the container cannot see change. The second read therefore still
    // gives the stored failure, until `mend` has failed things built again.
    let isThere = false
    const device = provider(
      'device',
      () => {
        if (!isThere) throw new Error('no device')
        return 'device'
      },
      { keepAlive: true },
    )
    const scope = createScope({ observer() {} })
    expect(() => scope.read(device)).toThrow('no device')
    isThere = true
    expect(() => scope.read(device)).toThrow('no device')
    scope.mend()
    expect(scope.read(device)).toBe('device')
  })

  test('of listeners and of ends stop nobody else', () => {
    const heard: unknown[] = []
    const scope = createScope({ observer: (name, error) => heard.push([name, error]) })
    const broken = provider('broken', ref => {
      ref.onDispose(() => {
        throw 'end'
      })
      return ref.watch(input)
    })
    const values: number[] = []
    scope.listen(broken, () => {
      throw 'listener'
    })
    scope.listen(broken, value => values.push(value))
    set(scope, 2)
    expect(values).toEqual([2])
    // The old build ends before listeners hear of the new value, so its failure comes first. The
    // second listener gets its 2 in spite of both.
    expect(heard).toEqual([
      ['broken', 'end'],
      ['broken', 'listener'],
    ])
  })
})

describe('a provider that ends up watching itself says how', () => {
  test('at once', () => {
    // The return types are written out because TypeScript cannot infer them for providers that
    // refer to each other in a circle.
    const a = provider('a', (ref): number => ref.watch(b))
    const b = provider('b', (ref): number => ref.read(c))
    const c = provider('c', (ref): number => ref.watch(a))
    expect(() => createScope().read(a)).toThrow('watching itself: a → b → c → a')
  })

  test('after a wait', async () => {
    const a = provider('a', async (ref): Promise<unknown> => {
      await Promise.resolve()
      // By now `b` has been built on the promise of `a`, so the circle closes only with this call,
      // and the error comes out as a rejection of that promise.
      return ref.watch(b)
    })
    const b = provider('b', (ref): unknown => ref.watch(a))
    const scope = createScope()
    scope.listen(b, () => {})
    await expect(scope.read(a)).rejects.toThrow('watching itself: a → b → a')
  })

  test('and one that changes its own input gives up', () => {
    const restless = provider('restless', ref => {
      const value = ref.watch(input)
      // Each build raises the number it has just watched, 1 to 2 to 3, which would call for
      // another build every time.
      ref.read(input.controller).set(value + 1)
    })
    expect(() => createScope().read(restless)).toThrow('restless changes what it watches, without end')
  })
})

test.each<[string, unknown, unknown, boolean]>([
  ['the same text', 'a', 'a', true],
  ['a number and its text', 1, '1', false],
  ['lists of the same', ['a', 1, null], ['a', 1, null], true],
  ['lists in another order', [1, 2], [2, 1], false],
  ['objects written in another order', { id: 'a', page: [1] }, { page: [1], id: 'a' }, true],
  ['a member left out or undefined', { id: 'a', page: undefined }, { id: 'a' }, true],
  ['a list and a text that looks like it', ['a'], '["a"]', false],
  ['objects that can do something', { parse: () => 1 }, { parse: () => 1 }, false],
])('family members: %s', (_, a, b, areSame) => {
  // Equal keys lead to one member with one recipe, and so to one controller in the scope. A list
  // such as ['a'] is looked up by its text behind a null character, which keeps it apart from the
  // string '["a"]'.
  const member = controllerFamily('member', (_, key: unknown) => new Value(key))
  const scope = createScope()
  expect(scope.read(member(a).controller) === scope.read(member(b).controller)).toBe(areSame)
})

test('a family remembers the members in use, and no others', async () => {
  vi.useRealTimers()
  setFlagsFromString('--expose-gc')
  // The flag adds `gc` only to contexts made after it was set, so the function is fetched from a
  // new one.
  const collectGarbage = runInNewContext('gc')
  const member = controllerFamily('member', (_, id: string) => new Value({ id }), { keepAlive: true })
  const scope = createScope()
  const used = scope.read(member('used'))
  const providers = ['used', 'unused'].map(id => new WeakRef(member(id)))

  // A WeakRef keeps its target alive until the current job is over, so collecting without this
  // wait would find both members still there.
  await new Promise(done => setTimeout(done))
  collectGarbage()
  expect(providers.map(provider => provider.deref() !== undefined)).toEqual([true, false])
  // Each build makes a new object, so getting the same one proves that the member was not made
  // again.
  expect(scope.read(member('used'))).toBe(used)
})

test('a scope makes things in its own way', () => {
  const clock = provider('clock', () => 12)
  const room = controllerFamily('room', (ref, id: string) => new Value(`${id} at ${ref.watch(clock)}`))
  const scope = createScope({
    overrides: [override(clock, () => 7), override(room('attic'), () => new Value('closed'))],
  })
  // The hall has no override itself, but the clock it watches does, so it reads 7. The other scope
  // below still has 12.
  expect(scope.read(room('hall'))).toBe('hall at 7')
  expect(scope.read(room('attic'))).toBe('closed')
  expect(createScope().read(room('attic'))).toBe('attic at 12')
})

test('a controller that was replaced changes nothing any more', () => {
  const room = controllerProvider('room', ref => new Value(`${ref.watch(input)}`))
  const scope = createScope()
  const states: string[] = []
  scope.listen(room, state => states.push(state))
  const first = scope.read(room.controller)
  set(scope, 2)
  // The old controller still takes the call and changes its own state, but its build is over, so
  // listeners hear nothing of it.
  first.set('late')
  scope.read(room.controller).set('in time')
  expect(states).toEqual(['2', 'in time'])
})
