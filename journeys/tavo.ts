// What every journey starts with: a service of its own, with the app at its address, and its controls.
import { expect as baseExpect, type Locator, type Page } from '@playwright/test'
import { type Service, startService } from '../service/service'
import { test as base } from './journey'
import { builtScript } from './pages/builds'

export const expect = baseExpect.extend({
  /** `toBeVisible` also holds for what lies under something else. This asks whether somebody could touch it. */
  async toBeSeen(locator: Locator, { timeout }: { timeout?: number } = {}) {
    const isOnTop = () =>
      locator.evaluate(element => {
        const { left, top, width, height } = element.getBoundingClientRect()
        const found = document.elementFromPoint(left + width / 2, top + height / 2)
        return found !== null && (element.contains(found) || found.contains(element))
      })
    const poll = baseExpect.poll(isOnTop, timeout === undefined ? {} : { timeout })
    const error = await (this.isNot ? poll.toBe(false) : poll.toBe(true)).then(
      () => undefined,
      (each: Error) => each,
    )
    return {
      pass: this.isNot ? error !== undefined : error === undefined,
      message: () => `${locator} is covered`,
    }
  },
})

// By itself, `poll` soon looks only once in a second, and journeys spend most of their time waiting for that.
const { poll } = expect
expect.poll = (look, options) =>
  poll(look, {
    intervals: [50, 100, 200],
    ...(typeof options === 'string' ? { message: options } : options),
  })

/** Waits until nothing moves the element any more: a place that is noted on the way is no place to tap. */
export async function standsStill(locator: Locator) {
  await locator.evaluate(async element => {
    const frame = () => new Promise(resolve => requestAnimationFrame(resolve))
    const placeOf = () => JSON.stringify(element.getBoundingClientRect())
    for (let place = '', since = 0; since < 10; since++) {
      if (placeOf() !== place) since = 0
      place = placeOf()
      await frame()
    }
  })
}

/**
 * Stops the time that `page.clock.install` has given a page. A busy machine may come too late for the moment that it has
 * named: time stands still then as well, and so the next one is early enough.
 */
export const stopTime = (page: Page) =>
  expect(async () => page.clock.pauseAt((await page.evaluate(() => Date.now())) + 1_000)).toPass()

/**
 * What `look` gives in the page, frame by frame and without repeats, until it gives `last`. It is for what is seen for a
 * blink: expectations look too seldom.
 */
export function seenUntil<Sight extends string>(
  page: Page,
  last: Sight,
  look: () => Sight,
): Promise<Sight[]> {
  const watch = async (last: Sight, look: () => Sight) => {
    const seen = [look()]
    while (seen.at(-1) !== last) {
      await new Promise(requestAnimationFrame)
      const now = look()
      if (now !== seen.at(-1)) seen.push(now)
    }
    return seen
  }
  return page.evaluate(`(${watch})(${JSON.stringify(last)}, ${look})`)
}

/** Scrolls on until this is in view; a step follows only when the page has drawn the one before, or a busy one would overshoot. */
export async function scrollTo(goal: Locator, step: number) {
  const page = goal.page()
  await page.mouse.move(200, 500)
  await expect(async () => {
    await page.mouse.wheel(0, step)
    await page.evaluate(async () => {
      for (let frames = 0; frames < 2; frames++) await new Promise(requestAnimationFrame)
    })
    expect(
      await goal.evaluateAll(all =>
        all.some(each => {
          const { top, bottom } = each.getBoundingClientRect()
          return bottom > 0 && top < innerHeight
        }),
      ),
    ).toBe(true)
  }).toPass({ intervals: [0] })
}

interface Fault {
  path: string
  method?: string
  times?: number
  delayMs?: number
  status?: number
  body?: unknown
  headers?: Record<string, string>
  drop?: 'before' | 'after'
  stallAfter?: number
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
  /** From now on each answer takes as long as by a phone's line: for what is seen while something loads. */
  takeTime = () => this.misbehave({ path: '/v1/*', delayMs: 200 })
  /** Lets late answers come now. Those that were to be late must have been asked for: a busy phone may do so later. */
  async behave() {
    const faults = async (): Promise<(Fault & { met?: true })[]> => this.ask('GET', 'faults')
    await expect.poll(async () => (await faults()).filter(each => each.delayMs && !each.met)).toEqual([])
    await this.ask('DELETE', 'faults')
  }

