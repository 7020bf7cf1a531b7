/*
 * Tests moderation through HTTP, from the report to the decision and what follows for content,
 * author, staff and log. Cases come from a control route or from real reports; the helpers then
 * read and resolve them, as the admin unless told otherwise. Three signed-in members are shared by
 * the tests, so anything that counts strikes or sanctions mostly uses a member who has just
 * joined. Lists are expected latest first, apart from open cases, where the gravest leads.
 */
import { beforeAll, expect, test } from 'vitest'
import { type Member, testService } from '../../testing'

const { ask, join, uploadPhoto, address } = testService()

let mira: Member
let moderator: Member
let admin: Member
// Promise.all keeps the order of the usernames, so the three answers can be taken apart by
// position. The sign-in answer calls the id userId, and it is copied to id for the tests.
beforeAll(async () => {
  const signIn = (username: string) => ask('POST', '/control/logins', undefined, { username })
  const logins = await Promise.all(['mira', 'tom.hale', 'viktor.yartsev'].map(signIn))
  ;[mira, moderator, admin] = logins.map(({ body }) => ({ ...body, id: body.userId })) as [
    Member,
    Member,
    Member,
  ]
})

const open = async (fields: object): Promise<string> =>
  (await ask('POST', '/control/cases', undefined, fields)).body.id
const read = async (id: string, as = admin) => (await ask('GET', `/v1/moderation/cases/${id}`, as)).body
const resolve = (id: string, decision: object, as = admin) =>
  ask('POST', `/v1/moderation/cases/${id}/resolve`, as, decision)
/**
 * The base of most decisions, which tests spread and override. It gives no strike, so that a test
 * has to ask for one.
 */
const violation = { decision: 'VIOLATION', reason: 'SPAM', removeContent: true, strike: false }
const standing = async (id: string, as = admin) => (await ask('GET', `/v1/moderation/users/${id}`, as)).body

/**
 * Signs in as the member to read their own inbox, finding the username by id through the staff's
 * view. Items without a notice kind become empty lists, which flatMap drops.
 */
async function noticesOf(memberId: string): Promise<string[]> {
  const { username } = (await standing(memberId)).user
  const as = (await ask('POST', '/control/logins', undefined, { username })).body
  const { items } = (await ask('GET', '/v1/notifications?protocol=inbox-v3', as)).body
  return items.flatMap(({ notice }: { notice?: { kind: string } }) => notice?.kind ?? [])
}

/** A thing can be reported only as long as it is there. */
async function isThere({ targetType, targetId, targetUser }: Record<string, string & { id: string }>) {
  const chats = (await ask('GET', '/v1/chats', mira)).body.items
  // Only a message needs its chat as context; for the other types the result of this search goes
  // unused.
  const talk = chats.find((each: { peer?: Member }) => each.peer?.id === targetUser!.id)
  const contextId = targetType === 'MESSAGE' ? { contextId: talk.id } : {}
  // A check that succeeds is itself a report by mira, so it leaves an open case about the thing
  // behind.
  const { status } = await ask('POST', '/v1/reports', mira, {
    targetType,
    targetId,
    reason: 'SPAM',
    ...contextId,
  })
  return status === 200
}

test.each(['MESSAGE', 'STORY', 'STORY_HIGHLIGHT', 'POST', 'COMMENT'])(
  'a %s that was hidden comes back when there was no violation, and goes when there was one',
  async targetType => {
    const found = await read(await open({ targetType, source: 'AUTOMOD', autoHidden: true }))
    expect(found).toMatchObject({ autoHidden: true, reports: [{ source: 'AUTOMOD', reporter: null }] })
    expect(await isThere(found)).toBe(false)
    await resolve(found.id, { decision: 'DISMISS' })
    expect(await isThere(found)).toBe(true)
    // Only the two newest count, since this author may have older notices. The thing was hidden
    // when the case was opened and restored by the dismissal, hence this order.
    expect((await noticesOf(found.targetUser.id)).slice(0, 2)).toEqual(['CONTENT_RESTORED', 'CONTENT_HIDDEN'])

    // The first case is decided by now. This one was opened by the successful isThere check just
    // above.
    const { items } = (await ask('GET', '/v1/moderation/cases?status=OPEN', admin)).body
    const again = items.find((each: { targetId: string }) => each.targetId === found.targetId)
    // The new case was not hidden automatically, so this time the decision itself removes the
    // thing and notifies the author.
    await resolve(again.id, violation)
    expect(await isThere(found)).toBe(false)
    expect((await noticesOf(found.targetUser.id))[0]).toBe('CONTENT_HIDDEN')
  },
)

