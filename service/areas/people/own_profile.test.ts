/*
 * Starts a whole service and speaks to it over HTTP, so that what is checked is what a client
 * would see. Members are made through the control routes, and each comes back as an object whose
 * calls carry that member's own token. The tests cover changes of username, the two kinds of
 * background and the list of visitors. They share one service, so usernames must not clash between
 * them.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Service, startService } from '../../service'

let service: Service

beforeAll(async () => {
  service = await startService()
})
afterAll(() => service.close())

/**
 * An absent body or token adds no header at all. The answer is always parsed as JSON, so a route
 * that sent nothing would fail here, before its status could be checked.
 */
async function ask(method: string, path: string, body?: object, token?: string) {
  const headers = {
    ...(body && { 'content-type': 'application/json' }),
    ...(token && { authorization: `Bearer ${token}` }),
  }
  const answer = await fetch(service.address + path, {
    method,
    headers,
    ...(body && { body: JSON.stringify(body) }),
  })
  return { status: answer.status, body: await answer.json() }
}

async function newMember(fields: object = {}) {
  const { id, accessToken, username } = (await ask('POST', '/control/members', fields)).body
  return {
    id,
    username,
    change: (body: object) => ask('PATCH', '/v1/users/me', body, accessToken),
    see: (path: string) => ask('GET', `/v1/${path}`, undefined, accessToken),
    visit: (other: string) => ask('POST', `/v1/profiles/${other}/visit`, undefined, accessToken),
  }
}

test('a username is locked after a change, its owner may go back, and nobody else may have the old one', async () => {
  const anna = await newMember({ username: 'anna' })
  const boris = await newMember()
  expect((await anna.change({ username: 'anna.b' })).body).toEqual({ username: 'anna.b' })
  // The present name is let through before the wait is looked at, which is why this is 200 and the
  // next change is refused.
  expect((await anna.change({ username: 'anna.b' })).status, 'the same once more').toBe(200)
  expect((await anna.change({ username: 'anna.c' })).body).toMatchObject({
    code: 'username_change_cooldown',
    availableAt: expect.any(String),
  })
  // Anna is anna.b by now, so this refusal comes from the hold on the name she gave up.
  expect((await boris.change({ username: 'anna' })).body.code).toBe('username_taken')
  expect((await boris.change({ username: 'support' })).body.code).toBe('username_reserved')
  expect((await anna.change({ username: 'anna' })).status).toBe(200)
  expect((await boris.see('profiles/anna')).body.id).toBe(anna.id)
})

test('one background takes the other away, and only members of Tavo+ have any', async () => {
  const plain = await newMember()
  const member = await newMember({ hasTavoPlus: true, ownedBackgrounds: ['SATURN'] })
  const both = (still: string | null, live: string | null) => ({
    profileBackground: still,
    profileLiveBackground: live,
  })
  expect((await plain.change({ profileBackground: 'GOLD_ONYX' })).body.code).toBe('tavo_plus_required')
  expect((await plain.change({ profileBackground: null })).body).toEqual(both(null, null))
  expect((await member.change({ profileLiveBackground: 'AURORA' })).body.code).toBe(
    'live_background_not_owned',
  )
  expect((await member.change({ profileLiveBackground: 'SATURN' })).body).toEqual(both(null, 'SATURN'))
  // Losing Tavo+ only hides the background: SATURN stays stored and shows again once the
  // membership is back.
  await ask('PATCH', `/control/members/${member.id}`, { hasTavoPlus: false })
  expect((await plain.see(`profiles/${member.id}`)).body).toMatchObject(both(null, null))
  await ask('PATCH', `/control/members/${member.id}`, { hasTavoPlus: true })
  expect((await plain.see(`profiles/${member.id}`)).body).toMatchObject(both(null, 'SATURN'))
  expect((await member.change({ profileBackground: 'GOLD_ONYX' })).body).toEqual(both('GOLD_ONYX', null))
})

test('visitors come once each, the latest first, and unseen ones not at all', async () => {
  const host = await newMember()
  const [first, second] = [await newMember(), await newMember()]
  const unseen = await newMember({ hasTavoPlus: true, profileIncognito: true })
  // Each visit is awaited, so their order is certain. The second visit by first moves them ahead
  // of second, without a second row.
  for (const visitor of [first, second, unseen, first]) await visitor.visit(host.id)
  const { items } = (await host.see('users/me/profile-visitors')).body
  expect(items.map((each: { user: { id: string } }) => each.user.id)).toEqual([first.id, second.id])
})
