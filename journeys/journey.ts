// What holds in every journey, on each of its phones, so that none has to think of it.
import { setTimeout as wait } from 'node:timers/promises'
import { type Browser, type BrowserContext, test as base, type Locator, type Page } from '@playwright/test'

declare global {
  interface Window {
    /** So many of the next presses, after the first, belong to one gesture with it. */
    pressTogether(more: number): void
  }
}

/**
 * Runs in every page, before the app. A journey is quicker than any finger: the app would take two presses in one place
 * for a double tap, and drop the second one. It does not where something was typed in between.
 */
function pressCalmly() {
  let together = 0
  const forget = () => document.dispatchEvent(new Event('input'))
  const press = () => (together > 0 ? together-- : forget())
  window.addEventListener('pointerdown', event => event.isPrimary && press(), { capture: true })
  // That of a key has no finger.
  window.addEventListener('click', event => event.isTrusted && event.detail === 0 && press(), {
    capture: true,
  })
  window.pressTogether = more => {
    forget()
    together = more + 1
  }
}

/** Lets a double click be one, for those who ask for it. `tapTwice` does the same for fingers. */
function keepDoubleClicks(page: Page) {
  const locators: Pick<Locator, 'dblclick'> = Object.getPrototypeOf(page.locator('html'))
  const { dblclick } = locators
  locators.dblclick = async function (this: Locator, options) {
    await this.page().evaluate(() => window.pressTogether(1))
    return dblclick.call(this, options)
  }
}

/**
 * Lets fingers press a row once it lies still, as people do: one that has just moved takes no press, and on a busy machine a
 * list moves between two looks. Whoever tries just that presses by `page.touchscreen`.
 */
function waitForRows(page: Page) {
  const locators: Pick<Locator, 'tap'> = Object.getPrototypeOf(page.locator('html'))
  const { tap } = locators
  const hasMoved = (element: Element) => element.closest('li[aria-disabled=true]') !== null
  locators.tap = async function (this: Locator, options) {
    const look = () => this.evaluate(hasMoved, undefined, options).catch(() => false)
    for (let looks = 0; looks < 40 && (await look()); looks++) await wait(50)
    return tap.call(this, options)
  }
}

/** What a route still waits for when its phone is put away fails nobody: neither this journey nor the next. */
function endQuietly(context: BrowserContext) {
  const { close } = context
  context.close = async options => {
    // Holds from the call on. The browser's answer would never come from a page or worker that is stuck.
    for (const each of [context, ...context.pages()])
      each.unrouteAll({ behavior: 'ignoreErrors' }).catch(() => {})
    await close.call(context, options)
  }
}

/** `test.use(moving)`: everything moves, as on most phones. Elsewhere nothing does, which is quicker. */
export const moving = { contextOptions: { reducedMotion: 'no-preference' } } as const

export const test = base.extend<{ noPhoneLeft: undefined }, { browser: Browser }>({
  browser: [
    async ({ browser }, use) => {
      const { newContext } = browser
      browser.newContext = async options => {
        const context = await newContext.call(browser, options)
        await context.addInitScript(pressCalmly)
        endQuietly(context)
        return context
      }
      const page = await browser.newPage()
      keepDoubleClicks(page)
      waitForRows(page)
      await page.close()
      await use(browser)
    },
    { scope: 'worker' },
  ],
  // The phones of others would go on beside the next journeys.
  noPhoneLeft: [
    async ({ browser }, use) => {
      await use(undefined)
      await Promise.all(browser.contexts().map(each => each.close()))
    },
    { auto: true },
  ],
})
