import { batch, Cell } from './graph'
import type { MakeThing, Observer, Provider, Recipe } from './provider'

const moment = 50
/** In moments. What was only read waits longer: the view that has drawn it may still be on its way to the screen. */
const patience = { left: 2, read: 20 }

const seen = () => true

/** A world of its own, in which each provider makes its thing once. */
export class Scope {
  readonly observer: Observer | undefined
  readonly #overrides: Map<Recipe, MakeThing>
  readonly #cells = new Map<Recipe, Cell>()
  readonly #leaving = new Map<Cell, number>()
  readonly #unseen = new Set<{ cell: Cell; run: () => void }>()
  #timer: ReturnType<typeof setTimeout> | undefined
  #isDisposed = false

  constructor(overrides: Map<Recipe, MakeThing>, observer: Observer | undefined) {
    this.#overrides = overrides
    this.observer = observer
  }

  read<T>(provider: Provider<T>): T {
    const cell = this.cell(provider)
    cell.refuseLoop()
    this.visit(cell)
    return provider.pick(cell.upToDate())
  }

  /** Hears changes, and keeps the provider's thing alive, until the returned function is called. */
  listen<T>(
    provider: Provider<T>,
    heard: (now: T, before: T | undefined) => void,
    isSeen = seen,
  ): () => void {
    const cell = this.cell(provider)
    let last: T | undefined
    const stop = cell.subscribe(() => {
      if (cell.failure) return
      const before = last
      last = provider.pick(cell)
      if (!Object.is(last, before)) heard(last, before)
    }, isSeen)
    if (!cell.failure) last = provider.pick(cell)
    this.lookAround()
    return stop
  }

  /** `told` is called when there may be news, a failure included. */
  subscribe(provider: Provider<unknown>, told: () => void, isSeen = seen): () => void {
    const stop = this.cell(provider).subscribe(told, isSeen)
    this.lookAround()
    return stop
  }

  whenSeen(cell: Cell, run: () => void): () => void {
    const waiting = { cell, run }
    this.#unseen.add(waiting)
    this.lookAround()
    return () => void this.#unseen.delete(waiting)
  }

  /** Called when something may be seen that was not seen before. */
  lookAround() {
    for (const waiting of this.#unseen) {
      if (!waiting.cell.isSeen) continue
      this.#unseen.delete(waiting)
      waiting.run()
    }
  }

  invalidate(provider: Provider<unknown>) {
    this.#cells.get(provider.recipe)?.invalidate()
  }

  /** Builds all values anew that could not be built. */
  mend() {
    batch(() => {
      for (const cell of this.#cells.values()) if (cell.failure) cell.invalidate()
    })
  }

  /** Ends everything, watchers before what they watch. */
  dispose() {
    this.#isDisposed = true
    clearTimeout(this.#timer)
    this.#leaving.clear()
    batch(() => {
      for (const cell of this.#cells.values()) cell.dispose()
    })
  }

  /** Brings a cell up to date for somebody who only reads it. */
  visit(cell: Cell) {
    if (!cell.isWanted) this.endLater(cell, 'read')
    cell.bringUpToDate()
  }

  cell({ recipe }: Provider<unknown>): Cell {
    let cell = this.#cells.get(recipe)
    if (!cell) {
      if (this.#isDisposed) throw new Error(`${recipe.name}: its scope has ended`)
      cell = new Cell(recipe, this)
      this.#cells.set(recipe, cell)
    }
    return cell
  }

  forget({ recipe }: Cell) {
    this.#cells.delete(recipe)
  }

  buildOf(recipe: Recipe): MakeThing {
    return this.#overrides.get(recipe) ?? recipe.build
  }

  /** Runs a callback whose failure must not stop the others. */
  guard(name: string, run: () => void) {
    try {
      run()
    } catch (error) {
      if (this.observer) this.observer(name, error)
      else
        queueMicrotask(() => {
          throw error
        })
    }
  }

  endLater(cell: Cell, why: keyof typeof patience) {
    if (this.#isDisposed) return
    this.#leaving.set(cell, patience[why])
    this.#timer ??= setTimeout(() => this.#endLeft(), moment)
  }

  #endLeft() {
    this.#timer = undefined
    batch(() => {
      for (const [cell, moments] of this.#leaving) {
        if (moments > 1 && !cell.isWanted) this.#leaving.set(cell, moments - 1)
        else {
          this.#leaving.delete(cell)
          if (!cell.isWanted) cell.dispose()
        }
      }
    })
    if (this.#leaving.size > 0) this.#timer ??= setTimeout(() => this.#endLeft(), moment)
  }
}
