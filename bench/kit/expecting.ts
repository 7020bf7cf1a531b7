import type { Page } from '@playwright/test'

const patience = 60_000

/**
 * What a page waits for in a loop of its own has no end. Here it fails by its name when it does not come, and the next
 * figure follows: `expecting('the first row', page).evaluate(…)`.
 */
export function expecting(what: string, page: Page): Pick<Page, 'evaluate'> {
  const evaluate = async (...args: Parameters<Page['evaluate']>) => {
    let timer: NodeJS.Timeout | undefined
    const late = new Promise<never>((_, reject) => {
      const missed = new Error(`${what}: still missing after ${patience / 1000} s`)
      timer = setTimeout(() => reject(missed), patience)
    })
    return Promise.race([page.evaluate(...args), late]).finally(() => clearTimeout(timer))
  }
  return { evaluate: evaluate as Page['evaluate'] }
}
