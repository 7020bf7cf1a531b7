// What the stack of pages promises, tried on a small app of its own (pages/navigation.tsx).
import { type CDPSession, expect, type Page } from '@playwright/test'
import { test as base, moving } from './journey'
import { pageAddress } from './pages/builds'
import type { Session } from './pages/navigation'

const test = base.extend<{ start: (path?: string, session?: Session) => Promise<App> }>({
  start: async ({ page }, use) => {
    const errors: Error[] = []
    page.on('pageerror', error => errors.push(error))
    await use(async (path = '', session) => {
      const app = new App(page, await page.context().newCDPSession(page))
      await page.addInitScript(value => {
        if (location.protocol !== 'about:') window.startSession = value as Session
      }, session ?? 'in')
      await page.goto((await pageAddress('navigation')) + path)
      if (session !== 'restoring') await app.known()
      return app
    })
    expect(errors).toEqual([])
  },
})

// Half of what the stack promises is about pages that move.
test.use(moving)

type Point = [x: number, y: number]

class App {
  constructor(
    readonly page: Page,
    readonly devtools: CDPSession,
  ) {}

  known = () => this.page.waitForFunction(() => window.nav !== undefined)
  still = () => this.page.waitForFunction(() => window.nav.pages.every(page => page.phase === 'here'))

  /** Runs as the app itself would: `page.evaluate` counts as a touch, which hides faults of Back. */
  async run(expression: string) {
    await this.devtools.send('Runtime.evaluate', { expression: `void (${expression})`, userGesture: false })
    await this.still()
  }

  async tap(name: string | RegExp) {
    await this.page.getByRole('button', { name, exact: true }).last().tap()
    await this.still()
  }

  async back() {
    await this.page.evaluate(() => void history.back())
    await this.settled()
  }

  /** Waits until the browser's history is where the stack wants it, and nothing moves. */
  async settled() {
    await this.page.waitForFunction(
      () => history.state.step === (window.nav.canPop || window.nav.top.guards.size ? 3 : 0),
    )
    await this.still()
  }

  touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    this.devtools.send('Input.dispatchTouchEvent', { type, touchPoints })

  async draw([x, y]: Point, [toX, toY]: Point) {
    await this.touch('touchStart', [{ x, y }])
    for (let part = 0; part <= 1; part += 0.125)
      await this.touch('touchMove', [{ x: x + (toX - x) * part, y: y + (toY - y) * part }])
  }

  letGo = () => this.touch('touchEnd', [])

  /** The pages of the root stack from the bottom, then those of the chosen tab. */
  stack = () =>
    this.page.evaluate(() => {
      const { nav } = window
      const name = (page: (typeof nav.pages)[number]) =>
        page.location ?? (page.route.tabs ? 'tabs' : page.kind)
      return [...nav.stack(), ...nav.stack(nav.tab)].map(name).join(' ')
    })
}

test('a page gives its value to whoever pushed it, and nothing after Back', async ({ start, page }) => {
  const app = await start()
  const results = () => page.evaluate(() => (window as unknown as { results: unknown[] }).results)
  await app.run(`results = []`)
  for (const close of [`nav.pop('value')`, 'history.back()']) {
    await app.run(`nav.push('/posts/1').then(value => results.push(value ?? 'nothing'))`)
    await app.run(close)
    await app.settled()
  }
  expect(await results()).toEqual(['value', 'nothing'])
})

test('each Back closes exactly the top thing, page or sheet', async ({ start }) => {
  const app = await start()
  await app.tap('Member 3')
  await app.tap('Comments')
  await app.tap('Member 1')
  const seen = [await app.stack()]
  for (let i = 0; i < 3; i++) {
    await app.back()
    seen.push(await app.stack())
  }
  expect(seen).toEqual([
    'tabs /posts/3?from=list /posts/3/comments /posts/1?from=list /reels',
    'tabs /posts/3?from=list /posts/3/comments /reels',
    'tabs /posts/3?from=list /reels',
    'tabs /reels',
  ])
})

