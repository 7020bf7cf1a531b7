import { test as base } from '@playwright/test'
import { servePage } from './serve'

export { expect } from '@playwright/test'

/** Starts with the page "kit" open. */
export const test = base.extend<object, { url: string }>({
  url: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of needed fixtures from it.
    async ({}, use) => {
      const server = await servePage('kit')
      await use(server.url)
      await server.stop()
    },
    { scope: 'worker' },
  ],
  page: async ({ page, url }, use) => {
    await page.goto(url)
    await use(page)
  },
})