test('a line of a live chat vanishes from it, and a stream that is taken down ends', async () => {
  const [author, viewer] = [await join(), await join()]
  const [stream] = (await ask('GET', '/v1/live', viewer)).body
  const line = (await ask('POST', `/v1/live/${stream.id}/chat`, author, { text: 'Buy followers' })).body
  const report = (targetType: string, targetId: string) =>
    ask('POST', '/v1/reports', viewer, { targetType, targetId, reason: 'CHILD_SAFETY' })
  // Reports the thing, finds the case by the id of its target and decides it as a violation with
  // removal.
  const decide = async (targetType: string, targetId: string) => {
    expect((await report(targetType, targetId)).status).toBe(200)
    const { items } = (await ask('GET', '/v1/moderation/cases?status=OPEN', admin)).body
    return resolve(items.find((each: { targetId: string }) => each.targetId === targetId).id, violation)
  }
  // The text is still in the snapshot although the line has just been removed from the chat.
  expect((await decide('LIVE_CHAT_MESSAGE', line.id)).body.snapshot).toEqual({ text: 'Buy followers' })
  expect((await report('LIVE_CHAT_MESSAGE', line.id)).status).toBe(404)
  expect((await ask('GET', `/v1/live/${stream.id}/chat`, viewer)).body.items).toEqual([])
  await decide('LIVE_STREAM', stream.id)
  expect((await ask('GET', `/v1/live/${stream.id}`, viewer)).body.status).toBe('ENDED')
})

test('a case keeps what was reported, for the staff alone, and counts each member once', async () => {
  const [author, reader] = [await join({ hasTavoPlus: true }), await join()]
  const { id: contextId } = (await ask('POST', '/v1/chats/direct', author, { userId: reader.id })).body
  const photoId = await uploadPhoto(author)
  const path = `/v1/chats/${contextId}/messages`
  const write = async (body: object) =>
    (await ask('POST', path, author, { ...body, clientMessageId: crypto.randomUUID() })).body.id
  // Written first, so that the snapshot of the photo message has a line of context to show.
  await write({ text: 'Look' })
  const targetId = await write({ photoId })
  const report = (reason: string, as = reader, details?: string) =>
    ask('POST', '/v1/reports', as, { targetType: 'MESSAGE', targetId, contextId, reason, details })
  expect((await report('CHILD_SAFETY', reader, 'She is twelve')).status).toBe(200)
  // A second report by the same reader with a lesser reason. The case below still counts one
  // report, with the graver reason and its details.
  expect((await report('SPAM')).status).toBe(200)
  expect((await report('SPAM', await join())).status, 'who does not talk there').toBe(404)
  // From here on the message can no longer be reported, but the case must keep its copy of text,
  // context and photo.
  await ask('DELETE', `${path}/${targetId}`, author)
  expect((await report('SPAM')).status).toBe(404)

  const { items } = (await ask('GET', '/v1/moderation/cases?status=OPEN', moderator)).body
  expect(items[0], 'the gravest comes first').toMatchObject({ targetId, reportsCount: 1 })
  expect(await read(items[0].id, moderator)).toMatchObject({
    snapshot: { message: { kind: 'MEDIA', text: null }, context: [{ text: 'Look' }] },
    media: [{ id: photoId }],
    reports: [{ reason: 'CHILD_SAFETY', details: 'She is twelve' }],
  })
  // Opening the case marked the photo as evidence, so the moderator can still open it, while the
  // reader lost it together with the message.
  const access = async (as: Member) => (await ask('GET', `/v1/media/${photoId}/access`, as)).status
  expect([await access(moderator), await access(reader)]).toEqual([200, 404])
})

