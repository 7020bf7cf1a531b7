import { expect, test } from 'vitest'
import { redirect } from './redirect'

const flow = { isRestored: true }
const out = { session: { phase: 'signedOut', generation: 1 }, flow } as const
const member = {
  session: { phase: 'signedIn', userId: 'anna', newAccount: false, generation: 2 },
  flow,
} as const
const novice = { ...member, session: { ...member.session, newAccount: true } } as const
const profile = { location: '/users/7', isForMembers: true }
const invitation = { location: '/login/invitation/ABCD', isForMembers: false }

test.each([
  ['/posts/7', { session: { phase: 'restoring', generation: 0 }, flow }, '/splash'],
  ['/splash', out, '/login'],
  ['/posts/7', out, '/login'],
  ['/logins', out, '/login'],
  ['/splash', { ...out, flow: { isRestored: false } }, '/splash'],
  ['/login/invitation/ABCD', out, undefined],
  ['/login/code', { ...out, flow: { isRestored: false } }, '/splash'],
  ['/login/code', out, '/login/email'],
  ['/login/code', { ...out, flow: { isRestored: true, email: 'a@b.c' } }, undefined],
  ['/login/register', { ...out, flow: { isRestored: true, email: 'a@b.c' } }, '/login/email'],
  ['/login/register', { ...out, flow: { isRestored: true, registrationToken: 't' } }, undefined],
  ['/u/7', { ...out, link: profile }, '/login?to=%2Fusers%2F7'],
  ['/i/ABCD', { ...out, link: invitation }, '/login/invitation/ABCD'],
  ['/posts/7', member, undefined],
  ['/splash', member, '/reels'],
  ['/login/code', member, '/reels'],
  ['/login/code', { ...member, wanted: '/users/7' }, '/users/7'],
  ['/login/register', novice, '/signup/photo'],
  ['/signup/photo', novice, undefined],
  ['/u/7', { ...member, link: profile }, '/users/7'],
  ['/i/ABCD', { ...member, link: invitation }, '/reels'],
] satisfies [string, Parameters<typeof redirect>[1], string | undefined][])(
  '%s in %o leads to %s',
  (path, situation, target) => {
    expect(redirect(path, situation)).toBe(target)
  },
)