test('Back never leaves the app from inside, though nobody touched the screen', async ({ start, page }) => {
  const app = await start()
  // A browser skips entries that were added without a touch: the stack must live on those that it has at first.
  await app.run(`nav.push('/posts/1')`)
  const entries = await page.evaluate(() => navigation.entries().length)
  for (const location of ['/posts/2', '/posts/3', '/call']) await app.run(`nav.push('${location}')`)
  const seen = []
  for (let i = 0; i < 5; i++) {
    seen.push(await app.stack())
    // What Android's Back becomes in the browser; on a desktop only this key does.
    await page.keyboard.press('Escape')
    await app.settled()
  }
  expect(seen).toEqual([
    'tabs /posts/1 /posts/2 /posts/3 /call /reels',
    'tabs /posts/1 /posts/2 /posts/3 /reels',
    'tabs /posts/1 /posts/2 /reels',
    'tabs /posts/1 /reels',
    'tabs /reels',
  ])
  expect(await page.evaluate(() => navigation.entries().length)).toBe(entries)
})

test('a fault takes no more than its page, whether that is drawn or closes', async ({ start, page }) => {
  const app = await start()
  const below = page.locator('.ticks').first()
  await below.evaluate(element => element.setAttribute('data-same', ''))
  await app.run(`nav.push('/faults/drawing')`)
  await app.run(`isMended = true`)
  await app.tap('Again')
  await expect(page.getByRole('heading', { name: 'Sound' })).toBeVisible()
  await app.back()
  for (const close of ['nav.pop()', `nav.replace('/posts/1')`, `nav.go('/reels')`]) {
    await app.run(`nav.push('/faults/closing')`)
    await app.run(close)
  }
  await expect(below).toHaveAttribute('data-same')
  await expect(below).toHaveAttribute('data-current', 'true')
})

test('a covered page keeps its place and its life, unseen and out of reach', async ({ start, page }) => {
  const app = await start()
  const list = page.locator('.list').first()
  await list.evaluate(element => {
    element.scrollTop = 30_000
  })
  const ticks = page.locator('.ticks').first()
  const state = () =>
    ticks.evaluate(element => ({
      ...element.dataset,
      isSeen: element.checkVisibility({ visibilityProperty: true, contentVisibilityAuto: true }),
      isInert: !!element.closest('[inert]'),
    }))
  const free = { current: 'true', painted: 'true', isSeen: true, isInert: false }
  const under = { ...free, current: 'false', isInert: true }
  const states = [await state()]
  for (const move of [`nav.open('sheet', () => 'A sheet')`, `nav.push('/posts/1')`]) {
    await app.run(move)
    states.push(await state())
  }
  const before = Number(await ticks.textContent())
  await expect.poll(async () => Number(await ticks.textContent())).toBeGreaterThan(before + 2)
  for (let i = 0; i < 2; i++) {
    await app.back()
    states.push(await state())
  }
  expect(states).toEqual([free, under, { ...under, painted: 'false', isSeen: false }, under, free])
  expect(await list.evaluate(element => element.scrollTop)).toBe(30_000)
})

test('a form with changes asks before Back, once', async ({ start, page }) => {
  const app = await start()
  const question = page.getByRole('alertdialog', { name: 'Discard changes?' })
  const field = page.getByLabel('Field 0')
  await app.tap('Compose')
  await field.fill('words')
  await app.back()
  await expect(question).toHaveCount(1)
  await app.tap('Keep editing')
  await expect(question).toHaveCount(0)
  await expect(field).toBeFocused()

  // The second of two quick presses answers the question or finds it open; the form stays in any case.
  await page.evaluate(() => {
    history.back()
    setTimeout(() => history.back(), 30)
  })
  await expect.poll(() => page.evaluate(() => history.state.step)).toBe(3)
  await app.settled()
  expect(await app.stack()).toMatch(/^tabs \/posts\/new( popup)? \/reels$/)
  await expect(field).toHaveValue('words')

  if (await question.count()) await app.tap('Keep editing')
  await app.back()
  await app.tap('Discard')
  expect(await app.stack()).toBe('tabs /reels')
})

