/*
 * Tests over HTTP which rights open each staff route. For each row of the table, a member with a
 * strike and a mute is set up, along with an open case about somebody else, and their ids replace
 * the placeholders in the path. The request then goes out twice: from an account with the admin's
 * permissions less those that would do, which must get 403, and from one with just the needed
 * rights, which must get 200.
 */
import { expect, test } from 'vitest'
import { type Member, testService } from '../../testing'
import { permissionsOf } from '../people/roles'

const { ask, join } = testService()

const signIn = async (username: string): Promise<Member> =>
  (await ask('POST', '/control/logins', undefined, { username })).body
const moderator = () => signIn('tom.hale')
const admin = () => signIn('viktor.yartsev')

const publish = async ({ id: authorId }: Member, kind = 'photo'): Promise<string> =>
  (await ask('POST', '/control/posts', undefined, { authorId, count: 1, kind })).body[0]

/** Gives back the id of the case. */
async function report(as: Member, targetType: string, targetId: string, more: object = {}): Promise<string> {
  // `more` comes last, so a caller can replace the reason as well as add fields.
  const { status } = await ask('POST', '/v1/reports', as, { targetType, targetId, reason: 'SPAM', ...more })
  expect(status).toBe(200)
  const reader = await moderator()
  // Cases come in pages, so this goes on from page to page until the target turns up. Finding it
  // is the only way out of the loop, so the report must have left an open case.
  for (let cursor = ''; ; ) {
    const page = (await ask('GET', `/v1/moderation/cases?status=OPEN${cursor}`, reader)).body
    const found = page.items.find((each: { targetId: string }) => each.targetId === targetId)
    if (found) return found.id
    cursor = `&cursor=${page.nextCursor}`
  }
}
const violation = { decision: 'VIOLATION', reason: 'SPAM', removeContent: false, strike: true }
const resolve = (as: Member, id: string, decision: object) =>
  ask('POST', `/v1/moderation/cases/${id}/resolve`, as, decision)

/** Judges a new post of this member. */
async function strike(author: Member, by: Member, decision: object = {}) {
  // A new reporter and a new post each time give every call a case of its own, even when the same
  // author is struck again.
  const id = await report(await join(), 'POST', await publish(author))
  return resolve(by, id, { ...violation, ...decision })
}
const standing = async (id: string, as?: Member) =>
  (await ask('GET', `/v1/moderation/users/${id}`, as ?? (await admin()))).body
/**
 * Three days keep this within the temporary right; the BAN row of the table has no `days` and
 * needs the permanent one.
 */
const draft = { type: 'MUTE', reason: 'Enough', days: 3 }
test.each<[right: string, method: string, path: string, body?: object]>([
  ['reports.review', 'GET', '/moderation/cases?status=OPEN'],
  ['reports.review', 'GET', '/moderation/cases/CASE'],
  ['reports.review', 'POST', '/moderation/cases/CASE/assign'],
  ['reports.review content.hide', 'POST', '/moderation/cases/CASE/resolve', { decision: 'DISMISS' }],
  ['reports.review', 'GET', '/moderation/escalations'],
  ['reports.review', 'GET', '/moderation/users'],
  ['reports.review', 'GET', '/moderation/users/MEMBER'],
  ['reports.review', 'GET', '/moderation/users/MEMBER/invitations'],
  ['reports.review', 'GET', '/moderation/users/MEMBER/invitees'],
  ['sanctions.temporary', 'POST', '/moderation/users/MEMBER/sanctions', draft],
  ['sanctions.permanent', 'POST', '/moderation/users/MEMBER/sanctions', { type: 'BAN', reason: 'Enough' }],
  ['sanctions.temporary', 'DELETE', '/moderation/sanctions/SANCTION'],
  ['sanctions.temporary', 'DELETE', '/moderation/strikes/STRIKE'],
  ['moderators.manage', 'PUT', '/admin/users/MEMBER/role', { role: 'MODERATOR' }],
  ['users.verify', 'PUT', '/admin/users/MEMBER/verified', { isVerified: true }],
  ['platform.settings', 'GET', '/admin/users/MEMBER/invite-limit'],
  ['platform.settings', 'PUT', '/admin/users/MEMBER/invite-limit', { limit: 7 }],
  ['platform.settings', 'DELETE', '/admin/users/MEMBER/invite-limit'],
  ['platform.settings', 'GET', '/admin/invites/policy'],
  ['platform.settings', 'PUT', '/admin/invites/policy', { perPerson: 5 }],
  ['audit.read', 'GET', '/admin/audit'],
])('%s alone opens %s %s', async (rights, method, path, body) => {
  const needed = rights.split(' ')
  const member = await join()
  // One judgement gives the member both a strike and a sanction, which the two DELETE rows need.
  await strike(member, await admin(), { sanction: draft })
  const { strikes, sanctions } = await standing(member.id)
  const caseId = await report(await join(), 'USER', (await join()).id)
  // `replace` minds the case of letters: in `/moderation/cases/CASE/assign` only `CASE` gives way
  // to the id, and `cases` stays.
  const real = path
    .replace('CASE', caseId)
    .replace('MEMBER', member.id)
    .replace('STRIKE', strikes[0].id)
    .replace('SANCTION', sanctions[0].id)
  // For a sanction of a few days, the right to permanent ones will do as well.
  const isEnough = (right: string) =>
    needed.includes(right) || (needed[0] === 'sanctions.temporary' && right === 'sanctions.permanent')
  // Where a row names two rights, both are taken away here; for `sanctions.temporary`, the
  // permanent right goes too.
  const others = permissionsOf.ADMIN.filter(each => !isEnough(each))
  const as = (permissions: readonly string[]) => join({ permissions })
  // The refused request has to come first: the accepted one may delete the strike or resolve the
  // case, and the other would then meet a changed state.
  expect((await ask(method, `/v1${real}`, await as(others), body)).status).toBe(403)
  expect((await ask(method, `/v1${real}`, await as(needed), body)).status).toBe(200)
})
