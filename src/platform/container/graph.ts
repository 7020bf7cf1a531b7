import type { Provider, Recipe, Ref } from './provider'
import { sameMembers } from './same_members'
import type { Scope } from './scope'

class Failure {
  constructor(readonly error: unknown) {}
}

/** Something that a build watches, and what it saw there. */
interface Input {
  readonly source: Cell
  readonly look: (cell: Cell) => unknown
  readonly equals: (a: never, b: never) => boolean
  readonly seen: unknown
}

function hasChanged({ source, look, equals, seen }: Input): boolean {
  // A loop: the new build will run into it, and say so.
  if (source.isBusy) return true
  source.refresh()
  if (source.failure || seen instanceof Failure) return seen !== source.failure
  try {
    return !equals(seen as never, look(source) as never)
  } catch {
    return true
  }
}

// All scopes settle together, so that one change is one round.
const unsettled: Cell[] = []
let depth = 0

/** Makes several changes one: who watches or listens runs once, after the last of them. */
export function batch<T>(change: () => T): T {
  depth++
  try {
    return change()
  } finally {
    try {
      if (depth === 1) settle()
    } finally {
      depth--
    }
  }
}

function settle() {
  while (unsettled.length > 0) {
    for (let done = 0; done < unsettled.length; ) {
      // This list may grow meanwhile.
      for (let next = done; next < unsettled.length; next++)
        if (unsettled[next]!.isWanted) unsettled[next]!.refresh()
      for (const { length } = unsettled; done < length; done++)
        if (!unsettled[done]!.isWanted) unsettled[done]!.abandon()
    }
    // Nobody hears of a change before everything is up to date.
    for (const cell of unsettled.splice(0)) cell.tell()
  }
}

/** The cells that are being brought up to date, outermost first. */
const busy: Cell[] = []

function watchesItself(way: Cell[]): Error {
  return new Error(`A provider ends up watching itself: ${way.map(cell => cell.recipe.name).join(' → ')}`)
}

// Most cells have either watchers or listeners, and many of them nobody yet.
const noWatchers = new Map<Cell, Build>()
const noListeners = new Map<() => void, () => boolean>()

/** A provider's place in one scope. */
export class Cell {
  value: unknown
  /** Whose state the value is, if it is one. */
  controller: unknown
  failure: Failure | undefined
  isBusy = false
  watchers = noWatchers
  #listeners = noListeners
  #build: Build | undefined
  #freshness: 'fresh' | 'doubtful' | 'stale' = 'stale'
  #mayHaveNews = false
  #reported: Failure | undefined

  constructor(
    readonly recipe: Recipe,
    readonly scope: Scope,
  ) {}

  get isWanted(): boolean {
    return this.watchers.size > 0 || this.#listeners.size > 0 || this.recipe.keepAlive
  }

  /** Whether a view on the screen shows this value, or something made of it. */
  get isSeen(): boolean {
    for (const isSeen of this.#listeners.values()) if (isSeen()) return true
    for (const watcher of this.watchers.keys()) if (watcher.isSeen) return true
    return false
  }

  refuseLoop() {
    if (this.isBusy) throw watchesItself([...busy.slice(busy.indexOf(this)), this])
  }

  /** This cell with its current value; throws if it could not be built. */
  upToDate(): this {
    this.bringUpToDate()
    if (this.failure) throw this.failure.error
    return this
  }

  /** Builds this cell anew if need be, and all that watch it. */
  bringUpToDate() {
    if (this.#freshness !== 'fresh') batch(() => this.refresh())
  }

  /** Builds only when something that it watches has really changed. */
  refresh(): void {
    if (this.#freshness === 'fresh') return
    this.isBusy = true
    busy.push(this)
    for (let round = 1; (this.#freshness as string) !== 'fresh'; round++) {
      const isStale = this.#freshness === 'stale'
      // Fresh before the work: a change that comes meanwhile makes it doubtful again.
      this.#freshness = 'fresh'
      if (round > 100) this.#fail(new Error(`${this.recipe.name} changes what it watches, without end`))
      else if (isStale || this.#isOutdated()) this.#rebuild()
    }
    busy.pop()
    this.isBusy = false
  }

  // In the order of watching: when an early input has changed, the later ones may not be wanted any more.
  #isOutdated(): boolean {
    return this.#build!.inputs.some(hasChanged)
  }

  #rebuild() {
    const last = this.#build
    last?.end()
    this.#mayHaveNews = true
    this.#reported = undefined
    const build = new Build(this)
    this.#build = build
    try {
      const make = this.scope.buildOf(this.recipe)
      this.recipe.run(() => make(build), this, build)
    } catch (error) {
      this.#fail(error)
    }
    build.isRunning = false
    last?.release()
  }

  #fail(error: unknown) {
    this.controller = undefined
    this.failure = new Failure(error)
    this.report(error)
  }

  /** Tells the observer, unless the failure came from something watched: that one was heard already. */
  report(error: unknown) {
    const isInherited = this.#build?.inputs.some(
      ({ source }) => source.#reported !== undefined && source.#reported.error === error,
    )
    this.#reported = new Failure(error)
    if (!isInherited) this.scope.observer?.(this.recipe.name, error)
  }

  show(value: unknown) {
    this.value = value
    this.failure = undefined
  }

  /** Sets the value between builds. */
  publish(value: unknown) {
    if (!this.failure && Object.is(this.value, value)) return
    this.show(value)
    this.#announce()
  }

  invalidate() {
    this.#freshness = 'stale'
    this.#announce()
  }

  #announce() {
    this.#mayHaveNews = true
    batch(() => {
      unsettled.push(this)
      for (const watcher of this.watchers.keys()) watcher.#doubt()
    })
  }

