/*
 * Moves real navigators about with a fake back button under them and compares what is shown as one
 * line of text. `start` makes a navigator with a fixed set of routes, and its `shown` names the
 * root stack from the bottom up, then the stack of the current tab. The tests push, close or press
 * Back and read that line, along with the armed state or the saved stack where these matter. Pages
 * on their way out are missing from the line at once, as `stack` leaves them out.
 */
import { expect, test } from 'vitest'
import type { BackButton, SavedStack } from './back_button'
import { Navigator } from './navigator'
import { type Page, route } from './page'

/**
 * Keeps no history: `press` is whatever was last passed to `listen`, so a second navigator that
 * gets the same button takes it over from the first. A stack given to the constructor plays the
 * part of what a reload finds.
 */
class FakeBackButton implements BackButton {
  isArmed = false
  press = () => {}
  constructor(public saved?: SavedStack) {}
  listen(heard: () => void) {
    this.press = heard
  }
  arm(isArmed: boolean) {
    this.isArmed = isArmed
  }
  save(stack: SavedStack) {
    this.saved = stack
  }
  dispose() {}
}

/**
 * `/posts/:id` stands before `/posts/new`, so the latter is found only if matching ranks routes by
 * their fixed segments and not by their order.
 */
function start(back = new FakeBackButton(), owner = 'ann') {
  const nothing = () => null
  const nav = new Navigator(
    {
      routes: [
        route('/login', nothing),
        route('/login/invitation/:code', nothing, { over: '/login' }),
        route('', nothing, { tabs: [route('/', nothing), route('/live', nothing)] }),
        route('/posts/:id', nothing),
        route('/posts/new', nothing),
        route('/posts/:id/photos/:number', nothing, { over: '/posts/:id' }),
      ],
      notFound: nothing,
      // The two `/loop` paths lead to each other for ever. A login page gives way to `/live`,
      // which also drops a saved invitation from a restored stack.
      redirect: path => {
        if (path.startsWith('/loop')) return path === '/loop' ? '/loop/again' : '/loop'
        return path.startsWith('/login') ? '/live' : undefined
      },
      owner,
      start: '/live',
    },
    back,
  )
  // 'tabs /posts/1 /live' reads: a post lies over the page with the tabs, whose current tab shows
  // `/live`. A sheet has no location and goes by its kind.
  const name = (page: Page) => page.location ?? (page.route.tabs ? 'tabs' : page.kind)
  return { nav, back, shown: () => [...nav.stack(), ...nav.stack(nav.tab)].map(name).join(' ') }
}

// An empty route path is that of `notFound`. `%` cannot be decoded, `%2E%2E` becomes `..`, and
// `posts/7` splits into two segments where `/posts/:id` has three.
test.each([
  ['/posts/new', '/posts/new', {}],
  ['/posts/7?from=a', '/posts/:id', { id: '7' }],
  ['/posts/a%2Fb%20%D1%8F', '/posts/:id', { id: 'a/b я' }],
  ['/posts/%', '', {}],
  ['/posts/%2E%2E', '', {}],
  ['/posts/', '', {}],
  ['/posts/7/more', '', {}],
  ['posts/7', '', {}],
  ['', '', {}],
  ['//posts/7', '', {}],
])('%s is shown by the route "%s"', (location, path, params) => {
  const { nav } = start()
  void nav.push(location)
  expect([nav.top.route.path, nav.top.params, nav.location]).toEqual([path, params, location])
})

const pages = (...locations: string[]) => locations.map(location => ({ location, extra: 'seen' }))

test.each<[string, SavedStack | undefined, string]>([
  ['nothing', undefined, 'tabs /live'],
  ['what was open', { owner: 'ann', pages: pages('/', '/posts/1') }, 'tabs /posts/1 /'],
  ['the page alone', { owner: 'ann', pages: pages('/posts/1') }, '/posts/1'],
  [
    'what was open, without a page that is over',
    { owner: 'ann', pages: pages('/live', '/login/invitation/x', '/posts/1') },
    'tabs /posts/1 /live',
  ],
  ['what another account had open', { owner: 'bob', pages: pages('/', '/posts/1') }, 'tabs /live'],
  ['what was open before the sign-in', { pages: pages('/login') }, 'tabs /live'],
])('after a reload that finds %s', (_, saved, shown) => {
  const app = start(new FakeBackButton(saved))
  expect(app.shown()).toBe(shown)
  if (shown.includes('/posts/1')) expect(app.nav.top.extra).toBe('seen')
})

test('the next session has pages of its own, and the last one reaches them no more', async () => {
  const { nav, back } = start()
  const post = nav.push('/posts/1')
  const sheet = nav.open('sheet', () => null)
  nav.dispose()
  expect([await post, await sheet, back.isArmed]).toEqual([undefined, undefined, false])

  const next = start(back, 'bob')
  void next.nav.push('/posts/2')
  // Taken after bob's push. The old navigator's `go` would save another stack and disarm the
  // button if it still held it.
  const { saved } = back
  nav.go('/posts/3')
  nav.back()
  expect([next.shown(), back.saved, back.isArmed]).toEqual(['tabs /posts/2 /live', saved, true])
  back.press()
  expect(next.shown()).toBe('tabs /live')
})

