import { keyed } from './family'
import type { Build, Cell } from './graph'
import type { MakeThing, Observer, Provider, Recipe, Ref } from './provider'
import { Scope } from './scope'

export { batch } from './graph'
export type { Provider, Ref } from './provider'
export type { Scope } from './scope'

interface Options {
  /** The value lives on when nobody watches it any more, and still follows what it watches. */
  keepAlive?: boolean
}

interface ControllerOptions extends Options {
  /**
   * Ends with its last watcher, in the middle of whatever it does: it opens a camera, a microphone or a line, and who
   * has left may be neither seen nor heard by it.
   */
  endsWhenLeft?: boolean
}

const pickValue = (cell: Cell) => cell.value as never
const pickController = (cell: Cell) => cell.controller as never

const showValue: Recipe['run'] = (make, cell) => cell.show(make())

export function provider<T>(
  name: string,
  build: (ref: Ref) => T,
  { keepAlive = false }: Options = {},
): Provider<T> {
  return { name, recipe: { name, build, keepAlive, run: showValue }, pick: pickValue }
}

/** What is known of a value that takes time. It stays while a newer one is on its way, and when that fails. */
export interface Loaded<T> {
  readonly value?: T
  readonly error?: unknown
  readonly busy: boolean
}

const owner = Symbol('owner')

/**
 * State, and the operations that change it. A controller gets what it needs and knows no container; a test
 * makes one directly. Each build of its provider makes a new one.
 *
 * What somebody began is ended: an operation keeps its controller, also when nobody watches any more, unless that
 * `endsWhenLeft`.
 */
export abstract class Controller<S> {
  #state: S;
  [owner]?: Build

  constructor(initial: S) {
    this.#state = initial
  }

  get state(): S {
    return this.#state
  }

  protected set state(next: S) {
    this.#state = next
    this[owner]?.publish(next)
  }

  /** False once another build has taken over or nobody watches: test it after every wait. */
  protected get isCurrent(): boolean {
    return this[owner]?.isCurrent ?? true
  }

  /** Tells the observer of a failure that no caller hears of. */
  protected reportFailure(error: unknown) {
    this[owner]?.report(error)
  }

  /** Ends what the controller started. The container calls it. */
  dispose(): void {}
}

export interface ControllerProvider<C extends Controller<unknown>, S = C['state']> extends Provider<S> {
  readonly controller: Provider<C>
}

const showState: Recipe['run'] = (make, cell, ref) => {
  const controller = make() as Controller<unknown>
  controller[owner] = ref
  ref.onDispose(() => controller.dispose())
  cell.controller = new Proxy(controller, new HeldByCallers(cell, ref))
  cell.show(controller.state)
}

/** The controller as everybody outside has it: whoever calls an operation holds it, if it may be held, until that has ended. */
class HeldByCallers implements ProxyHandler<Controller<unknown>> {
  readonly #cell: Cell
  readonly #build: Build
  /** By name: some operations are made anew whenever they are asked for. */
  #operations: Map<string | symbol, { member: unknown; held: unknown }> | undefined
  #running = 0
  #letGo: (() => void) | undefined

  constructor(cell: Cell, build: Build) {
    this.#cell = cell
    this.#build = build
  }

  get(controller: Controller<unknown>, name: string | symbol) {
    const member = Reflect.get(controller, name)
    if (typeof member !== 'function') return member
    const known = this.#operations?.get(name)
    if (known && known.member === member) return known.held
    const held = this.#hold(controller, member)
    this.#operations ??= new Map()
    this.#operations.set(name, { member, held })
    return held
  }

  #hold(controller: Controller<unknown>, operation: (...args: unknown[]) => unknown) {
    return (...args: unknown[]) => {
      const outcome = operation.apply(controller, args)
      if (outcome instanceof Promise && this.#build.isCurrent && !this.#cell.recipe.endsWhenLeft) {
        if (!this.#letGo) this.#build.onDispose(() => this.#letGo!())
        if (this.#running++ === 0) this.#letGo = this.#cell.subscribe(() => {})
        const settled = () => {
          if (--this.#running === 0) this.#letGo!()
        }
        outcome.then(settled, settled)
      }
      return outcome
    }
  }
}

export function controllerProvider<C extends Controller<unknown>>(
  name: string,
  build: (ref: Ref) => C,
  { keepAlive = false, endsWhenLeft = false }: ControllerOptions = {},
): ControllerProvider<C> {
  const recipe: Recipe = { name, build, keepAlive, endsWhenLeft, run: showState }
  return { name, recipe, pick: pickValue, controller: { name, recipe, pick: pickController } }
}

/** One provider for each key; keys are compared by value. */
export function family<K, T>(
  name: string,
  build: (ref: Ref, key: K) => T,
  options?: Options,
): (key: K) => Provider<T> {
  return keyed(key => provider(name, ref => build(ref, key), options))
}

export function controllerFamily<K, C extends Controller<unknown>>(
  name: string,
  build: (ref: Ref, key: K) => C,
  options?: ControllerOptions,
): (key: K) => ControllerProvider<C> {
  return keyed(key => controllerProvider(name, ref => build(ref, key), options))
}

export interface Override {
  readonly recipe: Recipe
  readonly build: MakeThing
}

/** Makes a provider's thing another way in one scope: a device, the clock, the network. */
export function override<C extends Controller<unknown>>(
  provider: ControllerProvider<C>,
  build: (ref: Ref) => C,
): Override
export function override<T>(provider: Plain<T>, build: (ref: Ref) => T): Override
export function override({ recipe }: Provider<unknown>, build: MakeThing): Override {
  return { recipe, build }
}

type Plain<T> = Provider<T> & { readonly controller?: never }

interface ScopeOptions {
  overrides?: Override[]
  observer?: Observer
}

export function createScope({ overrides = [], observer }: ScopeOptions = {}): Scope {
  return new Scope(new Map(overrides.map(({ recipe, build }) => [recipe, build])), observer)
}