  #doubt() {
    if (this.#freshness !== 'fresh') return
    this.#freshness = 'doubtful'
    // All other cells are brought up to date by their watchers, or lose them.
    if (this.watchers.size === 0 || this.#listeners.size > 0 || this.recipe.keepAlive) unsettled.push(this)
    for (const watcher of this.watchers.keys()) watcher.#doubt()
  }

  /** Ends a value that nobody needs any more: rebuilt it is not, and nobody may go on with an old one. */
  abandon() {
    if (this.#freshness !== 'fresh') this.dispose()
  }

  tell() {
    if (!this.#mayHaveNews) return
    this.#mayHaveNews = false
    for (const told of this.#listeners.keys()) this.scope.guard(this.recipe.name, told)
  }

  subscribe(told: () => void, isSeen = () => false): () => void {
    if (this.#listeners === noListeners) this.#listeners = new Map()
    this.#listeners.set(told, isSeen)
    this.bringUpToDate()
    return () => {
      if (this.#listeners.delete(told)) this.leave()
    }
  }

  /** A watcher or listener has gone. */
  leave() {
    if (this.isWanted) return
    this.scope.endLater(this, 'left')
    if (this.#freshness !== 'fresh') unsettled.push(this)
  }

  dispose() {
    const build = this.#build
    if (!build) return
    this.#build = undefined
    this.#freshness = 'stale'
    for (const watcher of this.watchers.keys()) watcher.dispose()
    this.scope.forget(this)
    build.end()
    build.release()
  }

  /** The way from here to something that it watches. */
  wayTo(target: Cell, visited = new Set<Cell>()): Cell[] | undefined {
    if (this === target) return [this]
    if (visited.has(this)) return undefined
    visited.add(this)
    for (const { source } of this.#build?.inputs ?? []) {
      const way = source.wayTo(target, visited)
      if (way) return [this, ...way]
    }
    return undefined
  }
}

export class Build implements Ref {
  readonly inputs: Input[] = []
  isCurrent = true
  isRunning = true
  readonly #cell: Cell
  readonly #ends: (() => void)[] = []

  constructor(cell: Cell) {
    this.#cell = cell
  }

  get isWanted(): boolean {
    return this.isCurrent && this.#cell.isWanted
  }

  whenSeen(run: () => void): () => void {
    return this.#cell.scope.whenSeen(this.#cell, run)
  }

  watch<V, P = V>(provider: Provider<V>, select?: (value: V) => P, equals?: (a: P, b: P) => boolean): P {
    if (!select) return this.#watch(provider, provider.pick, Object.is) as P
    const look = (cell: Cell) => select(provider.pick(cell))
    return this.#watch(provider, look, equals ?? sameMembers) as P
  }

  #watch(provider: Provider<unknown>, look: Input['look'], equals: Input['equals']): unknown {
    const cell = this.#cell
    if (!this.isCurrent) throw new Error(`${cell.recipe.name}: this build has ended`)
    const source = cell.scope.cell(provider)
    source.refuseLoop()
    if (!this.isRunning) {
      // After a wait, what is watched now may have come to watch this one.
      cell.scope.visit(source)
      const way = source.wayTo(cell)
      if (way) throw watchesItself([cell, ...way])
    }
    let seen: unknown
    try {
      seen = look(source.upToDate())
      return seen
    } catch (error) {
      seen = source.failure ?? new Failure(error)
      throw error
    } finally {
      // Also after a failure: the watcher is built again when its source has changed.
      if (source.watchers === noWatchers) source.watchers = new Map()
      source.watchers.set(cell, this)
      this.inputs.push({ source, look, equals, seen })
    }
  }

  read<V>(provider: Provider<V>): V {
    return this.#cell.scope.read(provider)
  }

  listen<V>(provider: Provider<V>, heard: (now: V, before: V | undefined) => void): () => void {
    const stop = this.#cell.scope.listen(provider, heard, () => false)
    this.onDispose(stop)
    return stop
  }

  onDispose(end: () => void) {
    if (this.isCurrent) this.#ends.push(end)
    else end()
  }

  invalidate(provider: Provider<unknown>) {
    this.#cell.scope.invalidate(provider)
  }

  invalidateSelf() {
    if (this.isCurrent) this.#cell.invalidate()
  }

  /** Shows a value between builds. A value of an old build comes too late. */
  publish(value: unknown) {
    if (this.isCurrent) this.#cell.publish(value)
  }

  report(error: unknown) {
    if (this.isCurrent) this.#cell.report(error)
  }

  end() {
    this.isCurrent = false
    while (this.#ends.length > 0) this.#cell.scope.guard(this.#cell.recipe.name, this.#ends.pop()!)
  }

  /** Lets go of everything that the next build does not watch. */
  release() {
    for (const { source } of this.inputs) {
      if (source.watchers.get(this.#cell) !== this) continue
      source.watchers.delete(this.#cell)
      source.leave()
    }
  }
}