test('redirects that lead in a circle end with an error', () => {
  expect(() => start().nav.go('/loop')).toThrow('Redirects without end at /loop')
})

// Each move starts from 'tabs /posts/1 /posts/2 sheet /live'. The sheet was opened from no screen,
// so it lies in the root stack.
test.each<[string, (nav: Navigator) => void, string]>([
  ['go returns to a page below', nav => nav.go('/live'), 'tabs /live'],
  ['go to another tab', nav => nav.go('/'), 'tabs /'],
  ['go elsewhere leaves nothing below', nav => nav.go('/posts/3'), '/posts/3'],
  [
    'go shows below a page what it lies over',
    nav => nav.go('/posts/a%20b/photos/2'),
    '/posts/a%20b /posts/a%20b/photos/2',
  ],
  ['pushing a tab chooses it', nav => nav.push('/'), 'tabs /'],
  [
    'replace takes the sheet of the old page along',
    nav => nav.replace('/posts/3'),
    'tabs /posts/1 /posts/3 /live',
  ],
  ['a covered page closes unseen', nav => nav.close(nav.stack()[1]!), 'tabs /posts/2 sheet /live'],
  [
    'a page that has gone already closes no other',
    nav => {
      // `/posts/3` is then the only page. Were `close` not to check that the page is still in its
      // stack, it would take this for closing the last one and go to `/`.
      const gone = nav.stack()[1]!
      nav.go('/posts/3')
      nav.close(gone)
    },
    '/posts/3',
  ],
  ['pop closes the top', nav => nav.pop(), 'tabs /posts/1 /posts/2 /live'],
])('%s', (_, move, shown) => {
  const app = start()
  void app.nav.push('/posts/1')
  void app.nav.push('/posts/2')
  void app.nav.open('sheet', () => null)
  move(app.nav)
  expect(app.shown()).toBe(shown)
})

test('a tab keeps its sheet while another is shown; chosen again, it returns to its screen', () => {
  const { nav, back, shown } = start()
  // `/live` is tab 1, and a sheet opened from its screen joins the stack of that tab.
  void nav.open('sheet', () => null, nav.top)
  const seen = [0, 1, 1].map(tab => {
    nav.switchTab(tab)
    return [shown(), back.isArmed]
  })
  expect(seen).toEqual([
    ['tabs /', false],
    ['tabs /live sheet', true],
    ['tabs /live', false],
  ])
  // Only the tab's own screen is left there, and `close` ignores that.
  nav.close(nav.top)
  expect(shown()).toBe('tabs /live')
})

test.each<[string, moves: ((nav: Navigator) => unknown)[], shown: string]>([
  [
    'comes at once over its other sheets',
    [nav => nav.open('sheet', () => null)],
    'tabs /posts/1 sheet popup /',
  ],
  ['waits while the member is elsewhere', [nav => nav.push('/posts/2')], 'tabs /posts/1 /posts/2 /'],
  ['… until they are back', [nav => nav.push('/posts/2'), nav => nav.back()], 'tabs /posts/1 popup /'],
  [
    'does not come when its screen has closed',
    [nav => nav.go('/'), nav => nav.push('/posts/1')],
    'tabs /posts/1 /',
  ],
])('what a screen asks late %s', async (_, [leave, ...then], shown) => {
  // The first move comes before the screen asks for its popup, the others after it. In the last
  // case the new `/posts/1` is another page object, so the popup of the old one stays away.
  const app = start()
  app.nav.go('/')
  void app.nav.push('/posts/1')
  const screen = app.nav.top
  leave!(app.nav)
  void app.nav.open('popup', () => null, screen)
  for (const move of then) {
    // Lets pending promise callbacks run, such as the one that gives up waiting when the screen
    // has closed.
    await new Promise(setImmediate)
    move(app.nav)
  }
  expect(app.shown()).toBe(shown)
})

test('the only page gives way to the first tab', () => {
  const app = start(new FakeBackButton({ owner: 'ann', pages: pages('/posts/1') }))
  expect(app.back.isArmed).toBe(false)
  app.nav.back()
  expect(app.shown()).toBe('tabs /')
})

test('guards are asked one at a time, the newest first, and not again once they agreed', async () => {
  const { nav, back, shown } = start()
  void nav.push('/posts/new')
  const page = nav.top
  const asked: string[] = []
  let answer!: (isAgreed: boolean) => void
  nav.guard(page, () => {
    asked.push('form')
    return new Promise(settle => {
      answer = settle
    })
  })
  const closePanel = nav.guard(page, () => {
    asked.push('panel')
    closePanel()
    return false
  })
  // The first press asks the panel, which removes its guard and refuses. The second asks the form,
  // and the third is ignored while that answer is pending.
  for (let i = 0; i < 3; i++) back.press()
  expect(asked).toEqual(['panel', 'form'])

  answer(false)
  // `isAsking` is reset in a promise callback; a press before that would be ignored.
  await new Promise(setImmediate)
  back.press()
  expect([shown(), asked.length]).toEqual(['tabs /posts/new /live', 3])

  answer(true)
  await new Promise(setImmediate)
  expect([shown(), asked.length]).toEqual(['tabs /live', 3])
})
