import { test as base } from '../journey'
import { pageAddress } from './builds'

export { expect } from '@playwright/test'

/** Starts with the page "kit" open. */
export const test = base.extend({
  page: async ({ page }, use) => {
    await page.goto(await pageAddress('kit'))
    await use(page)
  },
})