  configure = (sections: object) => this.ask('PUT', 'config', sections)

  /** Does something as this member, without a phone. It throws what the service refuses: `rejects` and `toPass` expect that. */
  async as(username: string, method: string, path: string, body?: object) {
    const { accessToken } = await this.ask('POST', 'logins', { username })
    return this.send(method, `/v1/${path}`, body, { authorization: `Bearer ${accessToken}` })
  }

  idOf = async (username: string): Promise<string> => (await this.ask('POST', 'logins', { username })).userId

  /** The requests for this path, which may end in "*". */
  async requests(path = '*') {
    const all: LoggedRequest[] = await this.ask('GET', 'requests')
    return all.filter(each =>
      path.endsWith('*') ? each.path.startsWith(path.slice(0, -1)) : each.path === path,
    )
  }

  ask = (method: string, path: string, body?: unknown) => this.send(method, `/control/${path}`, body)

  private async send(method: string, path: string, body?: unknown, signedIn = {}) {
    const answer = await fetch(this.address + path, {
      method,
      headers: { ...signedIn, ...(body !== undefined && { 'content-type': 'application/json' }) },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    })
    const text = await answer.text()
    if (!answer.ok) throw new Error(`${method} ${path}: ${answer.status} ${text}`)
    return text && JSON.parse(text)
  }
}

interface Fixtures {
  service: Service
  controls: Controls
  failures: undefined
}

export const test = base.extend<Fixtures>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of needed fixtures from it.
  service: async ({}, use) => {
    const service = await startService()
    await use(service)
    await service.close()
  },
  baseURL: ({ service }, use) => use(service.address),
  controls: ({ service }, use) => use(new Controls(service.address)),
  // No journey passes while the app reports an error that nobody sees.
  failures: [
    async ({ page }, use) => {
      const failures: string[] = []
      page.on('pageerror', error => failures.push(String(error)))
      page.on('console', message => {
        if (message.type() === 'error' && /^(FATAL|error): |Content Security Policy/.test(message.text()))
          failures.push(message.text())
      })
      await use(undefined)
      expect(failures).toEqual([])
    },
    { auto: true },
  ],
})

let plantLogin: Promise<string> | undefined

/** For journeys that begin behind the login: the phone knows the account already. */
export async function signIn(page: Page, controls: Controls, username = 'mira') {
  plantLogin ??= builtScript('plant_login')
  const tokens = await controls.ask('POST', 'logins', { username })
  await page.goto(`${controls.address}/control/blank`)
  await page.evaluate(await plantLogin)
  await page.evaluate(given => window.plantLogin(given), tokens)
  await page.goto(controls.address)
  await page.getByRole('navigation').waitFor()
}

/** Waits until the phone of this member hears news at once: of what happens before that, it learns only later. */
export const hearsNews = (controls: Controls, memberId: string) =>
  expect
    .poll(
      async () => (await controls.ask('POST', 'events', { memberId, name: 'anybody there' })).sockets,
      // For expectations outside of a test, Playwright's own limit would be 5 s.
      { timeout: 30_000 },
    )
    .toBe(1)

/** Signs in as people do, with a code from their mail. */
export async function signInByMail(page: Page, controls: Controls, email = 'mira@tavo.test') {
  await page.goto('/login/email')
  await enterByMail(page, controls, email)
}

/** From the page that asks for the address. */
export async function enterByMail(page: Page, controls: Controls, email: string) {
  await page.getByLabel('Email', { exact: true }).fill(email)
  await page.getByRole('button', { name: 'Get the code' }).tap()
  const code = page.getByLabel('Code from the email')
  await code.waitFor()
  await code.fill((await controls.ask('GET', `mail?to=${email}`)).code)
  await page.getByRole('navigation').waitFor()
}
