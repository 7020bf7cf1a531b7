import { isComposing } from '../page/composing'

/** A stack as it outlives a reload. */
export interface SavedStack {
  /** The account that it belongs to; absent for who is signed out. */
  readonly owner?: string | undefined
  readonly pages: readonly { readonly location: string; readonly extra?: unknown }[]
}

/** What the navigator needs of the world around the page. */
export interface BackButton {
  /** The address that the app was opened at; absent when it was reloaded or simply started. */
  readonly opened?: string
  /** What was saved last, also before a reload. */
  readonly saved?: SavedStack | undefined
  listen(heard: () => void): void
  /** Armed, Back comes to the listener; otherwise it leaves the app. */
  arm(isArmed: boolean): void
  save(stack: SavedStack, location: string): void
  dispose(): void
}

interface Step {
  step?: number
  stack?: SavedStack
  hasSteps?: boolean
}

const armedStep = 3
/** In milliseconds. The browser says nothing when a move leads nowhere, or when another one took its place. */
const patience = 1000
/** The same for a move back to step 0, where the browser has no names for steps: a second move would leave the app. */
const longPatience = 5000

const currentState = () => (history.state ?? {}) as Step

/**
 * Our place in the list of the browser, where it has one and knows its place. Firefox may lose it in a full list. So does
 * Chromium after a reload in the middle of a move: the entry that was loaded again is then a copy of the one that the move
 * led to, and stands there as a second one of that name.
 */
function listedPlace() {
  const here = window.navigation?.currentEntry?.index ?? -1
  return here < 0 ? undefined : here
}

/**
 * The step that the browser is on. Its history holds fifty entries and then drops old ones, also of ours: where the
 * browser lists them, the lowest that is left is step 0.
 */
function currentStep() {
  const { step = 0 } = currentState()
  const here = listedPlace()
  if (here === undefined) return step
  const lowest = window.navigation.entries().findLastIndex((entry, i) => i < here && !entry.sameDocument) + 1
  return Math.min(step, here - lowest)
}

/**
 * Goes to a step by its name, where the browser has names: that does no harm when an earlier move there was only late,
 * as on a busy phone. Tells when it has ended, there or not.
 */
function insist(step: number, ended: () => void) {
  // What has arrived is told by `popstate`, which may still wait for its turn.
  const settled = () => void setTimeout(ended)
  const here = listedPlace()
  if (here === undefined) return void setTimeout(ended, step === 0 ? longPatience - patience : 0)
  const entry = window.navigation.entries()[here + step - currentStep()]
  if (!entry?.sameDocument) return settled()
  const { committed, finished } = window.navigation.traverseTo(entry.key)
  // The browser may refuse, and says so twice.
  committed!.catch(() => {})
  finished!.then(settled, settled)
}

/**
 * Whether Back would pass over the steps if they were made now. WebKit does so for good with what was made before the
 * first touch: whoever had come by an invitation left the app with each Back.
 */
const skipsUntouchedSteps = () =>
  typeof CloseWatcher === 'undefined' && navigator.userActivation?.hasBeenActive === false

const isReloaded = () => {
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  return start?.type === 'reload'
}

/**
 * Hears the phone's Back. The browser's history holds no pages, only four like steps: on step 0
 * Back leaves the app, on step 3 it comes to us and we return to step 3. Three steps, not one, so
 * that quick presses are counted while the page is busy.
 *
 * Nothing is added after the first time, only replaced and traversed: after one entry that was
 * added without a touch, Chromium's Back skips every entry of the document and leaves the app.
 */
export class BrowserBackButton implements BackButton {
  readonly opened?: string
  #heard = () => {}
  #step = currentStep()
  /**
   * Whether steps 1 to 3 are there. A document that was opened from step 0 and left again has taken their place, and a list
   * in which the browser is lost may hold copies of others.
   */
  #hasSteps = isReloaded() && !!currentState().hasSteps && !(window.navigation && listedPlace() === undefined)
  #isArmed = false
  /** The step that we are moving to. */
  #goal: { step: number } | undefined
  #watcher: CloseWatcher | undefined
  #latest: [SavedStack | undefined, string] = [currentState().stack, location.pathname + location.search]
  readonly #end = new AbortController()

