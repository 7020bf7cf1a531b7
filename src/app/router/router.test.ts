/*
 * Runs the router on a simulated phone and checks which pages stand after openings, sign-ins, and
 * changes of account or window. Each test begins with start, which returns the handles it works
 * with. A second start with the same secrets stands for the next run of the app, or for another
 * window on the same phone. Much of it is about openings that have to wait: they must open once,
 * and for the right account.
 */
import { expect, test, vi } from 'vitest'
import { sessionProvider } from '@/core/auth/session'
import { secretsOf, tokensOf } from '@/core/auth/testing'
import { keptOpeningProvider, pendingOpeningProvider } from '@/core/navigation/pending_opening'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import type { BackButton, SavedStack } from '@/platform/navigation/back_button'
import { linkedLocationProvider } from '../links/linked_location'
import { backButtonProvider, routerProvider } from './router'

type Secrets = Awaited<ReturnType<typeof secretsOf>>

/** One start of the app, on a phone that keeps its secrets from one to the next. */
async function start(secrets: Secrets, saved?: SavedStack) {
  // Keeps the stack in memory: save puts it on this object, from where a test can hand it to the
  // next start.
  const backButton = {
    saved,
    listen() {},
    arm() {},
    save: (stack: SavedStack) => void Object.assign(backButton, { saved: stack }),
    dispose() {},
  } satisfies BackButton
  const { scope, window } = startPhone(
    secrets,
    override(backButtonProvider, () => backButton),
    override(linkedLocationProvider, () => path => (path === '/u/7' ? '/users/7' : undefined)),
  )
  scope.listen(routerProvider, () => {})
  // The router isn't there at once, so nothing is returned before it is.
  await vi.waitFor(() => expect(scope.read(routerProvider)).toBeDefined())
  const session = scope.read(sessionProvider.controller)
  return {
    scope,
    window,
    backButton,
    // Lists the pages from the bottom up, as in 'tabs /chats/1'. A page without a location is
    // written as 'tabs', and without a router the result is undefined.
    shown: () =>
      scope
        .read(routerProvider)
        ?.stack()
        .map(page => page.location ?? 'tabs')
        .join(' '),
    location: () => scope.read(routerProvider)?.location,
    open: scope.read(pendingOpeningProvider),
    signIn: (userId: string, newAccount = false) =>
      session.signIn(tokensOf(userId), { newAccount }, session.lease()),
    signOut: () => session.signOut(),
  }
}

// The columns are the name, what is opened, who is signed in, the location at once, and the
// location in the end. With a member given, nobody signs in later, so the last two are equal.
test.each<[string, string, string | undefined, string, string]>([
  ['a member’s link', '/u/7', 'anna', '/users/7', '/users/7'],
  ['a place of the app', '/posts/7', 'anna', '/posts/7', '/posts/7'],
  ['no place at all', '/nowhere', 'anna', '/nowhere', '/nowhere'],
  ['a report of somebody', '/report?targetType=USER&targetId=7', 'anna', '/reels', '/reels'],
  ['a post to pass on', '/posts/7/share', 'anna', '/posts/7', '/posts/7'],
  ['an invitation, as a member', '/login/invitation/A', 'anna', '/reels', '/reels'],
  ['a member’s link, signed out', '/u/7', undefined, '/login', '/users/7'],
  ['an invitation', '/login/invitation/A', undefined, '/login/invitation/A', '/reels'],
  ['no place at all, signed out', '/nowhere', undefined, '/login', '/reels'],
])('%s is opened at once, or by who signs in', async (_, opened, member, now, then) => {
  const app = await start(await secretsOf(member))
  app.open.open(opened)
  expect(app.location()).toBe(now)
  if (!member) await app.signIn('boris')
  expect(app.location()).toBe(then)
})

test('the latest opening waits, outlives the page, and opens once', async () => {
  const secrets = await secretsOf(undefined)
  const first = await start(secrets)
  first.open.open('/u/7')
  first.open.open('/posts/7')
  // open doesn't wait for the storage, so the test has to, or the second start could find nothing.
  // The later opening has replaced the earlier one.
  await vi.waitFor(() => expect(secrets.records.get('pending-opening')).toContain('/posts/7'))
  const app = await start(secrets, first.backButton.saved)
  // The sign-in must come after this, as the stored opening has to be read back first.
  await app.open.restored
  await app.signIn('anna')
  expect(app.location()).toBe('/posts/7')
  await app.signOut()
  await app.signIn('anna')
  // The first sign-in has used the opening up, so the second begins at the usual place.
  expect(app.location()).toBe('/reels')
  await vi.waitFor(() => expect([...secrets.records.keys()]).toEqual(['auth.tokens']))
})

test('what is meant for one account opens for no other', async () => {
  const app = await start(await secretsOf(undefined))
  app.open.open('/chats/1', { userId: 'anna', isOver: true })
  await app.signIn('boris')
  // 'boris' sees only the tabs, but the opening isn't dropped: it still waits for 'anna'.
  expect(app.shown()).toBe('tabs')
  await app.signOut()
  await app.signIn('anna')
  expect(app.shown()).toBe('tabs /chats/1')
  app.open.open('/chats/1', { userId: 'anna', isOver: true })
  // What already stands on top isn't put there a second time.
  expect(app.shown()).toBe('tabs /chats/1')
})

test('a tap that the service worker has stored opens once', async () => {
  const secrets = await secretsOf('anna')
  const app = await start(secrets)
  const tap = { location: '/chats/1', userId: 'anna', isOver: true }
  await app.scope.read(keptOpeningProvider).write(tap)
  // Two looks at once: the worker tells the window of the tap, and the window comes to the front.
  await Promise.all([app.open.look(), app.open.look()])
  // With the chat's page gone, a tap that was still stored would bring it back at the next look.
  app.scope.read(routerProvider)!.pop()
  await app.open.look()
  expect(app.shown()).toBe('tabs')
})

test('who has just joined is shown the way first', async () => {
  const app = await start(await secretsOf(undefined))
  app.open.open('/u/7')
  await app.signIn('anna', true)
  // The opening waits while a new member is led through the signup. Leaving it for '/reels' lets
  // the opening follow.
  expect(app.location()).toBe('/signup/photo')
  app.scope.read(routerProvider)!.go('/reels')
  expect(app.location()).toBe('/users/7')
})

test('another window brings back the pages of the same account only', async () => {
  const secrets = await secretsOf('boris', 'anna')
  const app = await start(secrets)
  // Not awaited here, as the promise stays open with the page. It has to end with undefined when
  // the window loses its router, or whoever waits for it would hang.
  const settings = app.scope.read(routerProvider)!.push('/settings')
  const comeBack = async () => {
    // While another window is the active one, this one has no router, and shown gives undefined.
    // Coming back builds the pages anew.
    app.window.become('elsewhere')
    expect(app.shown()).toBeUndefined()
    app.window.become('active')
    await vi.waitFor(() => expect(app.shown()).toBeDefined())
  }
  await comeBack()
  expect([await settings, app.shown()]).toEqual([undefined, 'tabs /settings'])

  // The second start shares the secrets, so its change of account reaches the first window, too.
  // '/settings' belonged to the account before and must not come back.
  const elsewhere = await start(secrets)
  await elsewhere.scope.read(sessionProvider.controller).switchAccount('boris')
  await comeBack()
  expect(app.shown()).toBe('tabs')
})