test('a sheet closes itself and the page that opened it', async ({ start, page }) => {
  const app = await start()
  await app.tap('Member 3')
  await app.tap('More')
  await app.tap('Delete post')
  await app.settled()
  expect(await app.stack()).toBe('tabs /reels')
  await expect(page).toHaveURL(/\/reels$/)
})

test('a reload keeps the stack and what its pages were given; Back and Forward stay in step', async ({
  start,
  page,
}) => {
  const app = await start()
  await app.tap('Member 3')
  await app.tap('Member 5')
  await page.reload()
  await app.known()
  expect(await app.stack()).toBe('tabs /posts/3?from=list /posts/5?from=list /reels')
  await expect(page.getByRole('heading', { name: 'Post 5 list {"seen":5}' })).toBeVisible()
  await app.back()
  await app.back()
  expect(await app.stack()).toBe('tabs /reels')
  await page.goForward()
  await app.settled()
  expect(await app.stack()).toBe('tabs /reels')
  await expect(page).toHaveURL(/\/reels$/)
})

test('the app knows its place in the history when it was loaded again in the middle of a way back', async ({
  start,
  page,
}) => {
  let lost = 0
  await page.exposeFunction('moveWasLost', () => void lost++)
  await page.addInitScript(() => {
    const { traverseTo } = window.navigation
    // Asked for by name is only what has led nowhere before.
    window.navigation.traverseTo = key => {
      void Reflect.get(window, 'moveWasLost')()
      return traverseTo.call(window.navigation, key)
    }
  })
  const app = await start()
  for (let loads = 0; loads < 3; ) {
    await app.run(`nav.push('/posts/2')`)
    await app.settled()
    // Busy, so that the browser begins to load the page before it has gone back.
    const expression =
      'setTimeout(() => { nav.pop(); for (const end = Date.now() + 200; Date.now() < end; ); })'
    await app.devtools.send('Runtime.evaluate', { expression })
    // Now and then the way back comes first, and the browser loads nothing: that round does not count.
    const load = page.reload().then(() => loads++)
    await load.catch(error => expect(`${error}`).toContain('ERR_ABORTED'))
    await app.known()
  }
  const before = await app.stack()
  await app.run(`nav.push('/posts/3')`)
  await app.settled()
  await app.back()
  expect([await app.stack(), lost]).toEqual([before, 0])
})

test('a way back that the browser refuses is tried again by the next press, and not for ever', async ({
  start,
  page,
}) => {
  const app = await start()
  await app.run(`nav.push('/posts/1')`)
  await app.settled()
  const refused = page.evaluate(() => {
    const { go } = history
    history.go = () => {}
    return new Promise<void>(done => {
      window.navigation.traverseTo = () => {
        history.go = go
        const refuse = () => Promise.reject(new DOMException('Invalid key', 'InvalidStateError'))
        setTimeout(done)
        return { committed: refuse(), finished: refuse() }
      }
    })
  })
  await app.run(`nav.pop()`)
  await refused
  await app.back()
  expect(await app.stack()).toBe('tabs /reels')
})

test('Back leaves the app also where the browser has forgotten the oldest of its fifty entries', async ({
  start,
  page,
}) => {
  const app = await start()
  for (let i = 0; i < 14; i++) {
    await page.goto(new URL(`/posts/${i}`, page.url()).href)
    await app.known()
    await app.tap('Comments')
    await app.settled()
  }
  // Of the lowest document two entries are left: we go to the upper one.
  await page.evaluate(() => void setTimeout(() => history.go(2 - history.length)))
  await page.waitForURL(/\/posts\/1\/comments/)
  await app.known()
  await app.back()
  expect(await app.stack()).toBe('/posts/1')
})

