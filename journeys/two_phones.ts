import type { Browser, Page } from '@playwright/test'
import { test as base, type Controls, signIn } from './tavo'

async function lendPhone(
  browser: Browser,
  controls: Controls,
  username: string,
  use: (page: Page) => Promise<void>,
) {
  const context = await browser.newContext()
  const page = await context.newPage()
  await signIn(page, controls, username)
  await use(page)
  await context.close()
}

/** `page` is the phone of Mira. Beside it lies that of Tom, or of Anna, whom nobody knows yet, or both. */
export const test = base.extend<{ toms: Page; annas: Page }>({
  toms: async ({ browser, controls }, use, { slow }) => {
    slow()
    await lendPhone(browser, controls, 'tom.hale', use)
  },
  annas: async ({ browser, controls }, use, { slow }) => {
    slow()
    const anna = { username: 'anna', displayName: 'Anna Karenina', coins: 2500 }
    await controls.ask('POST', 'members', anna)
    await lendPhone(browser, controls, anna.username, use)
  },
})
