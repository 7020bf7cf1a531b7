import type { ReactNode } from 'react'
import { swallowRestOfDoubleTap } from '../touch/double_tap'
import type { DrawFault } from './apart'
import { type BackButton, BrowserBackButton, type SavedStack } from './back_button'
import { findPages, type Match } from './matching'
import { type Guard, Page, type PageKind, type Route, splitLocation } from './page'

export interface NavigatorOptions {
  /** One of the routes may hold tabs, and then lies at the bottom of the stack. */
  readonly routes: readonly Route[]
  /** Shows a location that no route fits. */
  readonly notFound: Route['build']
  /** Shown in the place of what a page holds when that breaks. Absent: it breaks whatever is around the pages, too. */
  readonly broken?: DrawFault
  /** The location to show instead of this path, if any. Asked on every move. */
  readonly redirect: (path: string) => string | undefined
  /** The account whose pages these are. What was open before comes back for the same account only. */
  readonly owner?: string | undefined
  /** The location that is opened when nothing comes back; "/" when absent. */
  readonly start?: string
}

/** For a navigator that is over: its late calls move nothing. */
const noBackButton: BackButton = { listen() {}, arm() {}, save() {}, dispose() {} }

/**
 * The stack of pages, in memory, is the truth about what is shown; the browser's history and
 * address follow it. Each tab has a stack of its own, inside the page that holds the tabs.
 */
export class Navigator {
  /** The pages of all stacks, also those on their way out. A new list after every change. */
  pages: readonly Page[] = []
  tab = 0
  readonly #options: NavigatorOptions
  readonly #notFound: Route
  readonly #listeners = new Set<() => void>()
  #backButton: BackButton

  /** The button outlives the navigator: the next one takes it over. */
  constructor(options: NavigatorOptions, backButton: BackButton = new BrowserBackButton()) {
    this.#options = options
    this.#notFound = { path: '', build: options.notFound }
    this.#backButton = backButton
    backButton.listen(() => this.back())
    const { saved } = backButton
    const pages = saved?.owner === options.owner ? saved?.pages : undefined
    this.#restore(pages?.length ? pages : [{ location: options.start ?? '/' }])
  }

  /** Ends the navigator. Whoever waits for a page hears that it has closed. */
  dispose() {
    this.#backButton.listen(() => {})
    this.#backButton.arm(false)
    this.#backButton = noBackButton
    for (const page of this.pages) page.settle()
  }

  // ---- what is shown ----

  get broken() {
    return this.#options.broken
  }

  /** The page that Back would close. */
  get top() {
    return this.#topmost(() => true)
  }

  /** The page that has the keyboard. */
  get inUse() {
    return this.#topmost(page => !page.isUnasked)
  }