for (const hasNames of [true, false])
  test(`what is opened while a busy phone still goes back stays open${hasNames ? '' : ', on older iPhones, too'}`, async ({
    start,
    page,
  }) => {
    if (!hasNames)
      await page.addInitScript(() => Object.defineProperty(window, 'navigation', { value: undefined }))
    const app = await start('posts/1')
    await app.run(`nav.push('/posts/2')`)
    await page.evaluate(() => {
      const late = <T>(act: () => T) => new Promise<T>(done => setTimeout(() => done(act()), 1_200))
      const { go } = history
      history.go = steps => void late(() => go.call(history, steps))
      if (!window.navigation) return
      const { traverseTo } = navigation
      navigation.traverseTo = key => {
        const move = late(() => traverseTo.call(navigation, key))
        return { committed: move.then(each => each.committed!), finished: move.then(each => each.finished!) }
      }
    })
    const moved = page.evaluate(
      () => new Promise<void>(done => window.addEventListener('popstate', () => done(), { once: true })),
    )
    await app.run(`nav.pop()`)
    await app.run(`nav.push('/posts/3')`)
    await moved
    expect(await app.stack()).toBe('/posts/1 /posts/3')
    await app.settled()
    await expect(page).toHaveURL(/\/posts\/3$/)
  })

test('what the app is opened at waits until the session is known', async ({ start, page }) => {
  const app = await start('posts/7?from=recommended', 'restoring')
  await page.reload()
  await expect(page.getByText('Tavo')).toBeVisible()
  await expect(page).toHaveURL(/\/posts\/7\?from=recommended$/)
  await app.run('signIn()')
  await expect(page.getByRole('heading', { name: 'Post 7 recommended' })).toBeVisible()
  expect(await app.stack()).toBe('/posts/7?from=recommended')
  await page.goBack()
  await expect(page).toHaveURL('about:blank')
})

test('an address from outside breaks nothing', async ({ start, page }) => {
  for (const [path, title] of [
    ['posts/%E0%A4%A', 'Nothing here'],
    ['//evil.example/posts/1', 'Nothing here'],
    ['nowhere?a=%', 'Nothing here'],
    ['posts/%3Cb%3E%2F..', 'Post <b>/.. null'],
  ] as const) {
    const app = await start(path)
    await expect(page.getByRole('heading', { name: title })).toBeVisible()
    await app.run(`nav.push('/posts/1')`)
    await app.run(`nav.push('//evil.example/%')`)
    await expect(page.getByRole('heading', { name: 'Nothing here' }).last()).toBeVisible()
    await app.back()
    await expect(page).toHaveURL(/\/posts\/1$/)
  }
})

test('a sheet opened in a tab leaves the other tabs usable', async ({ start }) => {
  const app = await start()
  await app.tap('Create')
  expect(await app.stack()).toBe('tabs /reels sheet')
  await app.page.getByRole('tab', { name: '/live' }).tap()
  expect(await app.stack()).toBe('tabs /live')
  await app.page.getByRole('tab', { name: '/reels' }).tap()
  await app.back()
  expect(await app.stack()).toBe('tabs /reels')
})

test('a tab follows the finger, and so does a page from the left edge', async ({ start, page }) => {
  const app = await start()
  await app.draw([300, 400], [150, 410])
  await expect(page.getByRole('heading', { name: '/live' })).toBeInViewport()
  await expect(page.getByRole('heading', { name: '/reels' })).toBeInViewport()
  await app.letGo()
  await expect.poll(app.stack).toBe('tabs /live')

  // The finger begins at the edge, or anywhere on a page that allows it.
  for (const [location, from] of [
    ['/posts/1', 5],
    ['/call', 150],
  ] as const) {
    await app.run(`nav.push('${location}')`)
    await app.draw([from, 400], [from + 195, 400])
    // The page below is seen, but still out of reach.
    await expect(page.getByRole('heading', { name: '/live', includeHidden: true })).toBeInViewport()
    await app.letGo()
    await expect.poll(app.stack).toBe('tabs /live')
  }
})

