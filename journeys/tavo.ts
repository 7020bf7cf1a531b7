// What every journey starts with: a service of its own, with the app at its address, and its controls.
import { test as base, expect, type Page } from '@playwright/test'
import { type Service, startService } from '../service/service'

export { expect }

interface Fault {
  path: string
  method?: string
  times?: number
  delayMs?: number
  status?: number
  body?: unknown
  headers?: Record<string, string>
  drop?: 'before' | 'after'
}

interface LoggedRequest {
  method: string
  path: string
  query?: string
  headers: Record<string, string>
  status: number | null
}

/** The controls of the local service. */
export class Controls {
  constructor(readonly address: string) {}

  misbehave = (fault: Fault) => this.ask('POST', 'faults', fault)
  behave = () => this.ask('DELETE', 'faults')
  configure = (sections: object) => this.ask('PUT', 'config', sections)

  /** The requests for this path, which may end in "*". */
  async requests(path = '*') {
    const all: LoggedRequest[] = await this.ask('GET', 'requests')
    return all.filter(each =>
      path.endsWith('*') ? each.path.startsWith(path.slice(0, -1)) : each.path === path,
    )
  }

  async ask(method: string, path: string, body?: unknown) {
    const answer = await fetch(`${this.address}/control/${path}`, {
      method,
      ...(body !== undefined && {
        body: JSON.stringify(body),
        headers: { 'content-type': 'application/json' },
      }),
    })
    const text = await answer.text()
    if (!answer.ok) throw new Error(`${method} /control/${path}: ${answer.status} ${text}`)
    return text && JSON.parse(text)
  }
}

export const test = base.extend<{ service: Service; controls: Controls; failures: undefined }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of needed fixtures from it.
  service: async ({}, use) => {
    const service = await startService()
    await use(service)
    await service.close()
  },
  baseURL: ({ service }, use) => use(service.address),
  controls: ({ service }, use) => use(new Controls(service.address)),
  // No journey passes while something breaks unseen.
  failures: [
    async ({ page }, use) => {
      const failures: string[] = []
      page.on('pageerror', error => failures.push(String(error)))
      page.on('console', message => {
        if (message.type() === 'error' && /^(FATAL|error): /.test(message.text()))
          failures.push(message.text())
      })
      await use(undefined)
      expect(failures).toEqual([])
    },
    { auto: true },
  ],
})

/** The way in for journeys that begin behind it. */
export async function signIn(page: Page, controls: Controls, email = 'mira@tavo.test') {
  await page.goto('/login/email')
  await page.getByLabel('Email', { exact: true }).fill(email)
  await page.getByRole('button', { name: 'Get the code' }).tap()
  const code = page.getByLabel('Code from the email')
  await code.waitFor()
  await code.fill((await controls.ask('GET', `mail?to=${email}`)).code)
  await page.getByRole('navigation').waitFor()
}
