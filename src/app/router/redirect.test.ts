/*
 * Checks redirect as a table of path, session, what the sign-in has gathered so far, and target.
 * An undefined target means that the path may stay.
 */
import { expect, test } from 'vitest'
import { redirect } from './redirect'

const out = { phase: 'signedOut', generation: 1, savedAccountIds: new Set<string>() } as const
const member = { phase: 'signedIn', userId: 'anna', newAccount: false, generation: 2 } as const
const novice = { ...member, newAccount: true } as const

// '/logins' only begins like '/login', so it counts as a page outside the sign-in. Once there is a
// registrationToken, the step of the code leads on to '/login/register', even with an email.
test.each([
  ['/posts/7', out, {}, '/login'],
  ['/logins', out, {}, '/login'],
  ['/login/invitation/ABCD', out, {}, undefined],
  ['/login/code', out, {}, '/login/email'],
  ['/login/code', out, { email: 'a@b.c' }, undefined],
  ['/login/code', out, { email: 'a@b.c', registrationToken: 't' }, '/login/register'],
  ['/login/register', out, { email: 'a@b.c' }, '/login/email'],
  ['/login/register', out, { registrationToken: 't' }, undefined],
  ['/posts/7', member, {}, undefined],
  ['/splash', member, {}, '/reels'],
  ['/login/code', member, {}, '/reels'],
  ['/login/register', novice, {}, '/signup/photo'],
  ['/signup/photo', novice, {}, undefined],
] as const)('%s for %o with %o leads to %s', (path, session, flow, target) => {
  expect(redirect(path, session, flow)).toBe(target)
})