test('a page lies straight again after something has opened over it under the finger', async ({
  start,
  page,
}) => {
  const app = await start('posts/1')
  await app.run(`nav.push('/posts/2')`)
  await app.draw([5, 400], [200, 400])
  await page.evaluate(() => void window.nav.push('/posts/3'))
  await app.letGo()
  await app.still()
  await app.back()
  expect(await app.stack()).toBe('/posts/1 /posts/2')
  const left = () =>
    page.evaluate(() => document.querySelector('[data-phase="here"]:not([inert])')!.getBoundingClientRect().x)
  expect(await left()).toBe(0)
})

test('a sheet goes down with the finger, unless that turns back early, and with nothing else', async ({
  start,
  page,
}) => {
  const app = await start('posts/1')
  await app.run(`nav.push('/posts/1/comments')`)
  // Scrolls as the browser does for somebody who uses a screen reader.
  const movesFor = (row: Element) =>
    new Promise<void>(done => {
      document.addEventListener('scroll', () => requestAnimationFrame(() => done()), {
        capture: true,
        once: true,
      })
      row.scrollIntoView({ block: 'end' })
    })
  await page.getByRole('dialog').getByRole('button', { name: 'Member 0' }).evaluate(movesFor)
  expect(await app.stack()).toBe('/posts/1 /posts/1/comments')
  await app.draw([200, 185], [200, 300])
  await page.waitForTimeout(150) // a finger that rests before it is lifted throws nothing
  await app.letGo()
  await expect(page.getByPlaceholder('Comment')).toBeInViewport({ ratio: 0.9 })
  await expect.poll(app.stack).toBe('/posts/1 /posts/1/comments')
  await app.draw([200, 185], [200, 600])
  await app.letGo()
  await expect.poll(app.stack).toBe('/posts/1')
})

test('menus and dialogs are entries: the keyboard goes in and back, Escape and Back close just them', async ({
  start,
  page,
}) => {
  await page.addInitScript(() => {
    const Native = CloseWatcher
    window.CloseWatcher = class extends Native {
      constructor() {
        super()
        document.documentElement.dataset.watchers = String(++made)
      }
      override destroy() {
        super.destroy()
        document.documentElement.dataset.watchers = String(--made)
      }
    }
    let made = 0
  })
  const app = await start()
  await app.tap('Member 3')
  const opener = page.getByRole('button', { name: 'Sort' }).last()
  for (const close of ['Escape', 'Back', 'outside']) {
    await opener.press('Enter')
    await expect(page.getByRole('menu')).toBeFocused()
    expect(await app.stack()).toBe('tabs /posts/3?from=list popup /reels')
    await expect(page.locator('html')).toHaveAttribute('data-watchers', '1')
    if (close === 'Escape') await page.keyboard.press('Escape')
    else if (close === 'Back') await app.back()
    else await page.touchscreen.tap(200, 700)
    await app.settled()
    expect(await app.stack()).toBe('tabs /posts/3?from=list /reels')
    await expect(opener).toBeFocused()
  }
  await opener.press('Enter')
  await expect(page.getByRole('menu')).toBeFocused()
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('button', { name: 'Sort by date' })).toBeFocused()
})

test('Escape closes just the top thing in Safari, too, unless it gives up a composed word', async ({
  start,
  page,
}) => {
  await page.addInitScript(() => {
    Reflect.deleteProperty(window, 'CloseWatcher')
  })
  const app = await start()
  await app.tap('Member 3')
  await page.getByRole('button', { name: 'Sort' }).last().press('Enter')
  await expect(page.getByRole('menu')).toBeFocused()
  await page.keyboard.press('Escape')
  await app.settled()
  expect(await app.stack()).toBe('tabs /posts/3?from=list /reels')
  await page.locator('body').dispatchEvent('keydown', { key: 'Escape', keyCode: 229 })
  expect(await app.stack()).toBe('tabs /posts/3?from=list /reels')
  await page.keyboard.press('Escape')
  await app.settled()
  expect(await app.stack()).toBe('tabs /reels')
})
