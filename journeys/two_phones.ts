import type { Page } from '@playwright/test'
import { test as base, signIn } from './tavo'

/** `page` is the phone of Mira. Beside it lies that of Tom. */
export const test = base.extend<{ toms: Page }>({
  toms: async ({ browser, controls }, use, { slow }) => {
    slow()
    const context = await browser.newContext()
    const page = await context.newPage()
    await signIn(page, controls, 'tom.hale')
    await use(page)
    await context.close()
  },
})