test('a case is decided once, whoever else decides and however often the answer is lost', async () => {
  const found = await read(await open({ targetType: 'POST' }))
  const decision = { ...violation, strike: true }
  // Both decide at the same time. Either may win, so the statuses are sorted before they are
  // compared: one 200, and 409 for the other.
  const answers = await Promise.all([moderator, admin].map(as => resolve(found.id, decision, as)))
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 409])
  // A single strike shows that the refused decision had no effect.
  expect((await standing(found.targetUser.id)).strikes).toHaveLength(1)

  const member = await join()
  const headers = {
    authorization: `Bearer ${admin.accessToken}`,
    'content-type': 'application/json',
    'idempotency-key': 'one-sanction',
  }
  const body = JSON.stringify({ type: 'MUTE', reason: 'Enough', days: 1 })
  // The same request goes out twice with one idempotency key, as if the first answer had been
  // lost. Just one sanction may come of it.
  for (let time = 0; time < 2; time++)
    await fetch(`${address()}/v1/moderation/users/${member.id}/sanctions`, { method: 'POST', headers, body })
  expect((await standing(member.id)).sanctions).toMatchObject([{ issuerId: admin.id }])
  const told = (await ask('GET', '/v1/moderation/me/notices', member)).body.sanctions
  expect(told).toHaveLength(1)
  expect(JSON.stringify(told), 'who gave it').not.toContain(admin.id)
})

/** Reports a new post of this member, and decides the case. */
async function judge(author: Member, decision: object, as = admin) {
  const body = { authorId: author.id, count: 1, kind: 'photo' }
  const [targetId] = (await ask('POST', '/control/posts', undefined, body)).body
  // Each report comes from a member who has just joined, so the reporter has no part in the case
  // otherwise.
  await ask('POST', '/v1/reports', await join(), { targetType: 'POST', targetId, reason: 'CHILD_SAFETY' })
  // The admin gets no cases about themselves in the list, so the moderator has to look up those.
  // Who finds the case is independent of who decides it.
  const { id } = await caseOf(targetId, author === admin ? moderator : admin)
  return resolve(id, { ...violation, strike: true, ...decision }, as)
}

async function caseOf(targetId: string, as: Member) {
  const { items } = (await ask('GET', '/v1/moderation/cases?status=OPEN', as)).body
  // Gives undefined if this member of the staff is not shown the case, which one test relies on.
  return items.find((each: { targetId: string }) => each.targetId === targetId)
}

test('strikes lead to a warning, to a day of silence, and then to an admin', async () => {
  const author = await join()
  const types = async () => (await standing(author.id)).sanctions.map((each: { type: string }) => each.type)
  const isEscalated = async () =>
    (await ask('GET', '/v1/moderation/escalations', moderator)).body.some(
      ({ id }: { id: string }) => id === author.id,
    )
  // The first strike brings a warning, the second a mute. The third comes with a sanction of its
  // own, so the service adds none, but the count of 3 still escalates the member to an admin.
  await judge(author, {}, moderator)
  expect(await types()).toEqual(['WARNING'])
  await judge(author, {}, moderator)
  expect(await types()).toEqual(['MUTE', 'WARNING'])
  expect(await isEscalated()).toBe(false)
  await judge(author, { sanction: { type: 'STREAM_BAN', reason: 'Enough', days: 2 } }, moderator)
  expect(await types(), 'the own sanction stands for all others').toEqual(['STREAM_BAN', 'MUTE', 'WARNING'])
  expect(await isEscalated()).toBe(true)
  // Refused before anything is carried out, so the member stays at 3 strikes.
  expect((await judge(author, {}, moderator)).status).toBe(403)
  expect((await standing(author.id, moderator)).canDecide).toBe(false)

  const { strikes } = await standing(author.id)
  // Taking back one of the 3 strikes leaves 2, and the moderator may decide again.
  await ask('DELETE', `/v1/moderation/strikes/${strikes[0].id}`, admin)
  expect(await isEscalated()).toBe(false)
  // This reason leads to a ban even without a strike. The service issues it, so there is no
  // issuer; it has no end, waits for an admin and escalates the member again.
  expect((await judge(author, { reason: 'CHILD_SAFETY', strike: false }, moderator)).status).toBe(200)
  expect((await standing(author.id)).sanctions[0]).toMatchObject({
    ...{ type: 'BAN', expiresAt: null, issuerId: null, needsAdminReview: true },
  })
  expect(await isEscalated()).toBe(true)
})

