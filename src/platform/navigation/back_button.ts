/** A stack as it outlives a reload. */
export type SavedStack = readonly { readonly location: string; readonly extra?: unknown }[]

/** What the navigator needs of the world around the page. */
export interface BackButton {
  /** What the app was opened or reloaded at; absent when it was simply started. */
  readonly opened?: SavedStack
  listen(heard: () => void): void
  /** Armed, Back comes to the listener; otherwise it leaves the app. */
  arm(isArmed: boolean): void
  save(stack: SavedStack, location: string): void
  dispose(): void
}

interface Step {
  step?: number
  stack?: SavedStack
}

const armedStep = 3
const currentState = () => (history.state ?? {}) as Step

/**
 * Hears the phone's Back. The browser's history holds no pages, only four like steps: on step 0
 * Back leaves the app, on step 3 it comes to us and we return to step 3. Three steps, not one, so
 * that quick presses are counted while the page is busy.
 *
 * Nothing is added after the first time, only replaced and traversed: after one entry that was
 * added without a touch, Chromium's Back skips every entry of the document and leaves the app.
 */
export class BrowserBackButton implements BackButton {
  readonly opened?: SavedStack
  #heard = () => {}
  #step = currentState().step ?? 0
  #isArmed = false
  /** The step that we are moving to. */
  #goal: number | undefined
  #watcher: CloseWatcher | undefined
  #latest: [SavedStack, string] = [[], '/']
  readonly #end = new AbortController()

  constructor() {
    // Kept in the history's state: on Android the session storage is empty after the browser was ended.
    const saved = currentState().stack
    if (saved?.length) this.opened = saved
    else if (location.pathname !== '/') this.opened = [{ location: location.pathname + location.search }]

    history.scrollRestoration = 'manual'
    navigation.addEventListener(
      'currententrychange',
      event => {
        if (event.navigationType !== 'traverse') return
        const step = currentState().step ?? 0
        const presses = this.#isArmed && step !== this.#goal ? this.#step - step : 0
        this.#step = step
        for (let i = 0; i < presses; i++) this.#heard()
        this.#settle()
      },
      { signal: this.#end.signal },
    )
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
    this.#watcher?.destroy()
  }

  #write() {
    const [stack, path] = this.#latest
    // Two slashes at the start would name another host, which the browser refuses with an error.
    const url = new URL(path.replace(/^[\\/]*/, '/'), location.origin)
    try {
      history.replaceState({ step: this.#step, stack }, '', url)
    } catch {
      // An extra that cannot be copied does not outlive a reload.
      const bare = stack.map(page => ({ location: page.location }))
      history.replaceState({ step: this.#step, stack: bare }, '', url)
    }
  }

  /** One move at a time, to a named entry: a relative move that is made twice would leave the app. */
  #settle() {
    const wanted = this.#isArmed ? armedStep : 0
    if (this.#goal !== undefined || this.#step === wanted) return
    const entry = navigation.entries()[navigation.currentEntry!.index + wanted - this.#step]
    // Steps ahead can also belong to a document that was opened from here and left again.
    if (!entry?.sameDocument) {
      while (this.#step < armedStep) history.pushState({ step: ++this.#step }, '')
      return this.#write()
    }
    this.#goal = wanted
    const settled = () => {
      this.#goal = undefined
      this.#write()
      this.#settle()
    }
    navigation.traverseTo(entry.key).finished!.then(settled, settled)
  }

  /**
   * On Android a CloseWatcher hears Back before history does, also before the first touch.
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
