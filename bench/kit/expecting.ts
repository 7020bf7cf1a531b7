import type { Page } from '@playwright/test'

const patience = 60_000

/** Fails with the name of what does not come in time, so that the next figure can follow. */
export async function within<T>(what: string, coming: Promise<T>): Promise<T> {
  let timer: NodeJS.Timeout | undefined
  const late = new Promise<never>((_, reject) => {
    const missed = new Error(`${what}: still missing after ${patience / 1000} s`)
    timer = setTimeout(() => reject(missed), patience)
  })
  return Promise.race([coming, late]).finally(() => clearTimeout(timer))
}

/** A loop that waits within the page might never end. So: `expecting('the first row', page).evaluate(…)`. */
export function expecting(what: string, page: Page): Pick<Page, 'evaluate'> {
  const evaluate = (...args: Parameters<Page['evaluate']>) => within(what, page.evaluate(...args))
  return { evaluate: evaluate as Page['evaluate'] }
}