  constructor() {
    // Kept in the history's state: on Android the session storage is empty after the browser was ended.
    const [saved, address] = this.#latest
    if (!saved && location.pathname !== '/') this.opened = address

    history.scrollRestoration = 'manual'
    const { signal } = this.#end
    window.addEventListener('popstate', () => this.#moved(), { signal })
    // Makes the steps within the first touch, before anything else hears of it.
    window.addEventListener('click', () => this.#settle(), { signal, capture: true, once: true })
    window.addEventListener(
      'pageshow',
      ({ persisted }) => {
        if (persisted) this.#hasSteps = false
      },
      { signal },
    )
    // Also what somebody who listens closes things with on an iPhone, by two fingers.
    const leave = (event: KeyboardEvent) => {
      const isMeant = event.key === 'Escape' && !event.defaultPrevented && !isComposing(event)
      if (isMeant && this.#isArmed) this.#heard()
    }
    if (typeof CloseWatcher === 'undefined') window.addEventListener('keydown', leave, { signal })
  }

  get saved() {
    return this.#latest[0]
  }

  listen(heard: () => void) {
    this.#heard = heard
  }

  arm(isArmed: boolean) {
    this.#isArmed = isArmed
    this.#settle()
    this.#watch()
  }

  save(stack: SavedStack, location: string) {
    this.#latest = [stack, location]
    if (this.#goal === undefined) this.#write()
  }

  dispose() {
    this.#end.abort()
    this.#goal = undefined
    this.#watcher?.destroy()
  }

  #write() {
    const [stack, path] = this.#latest
    // Two slashes at the start would name another host, which the browser refuses with an error.
    const url = new URL(path.replace(/^[\\/]*/, '/'), location.origin)
    const state = { step: this.#step, hasSteps: this.#hasSteps }
    try {
      history.replaceState({ ...state, stack }, '', url)
    } catch {
      // An extra that cannot be copied does not outlive a reload.
      const bare = stack && { ...stack, pages: stack.pages.map(({ location }) => ({ location })) }
      history.replaceState({ ...state, stack: bare }, '', url)
    }
  }

  #moved() {
    const step = currentStep()
    const presses = this.#step - step
    this.#step = step
    // Presses on our way to a step do not end that way. Nobody but us goes forward.
    if (step === this.#goal?.step || presses < 0) this.#arrived()
    else if (this.#isArmed) for (let i = 0; i < presses; i++) this.#heard()
    this.#settle()
  }

  #arrived() {
    this.#goal = undefined
    this.#write()
  }

  /** One move at a time: moves are relative, and one that is made twice would leave the app. */
  #settle() {
    const wanted = this.#isArmed ? armedStep : 0
    const step = currentStep()
    if (step < this.#step) {
      this.#step = step
      this.#hasSteps = false
    }
    if (this.#goal !== undefined || this.#step === wanted) return
    if (this.#step < wanted && !this.#hasSteps) {
      if (skipsUntouchedSteps()) return
      while (this.#step < wanted) history.pushState({ step: ++this.#step }, '')
      this.#hasSteps = true
      return this.#write()
    }
    const from = this.#step
    const goal = { step: wanted }
    this.#goal = goal
    const ended = () => {
      if (this.#goal !== goal) return
      if (wanted > 0) this.#hasSteps = false
      this.#arrived()
      // A way back that was refused twice would be refused for ever: the next press tries again.
      const isSame = wanted === 0 && !this.#isArmed && currentStep() === from
      if (!isSame) this.#settle()
    }
    setTimeout(() => this.#goal === goal && insist(wanted, ended), patience)
    // A relative move, so that presses which come between still count.
    history.go(wanted - this.#step)
  }

  /**
   * On Android a CloseWatcher hears Back before history does, also before the first touch. It hears Escape, too.
   * One at a time, and none made by anybody else: the browser lets one Back close all that were
   * made without a touch.
   */
  #watch() {
    if (typeof CloseWatcher === 'undefined' || this.#isArmed === !!this.#watcher) return
    this.#watcher?.destroy()
    this.#watcher = this.#isArmed ? new CloseWatcher() : undefined
    this.#watcher?.addEventListener('close', () => {
      this.#watcher = undefined
      this.#heard()
      this.#watch()
    })
  }
}
