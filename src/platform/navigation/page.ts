import type { ReactNode } from 'react'
import type { ParamNames } from './location'

/**
 * How a page comes and goes: from the side, from below, by fading.
 * Sheets and popups (dialogs, menus) let the page below show through.
 */
export type PageKind = 'page' | 'fullscreen' | 'fade' | 'sheet' | 'popup'

export interface Route {
  readonly path: string
  readonly build: (page: Page) => ReactNode
  /** 'page' when absent. */
  readonly kind?: PageKind
  /** Closes under a finger that goes to the right anywhere on it, not only from the left edge. */
  readonly swipesAway?: boolean
  /** The path of the page that `go` shows below this one. */
  readonly over?: string
  /** It acts on something that it does not show itself: an address leads to the page below it, if any, not to it. */
  readonly isInner?: boolean
  /** Screens side by side inside this page, each at the bottom of a stack of its own. */
  readonly tabs?: readonly Route[]
}

/** A route whose parameters are known to the compiler by the names in its path: '/posts/:id' gives `id`. */
export function route<Path extends string>(
  path: Path,
  build: (params: Record<ParamNames<Path>, string>, page: Page) => ReactNode,
  options?: Omit<Route, 'path' | 'build'>,
): Route {
  return { path, build: page => build(page.params as Record<ParamNames<Path>, string>, page), ...options }
}

/**
 * Asked before the member leaves a page; anything but true keeps it open.
 * While a promise is pending, nothing more is asked.
 */
export type Guard = () => boolean | Promise<boolean>

export function splitLocation(location: string) {
  const [, path = '', query = ''] = /^([^?#]*)\??([^#]*)/.exec(location) ?? []
  return { path, query }
}

let lastId = 0

/** One entry of a stack: a location, or a sheet, dialog or menu that a screen opened. */
export class Page<T = unknown> {
  readonly id = ++lastId
  /** By the steady clock. */
  readonly openedAt = performance.now()
  /** Held: a finger may be moving it aside, so the page below is painted too. */
  phase: 'entering' | 'here' | 'held' | 'leaving' = 'entering'
  readonly guards = new Set<Guard>()
  /** The page below a sheet or popup, which lets it show through. */
  holder: Page | undefined
  isAsking = false
  /** Somebody else has just opened it: the page below is still in use, and Back means neither. */
  isUnasked = false
  settle!: (value?: T) => void
  readonly result = new Promise<T | undefined>(settle => {
    this.settle = settle
  })

  constructor(
    readonly route: Route,
    /** Absent for sheets, dialogs and menus, and for the page that holds the tabs. */
    readonly location?: string,
    readonly params: Readonly<Record<string, string>> = {},
    readonly extra?: unknown,
    /** The tab whose stack holds this page; absent in the root stack. */
    readonly tab?: number,
  ) {}

  get kind(): PageKind {
    return this.route.kind ?? 'page'
  }

  /** The id for what names the page, its heading for instance: screen readers call it by that. */
  get titleId() {
    return `title-${this.id}`
  }

  get isSeeThrough() {
    return this.kind === 'sheet' || this.kind === 'popup'
  }

  get query() {
    return new URLSearchParams(splitLocation(this.location ?? '').query)
  }
}