// The members are given as functions because this table is built before beforeAll has signed
// anybody in.
test.each([
  ['themselves', 'own_record', () => moderator],
  ['others of the staff', 'staff_sanction_admin_only', () => admin],
])('a moderator decides nothing about %s', async (_, code, about) => {
  const refused = { status: 403, body: { code } }
  const { id } = about()
  const draft = { type: 'WARNING', reason: 'Enough' }
  // Both ways to a sanction have to be closed: deciding a case, and sanctioning the member
  // directly.
  expect(await judge(about(), {}, moderator)).toMatchObject(refused)
  expect(await ask('POST', `/v1/moderation/users/${id}/sanctions`, moderator, draft)).toMatchObject(refused)
  expect((await standing(id, moderator)).canDecide).toBe(false)
})

test('staff neither see a case about themselves, nor who reported them', async () => {
  const targetId = moderator.id
  await ask('POST', '/v1/reports', mira, { targetType: 'USER', targetId, reason: 'SPAM', details: 'Rude' })
  // The list just leaves the case out, while asking for it by its id is refused openly below.
  expect(await caseOf(targetId, moderator)).toBeUndefined()
  const { id } = await caseOf(targetId, admin)
  const own = { status: 403, body: { code: 'own_record' } }
  expect(await ask('GET', `/v1/moderation/cases/${id}`, moderator)).toMatchObject(own)
  expect(await ask('POST', `/v1/moderation/cases/${id}/assign`, moderator)).toMatchObject(own)
})

test('what a member has written since stays when there was no violation', async () => {
  const found = await read(await open({ targetType: 'USER', source: 'AUTOMOD', autoHidden: true }))
  const { username } = found.targetUser
  const member = (await ask('POST', '/control/logins', undefined, { username })).body
  // Written while the profile is hidden. The dismissal has to bring back the picture without
  // putting the old bio over this one.
  await ask('PATCH', '/v1/users/me', member, { bio: 'New words' })
  await resolve(found.id, { decision: 'DISMISS' })
  const { bio, avatarUrl } = (await ask('GET', `/v1/profiles/${username}`, mira)).body
  expect([bio, typeof avatarUrl]).toEqual(['New words', 'string'])
})

test('the picture of a post that was taken down opens for nobody but the staff', async () => {
  const { media, id } = await read(await open({ targetType: 'POST' }))
  const access = async (as: Member) => (await ask('GET', `/v1/media/${media[0].id}/access`, as)).status
  expect(await access(mira)).toBe(200)
  await resolve(id, violation)
  // The removal takes the picture from mira, who could open it before, but not from the staff, for
  // whom it is evidence.
  expect([await access(mira), await access(moderator)]).toEqual([404, 200])
})

// Each row gives the expected status and what differs from a valid mute. A sanction without days
// has no end, which is a matter of permission and so 403, not 400.
test.each([
  ['too long for a moderator', 400, { days: 31 }],
  ['too long for anybody', 400, { days: 366 }],
  ['without an end, by a moderator', 403, {}],
  ['without a reason', 400, { reason: 'no', days: 1 }],
])('a sanction %s is refused, and the case stays open', async (_, status, more) => {
  const id = await open({ targetType: 'COMMENT' })
  const sanction = { type: 'MUTE', reason: 'Enough', ...more }
  expect((await resolve(id, { ...violation, sanction }, moderator)).status).toBe(status)
  // The refusal has to come before the case changes, or it would be closed without its sanction.
  expect((await read(id)).status).toBe('OPEN')
})

test('the log tells all that a decision brought about, and what of it was the service’s own doing', async () => {
  const author = await join()
  await judge(author, { note: 'As always' }, moderator)
  const { items } = (await ask('GET', '/v1/admin/audit', admin)).body
  // The latest entry comes first, so the rows read backwards: the content was hidden, the strike
  // given, the sanction issued, and the resolution written last.
  const rows = items.slice(0, 4).map(({ action, actor, subject, meta }: Record<string, { id: string }>) => {
    expect(subject!.id).toBe(author.id)
    return [action, actor?.id ?? null, meta]
  })
  const reason = { kind: 'strikes', strikes: 1, windowDays: 90 }
  const told = { decision: 'VIOLATION', reason: 'SPAM', note: 'As always', removed: true }
  // The warning has no actor, since the service derived it from the strike. The other three name
  // the moderator.
  expect(rows).toEqual([
    ['case.resolve', moderator.id, { ...told, strikes: 1, ladder: 'WARNING', escalated: false }],
    ['sanction.create', null, { type: 'WARNING', reason }],
    ['strike.create', moderator.id, { reason: 'SPAM', strikes: 1 }],
    ['content.hide', moderator.id, {}],
  ])
})