  #topmost(fits: (page: Page) => boolean): Page {
    const root = this.stack().findLast(fits)!
    return (root.route.tabs && this.stack(this.tab).findLast(fits)) || root
  }

  /** The pages of the root stack or of a tab, without those on their way out. */
  stack(tab?: number) {
    return this.pages.filter(page => page.tab === tab && page.phase !== 'leaving')
  }

  /** The location of the topmost page that has one: a sheet that a screen opened does not change it. */
  get location() {
    return locationOf(this.stack().findLast(isLocated)!, this.tab)
  }

  /** The location without its query. */
  get path() {
    return splitLocation(this.location).path
  }

  get canPop() {
    return this.stack(this.top.tab).length > 1
  }

  /** Tells of every change; returns what ends that. */
  readonly listen = (heard: () => void) => {
    const listener = () => heard()
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }

  // ---- moving ----

  /**
   * Puts a location on top. Settles when its page closes, with the value it closed with, if any. What comes from
   * `outside` nobody here has asked for.
   */
  push<T>(location: string, extra?: unknown, from?: 'outside'): Promise<T | undefined> {
    const match = this.#find(location).at(-1)!
    if (this.#redirected(location) !== location || match.tab !== undefined) {
      this.go(location)
      return Promise.resolve(undefined)
    }
    return this.#add(pageOf<T>(match, extra), from)
  }

  /** Puts a location, at once, in the place of the topmost one and of what that had opened. The tabs stay. */
  replace(location: string, extra?: unknown) {
    const stack = this.stack()
    const old = stack.findLastIndex(isLocated)
    const match = this.#find(location).at(-1)!
    if (stack[old]!.route.tabs || match.tab !== undefined || this.#redirected(location) !== location)
      return this.go(location)
    this.#remove(stack.slice(old))
    this.#place(pageOf(match, extra))
    this.#moved()
  }

  /**
   * Opens a sheet, dialog or menu of a screen. It covers everything; only a sheet `from` the screen of a tab leaves the
   * bar beside it usable. What comes late disturbs nobody who has gone on: it waits until that screen is in front again,
   * and does not come when it has closed.
   */
  open<T>(
    kind: PageKind,
    build: (page: Page<T>) => ReactNode,
    from?: Page | 'outside',
  ): Promise<T | undefined> {
    const route: Route = { path: '', kind, build: build as Route['build'] }
    if (from === 'outside') return this.#add(new Page<T>(route), from)
    const show = () =>
      this.#add(new Page<T>(route, undefined, {}, undefined, kind === 'sheet' ? from?.tab : undefined))
    const screen = from?.isSeeThrough ? from.holder : from
    if (!screen || this.#isInFront(screen)) return show()
    return new Promise(resolve => {
      const stop = this.listen(() => {
        if (!this.#isInFront(screen)) return
        stop()
        resolve(show())
      })
      void screen.result.then(() => {
        stop()
        resolve(undefined)
      })
    })
  }

  /** Whether nothing but sheets and dialogs lies over the page. */
  #isInFront(page: Page): boolean {
    const stack = this.stack(page.tab)
    const place = stack.indexOf(page)
    if (place < 0 || stack.slice(place + 1).some(each => !each.isSeeThrough)) return false
    return page.tab === undefined || (page.tab === this.tab && this.#isInFront(this.#tabsHolder!))
  }

  get #tabsHolder() {
    return this.stack().find(page => page.route.tabs)
  }

  /** The root stack becomes what the location names; pages that are already in place stay. */
  go(location: string) {
    this.#show(this.#redirected(location))
  }

  /** Shows a tab as it was left; the one that is shown returns to its screen. */
  switchTab(tab: number) {
    if (tab === this.tab) this.#leave(this.stack(tab).slice(1))
    this.tab = tab
    this.buildTab(tab)
    this.#moved()
  }

  pop(value?: unknown) {
    if (!this.canPop) return false
    this.close(this.top, value)
    return true
  }

  /**
   * Closes any page without asking it; a covered one goes unseen.
   * The only page gives way to the first tab, and a tab's own screen stays.
   */
  close<T>(page: Page<T>, value?: T) {
    const stack = this.stack(page.tab)
    if (!stack.includes(page as Page) || (page.tab !== undefined && stack[0] === page)) return
    page.settle(value)
    if (stack.length === 1) return this.go('/')
    this.#leave([page as Page])
    this.#moved()
  }

  /** The phone's Back. */
  back() {
    this.dismiss(this.top)
  }

  /** Closes a page for the member, whom its guards may ask first. */
  dismiss(page: Page) {
    if (page.isAsking || page.isUnasked || page.phase === 'leaving') return
    const guard = [...page.guards].at(-1)
    if (!guard) return this.close(page)
    const answer = guard()
    const proceed = () => {
      // A guard that has agreed is not asked again, also if something else keeps the page.
      this.#unguard(page, guard)
      this.dismiss(page)
    }
    if (answer === true) return proceed()
    if (answer === false) return
    page.isAsking = true
    void answer
      .finally(() => {
        page.isAsking = false
      })
      .then(isAgreed => isAgreed && proceed())
  }

  /** The newest guard is asked first. Returns what ends it. */
  guard(page: Page, guard: Guard) {
    page.guards.add(guard)
    this.#arm()
    return () => this.#unguard(page, guard)
  }

  // ---- told by the views ----

  /** A finger may move the page aside. */
  hold(page: Page) {
    page.phase = 'held'
    this.#tell()
  }

  /** The page lies still. */
  arrived(page: Page) {
    if (page.phase === 'leaving' || page.phase === 'here') return
    page.phase = 'here'
    this.#tell()
  }

  /** The member has had time to see what somebody else has opened. */
  seen(page: Page) {
    page.isUnasked = false
    this.#tell()
  }

  gone(page: Page) {
    this.#remove([page])
    this.#tell()
  }

  /** Makes the screen of a tab, before that is shown for the first time or drawn into view. */
  buildTab(tab: number) {
    const holder = this.#tabsHolder
    if (!holder || this.stack(tab).length) return
    const route = holder.route.tabs![tab]!
    this.#place(new Page(route, route.path, {}, undefined, tab))
    this.#tell()
  }

  // ---- inside ----

  #add<T>(page: Page<T>, from?: 'outside') {
    page.isUnasked = from === 'outside'
    page.holder = this.#topmost(each => !each.isSeeThrough)
    this.pages = [...this.pages, page as Page]
    this.#moved()
    return page.result
  }

  #place(page: Page) {
    page.phase = 'here'
    this.pages = [...this.pages, page]
  }

  #leave(pages: readonly Page[]) {
    for (const page of this.#withTabs(pages)) {
      page.settle()
      page.phase = 'leaving'
    }
  }

  #remove(pages: readonly Page[]) {
    const removed = new Set(this.#withTabs(pages))
    for (const page of removed) page.settle()
    this.pages = this.pages.filter(page => !removed.has(page))
  }

  /** The screens of the tabs go with the page that holds them. */
  #withTabs(pages: readonly Page[]) {
    if (!pages.some(page => page.route.tabs)) return pages
    return [...pages, ...this.pages.filter(page => page.tab !== undefined)]
  }

  #show(location: string) {
    const matches = this.#find(location)
    const stack = this.stack()
    let kept = 0
    while (kept < matches.length && isAt(stack[kept], matches[kept]!)) kept++
    const { tab } = matches[0]!
    const closed = [...stack.slice(kept), ...(tab === undefined ? [] : this.stack(tab).slice(1))]
    // A new page takes the screen at once; only the return to a page below is animated.
    if (kept < matches.length) {
      this.#remove([...closed, ...this.pages.filter(page => page.phase === 'leaving')])
      for (const match of matches.slice(kept)) this.#place(pageOf(match))
    } else this.#leave(closed)
    if (tab !== undefined) {
      this.tab = tab
      this.buildTab(tab)
    }
    this.#moved()
  }

  /** Shows a whole stack as it was, if its top may be shown now. */
  #restore(stack: SavedStack['pages']) {
    const { location } = stack.at(-1)!
    const target = this.#redirected(location)
    if (target !== location) return this.#show(target)
    // Pages below may have been good only for the last run of the app.
    for (const saved of stack.filter(page => this.#redirected(page.location) === page.location)) {
      const match = this.#find(saved.location).at(-1)!
      if (match.tab !== undefined) this.tab = match.tab
      this.#place(pageOf(match, saved.extra))
    }
    this.buildTab(this.tab)
    this.#moved()
  }

  #redirected(location: string) {
    let target = location
    for (let hops = 0; hops <= 5; hops++) {
      const next = this.#options.redirect(splitLocation(target).path)
      if (next === undefined || next === target) return target
      target = next
    }
    throw new Error(`Redirects without end at ${location}`)
  }

  #find(location: string): readonly Match[] {
    return findPages(this.#options.routes, location) ?? [{ route: this.#notFound, location, params: {} }]
  }

  #unguard(page: Page, guard: Guard) {
    page.guards.delete(guard)
    this.#arm()
  }

  #arm() {
    this.#backButton.arm(this.canPop || this.top.guards.size > 0)
  }

  #moved() {
    swallowRestOfDoubleTap()
    // In this order: on its way to another step, the browser writes when it is there, and not before the page is drawn.
    this.#arm()
    this.#backButton.save({ owner: this.#options.owner, pages: this.#saved() }, this.location)
    this.#tell()
  }

  #saved(): SavedStack['pages'] {
    return this.stack()
      .filter(isLocated)
      .map(page => ({ location: locationOf(page, this.tab), extra: page.extra }))
  }

  #tell() {
    this.pages = [...this.pages]
    for (const listener of [...this.#listeners]) listener()
  }
}

const isLocated = (page: Page) => page.location !== undefined || page.route.tabs !== undefined
const locationOf = (page: Page, tab: number) => page.route.tabs?.[tab]?.path ?? page.location!
const pageOf = <T>({ route, location, params }: Match, extra?: unknown) =>
  new Page<T>(route, location, params, extra)
const isAt = (page: Page | undefined, match: Match) =>
  page?.route === match.route && page.location === match.location
