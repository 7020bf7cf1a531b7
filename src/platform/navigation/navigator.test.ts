import { describe, expect, test } from 'vitest'
import type { BackButton, SavedStack } from './back_button'
import { Navigator } from './navigator'
import { type Page, route } from './page'

class FakeBackButton implements BackButton {
  isArmed = false
  saved: SavedStack = []
  press = () => {}
  readonly opened?: SavedStack
  constructor(opened?: SavedStack) {
    if (opened) this.opened = opened
  }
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

type Session = 'unknown' | 'out' | 'in'

function start({ session = 'in', opened }: { session?: Session; opened?: SavedStack } = {}) {
  const nothing = () => null
  const back = new FakeBackButton(opened)
  const nav = new Navigator(
    {
      routes: [
        route('/splash', nothing),
        route('/login', nothing),
        route('/login/invitation/:code', nothing, { over: '/login' }),
        route('', nothing, { tabs: [route('/', nothing), route('/live', nothing)] }),
        route('/posts/:id', nothing),
        route('/posts/new', nothing),
      ],
      notFound: nothing,
      redirect: path => {
        if (path.startsWith('/loop')) return path === '/loop' ? '/loop/again' : '/loop'
        if (session === 'unknown') return '/splash'
        if (session === 'out') return path.startsWith('/login') ? undefined : '/login'
        return path === '/splash' || path.startsWith('/login') ? '/live' : undefined
      },
      waitingRoom: '/splash',
    },
    back,
  )
  const name = (page: Page) => page.location ?? (page.route.tabs ? 'tabs' : page.kind)
  return {
    nav,
    back,
    shown: () => [...nav.stack(), ...nav.stack(nav.tab)].map(name).join(' '),
    become: (next: Session) => {
      session = next
      nav.refresh()
    },
  }
}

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

describe('what is to be opened waits while the session is unknown', () => {
  const reloaded = [{ location: '/live' }, { location: '/posts/1', extra: 'seen' }]
  test.each<[string, SavedStack | undefined, (nav: Navigator) => void, Session, string]>([
    ['a plain start', undefined, () => {}, 'in', 'tabs /live'],
    ['a plain start, signed out', undefined, () => {}, 'out', '/login'],
    ['a link', [{ location: '/posts/7?a=b' }], () => {}, 'in', '/posts/7?a=b'],
    ['a link, signed out', [{ location: '/posts/7' }], () => {}, 'out', '/login'],
    ['an invitation', [{ location: '/login/invitation/x' }], () => {}, 'out', '/login/invitation/x'],
    ['a reload', reloaded, () => {}, 'in', 'tabs /posts/1 /live'],
    [
      'a reload, with a page below that is over',
      [{ location: '/live' }, { location: '/login/invitation/x' }, { location: '/posts/1' }],
      () => {},
      'in',
      'tabs /posts/1 /live',
    ],
    ['a tap on a notification', reloaded, nav => nav.push('/posts/2'), 'in', 'tabs /posts/1 /posts/2 /live'],
    ['a link after a reload', reloaded, nav => nav.go('/posts/2'), 'in', '/posts/2'],
  ])('%s', (_, opened, meanwhile, session, shown) => {
    const app = start({ session: 'unknown', ...(opened && { opened }) })
    meanwhile(app.nav)
    app.become('unknown')
    expect([app.shown(), app.back.saved]).toEqual(['/splash', opened ? [] : [{ location: '/splash' }]])
    app.become(session)
    expect(app.shown()).toBe(shown)
  })

  test('also later, with the whole stack and what its pages were given', () => {
    const app = start()
    void app.nav.push('/posts/1', 'seen')
    app.become('unknown')
    expect(app.shown()).toBe('/splash')
    app.become('in')
    expect([app.shown(), app.nav.top.extra]).toEqual(['tabs /posts/1 /live', 'seen'])
  })
})

test('a session that ends takes every page with it, and whoever waits for one hears', async () => {
  const app = start()
  const post = app.nav.push('/posts/1')
  const sheet = app.nav.open('sheet', () => null)
  app.become('out')
  expect([app.shown(), app.nav.pages.length, app.back.isArmed]).toEqual(['/login', 1, false])
  expect(await Promise.all([post, sheet])).toEqual([undefined, undefined])
})

test('redirects that lead in a circle end with an error', () => {
  expect(() => start().nav.go('/loop')).toThrow('Redirects without end at /loop')
})

test.each<[string, (nav: Navigator) => void, string]>([
  ['go returns to a page below', nav => nav.go('/live'), 'tabs /live'],
  ['go to another tab', nav => nav.go('/'), 'tabs /'],
  ['go elsewhere leaves nothing below', nav => nav.go('/posts/3'), '/posts/3'],
  ['pushing a tab chooses it', nav => nav.push('/'), 'tabs /'],
  [
    'replace takes the sheet of the old page along',
    nav => nav.replace('/posts/3'),
    'tabs /posts/1 /posts/3 /live',
  ],
  ['a covered page closes unseen', nav => nav.close(nav.stack()[1]!), 'tabs /posts/2 sheet /live'],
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
  nav.close(nav.top)
  expect(shown()).toBe('tabs /live')
})

test('the only page gives way to the first tab', () => {
  const app = start({ opened: [{ location: '/posts/1' }] })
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
  for (let i = 0; i < 3; i++) back.press()
  expect(asked).toEqual(['panel', 'form'])

  answer(false)
  await new Promise(setImmediate)
  back.press()
  expect([shown(), asked.length]).toEqual(['tabs /posts/new /live', 3])

  answer(true)
  await new Promise(setImmediate)
  expect([shown(), asked.length]).toEqual(['tabs /live', 3])
})
