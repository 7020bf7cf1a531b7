import type { Build, Cell } from './graph'

/** What can be watched: a named thing that each scope makes for itself on first use. */
export interface Provider<T> {
  readonly name: string
  readonly recipe: Recipe
  /** A recipe may have several faces: a controller's state, and the controller itself. */
  readonly pick: (cell: Cell) => T
}

export interface Recipe {
  readonly name: string
  readonly keepAlive: boolean
  /** The controller ends when nobody watches it, whatever operations still run. */
  readonly endsWhenLeft?: boolean
  readonly build: MakeThing
  /** Builds the value of a cell, and publishes each later one. */
  readonly run: (make: () => unknown, cell: Cell, build: Build) => void
}

export type MakeThing = (ref: Ref) => unknown

/** What one build of a provider has in hand; the next build gets another one. */
export interface Ref {
  /** The value now, and a new build when it changes, or when the selected piece (by its members) does. */
  watch<V>(provider: Provider<V>): V
  watch<V, P>(provider: Provider<V>, select: (value: V) => P, equals?: (a: P, b: P) => boolean): P
  /** The value now. Keeps nothing alive after the call. */
  read<V>(provider: Provider<V>): V
  /** Hears changes until this build ends, or until the returned function is called. */
  listen<V>(provider: Provider<V>, heard: (now: V, before: V | undefined) => void): () => void
  /** `end` runs when this build ends, the latest first. When the build has ended already, it runs at once. */
  onDispose(end: () => void): void
  /** Has a provider build its value again. */
  invalidate(provider: Provider<unknown>): void
  invalidateSelf(): void
  /** False after a rebuild or disposal: test it after every wait. */
  readonly isCurrent: boolean
  /** False when the last watcher has gone, a moment before the disposal: it may still come back. */
  readonly isWanted: boolean
  /**
   * Runs once, at once or as soon as a view on the screen shows what this provider makes, unless the returned
   * function is called before. Who only listens sees nothing.
   */
  whenSeen(run: () => void): () => void
}

export type Observer = (provider: string, error: unknown) => void
