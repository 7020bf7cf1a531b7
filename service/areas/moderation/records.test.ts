/*
 * Runs role changes, invitation limits and member records through the HTTP routes of one service,
 * shared by all the tests here. The admin logs in once beforehand and acts in each test, while
 * other members join as they are needed. What a test sets stays set: the policy of 5 invitations
 * per person still holds in the last one.
 */
import { beforeAll, expect, test } from 'vitest'
import { type Member, testService } from '../../testing'

const { ask, join } = testService()

let admin: Member
beforeAll(async () => {
  admin = (await ask('POST', '/control/logins', undefined, { username: 'viktor.yartsev' })).body
})

/**
 * Takes the first item for the newest entry, so it must be called straight after the action it
 * checks.
 */
const lastEntry = async () => (await ask('GET', '/v1/admin/audit', admin)).body.items[0]

test('a new role ends all logins, and opens its doors from the next one on', async () => {
  const member = await join({ username: 'promoted' })
  const login = async () =>
    (await ask('POST', '/control/logins', undefined, { username: 'promoted' })).body as Member
  // Two logins of one member, to show that a new role ends both.
  const phones = [member, await login()]
  const appoint = (role: string, id = member.id) => ask('PUT', `/v1/admin/users/${id}/role`, admin, { role })
  expect((await appoint('MODERATOR')).status).toBe(200)
  for (const { refreshToken } of phones)
    expect((await ask('POST', '/v1/auth/refresh', undefined, { refreshToken })).status).toBe(401)
  const again = await login()
  expect((await ask('GET', '/v1/users/me', again)).body.permissions).toContain('reports.review')
  expect(await lastEntry()).toMatchObject({ action: 'user.role.set', meta: { role: 'MODERATOR' } })

  await appoint('MODERATOR')
  expect((await ask('GET', '/v1/users/me', again)).status, 'a repeated wish changes nothing').toBe(200)
  // A fresh login follows, because the old one ends with the role and could not show that the
  // permission is missing.
  await appoint('USER')
  expect((await ask('GET', '/v1/moderation/escalations', await login())).status).toBe(403)

  const { id } = (await ask('GET', '/v1/users/me', admin)).body
  expect((await appoint('USER', id)).body.code).toBe('own_record')
  const other = await join({ role: 'ADMIN' })
  expect((await appoint('USER', other.id)).body.code).toBe('role_fixed')
})

test('an allowance holds for the invitation that is out, and whoever has joined counts for life', async () => {
  const inviter = await join()
  const mine = async () => (await ask('POST', '/v1/invites', inviter)).body
  // The body picks the method: none means DELETE, which drops the member's own limit.
  const set = (path: string, body?: object) => ask(body ? 'PUT' : 'DELETE', `/v1/admin/${path}`, admin, body)
  const own = `users/${inviter.id}/invite-limit`
  const allowance = async () => (await ask('GET', `/v1/admin/${own}`, admin)).body
  const isOpen = async (code: string) => (await ask('GET', `/v1/invites/${code}`)).status === 200

  const { invite } = await mine()
  for (let i = 0; i < 3; i++) await join({ invitedBy: inviter.id })
  // Three have joined when the limit falls to 2: remaining stops at 0 instead of -1, and the open
  // invitation closes.
  await set('invites/policy', { perPerson: 2 })
  expect(await allowance()).toMatchObject({ limit: 2, override: null, joined: 3, remaining: 0 })
  expect(await mine()).toEqual({ joined: 3, max: 2, invite: null })
  expect(await isOpen(invite.code)).toBe(false)

  // A limit of 4 leaves one place after three joins, so the same code opens again.
  await set(own, { limit: 4 })
  expect(await mine()).toMatchObject({ max: 4, invite: { code: invite.code, maxUses: 4 } })
  expect(await isOpen(invite.code)).toBe(true)
  // The member's own 4 outranks the new default of 5 until it is deleted.
  await set('invites/policy', { perPerson: 5 })
  expect(await allowance()).toMatchObject({ limit: 4, override: 4, defaultLimit: 5 })
  await set(own)
  expect(await lastEntry()).toMatchObject({ meta: { previous: 4, limit: null }, subject: { id: inviter.id } })
  expect((await mine()).max).toBe(5)
  expect((await set('invites/policy', { perPerson: 1001 })).status).toBe(400)
})

test('a record leads to whoever brought a member along, also when they have gone', async () => {
  const first = await join()
  const second = await join({ invitedBy: first.id })
  const third = await join({ invitedBy: second.id })
  const invitations = async ({ id }: Member) =>
    (await ask('GET', `/v1/moderation/users/${id}/invitations`, admin)).body
  // The second came directly and the third through the second: one invited, a tree of two.
  expect(await invitations(first)).toMatchObject({ root: true, chain: [], invited: 1, tree: 2 })
  expect(await invitations(third)).toMatchObject({ chain: [{ id: second.id }, { id: first.id }] })
  await ask('DELETE', '/v1/users/me', second)
  // toMatchObject also compares the length of arrays, so the chain must now end at the deleted
  // member and no longer reach the first.
  expect((await invitations(third)).chain).toMatchObject([{ id: second.id, status: 'DELETED' }])
  const gone = (await ask('GET', `/v1/moderation/users/${second.id}`, admin)).body
  expect(gone, 'nobody is left to decide about').toMatchObject({ user: { id: second.id }, canDecide: false })
  expect((await ask('GET', `/v1/moderation/users/${crypto.randomUUID()}`, admin)).body.user).toBeNull()
})
