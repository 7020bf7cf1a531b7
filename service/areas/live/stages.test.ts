/*
 * Runs the stage through its HTTP routes and live messages, with a host and a guest who is signed
 * in on two devices. scene builds that setting anew for each test and returns shortcuts for
 * requests and for what each side sees. The tests follow a seat from asking to leaving,
 * invitations and their ends, the meeting of both, the limit of two seats, lost guests and
 * refusals. The media grants are watched by a spy.
 */
import { expect, test, vi } from 'vitest'
import { MediaRooms } from '../../kit/media_rooms/media_rooms'
import type { Member } from '../../testing'
import { testStreams } from './testing'

const { ask, join, listen, onAir } = testStreams()
/**
 * Set on the prototype, so calls on every instance are recorded. The original still runs, as a spy
 * without its own implementation passes calls on.
 */
const setGrant = vi.spyOn(MediaRooms.prototype, 'setGrant')

/** A host on air, with somebody who watches by two devices. */
async function scene() {
  // The name has to be known and unique, because the second login below is made by it.
  const username = `guest_${crypto.randomUUID().slice(0, 8)}`
  const [host, phone] = [await join(), await join({ username })]
  // The same member as phone but another login, which is what the tests on devices rest on.
  const tablet: Member = (await ask('POST', '/control/logins', undefined, { username })).body
  const { id, say } = await onAir(host)
  const at = async (as: Member) => {
    const line = await listen(as)
    await line.say('live:watch', { streamId: id, playbackReports: true })
    return line
  }
  const lines = { host: await at(host), phone: await at(phone), tablet: await at(tablet) }
  const go = (method: string, path: string, as: Member, body?: object) =>
    ask(method, `/v1/live/${id}/${path}`, as, body)
  // Asked as one device: phone and tablet can get different answers for the same stream.
  const standing = async (as: Member) => (await ask('GET', `/v1/live/${id}`, as)).body.guestStanding
  // What the host sees of the stage: guests, asks, invites and whether it is closed.
  const sees = async () => (await go('GET', 'guests', host)).body
  const joins = async (as: Member) => (await go('POST', 'join?protocol=presence-v1', as)).body
  return { id, host, phone, tablet, lines, go, standing, sees, joins, end: () => say('end') }
}

const ids = (people: unknown) => (people as { id: string }[]).map(({ id }) => id)

test('a seat belongs to the device that has asked, and the others go on watching', async () => {
  const { host, phone, tablet, lines, go, standing, sees, joins } = await scene()
  await joins(phone)
  await go('PUT', 'guests/ask', phone)
  await vi.waitFor(() =>
    expect(lines.host.news['live:guest:asked']).toMatchObject({ user: { id: phone.id } }),
  )
  // The same member, yet only the login that asked is waiting.
  expect([await standing(phone), await standing(tablet)]).toEqual(['ASKED', 'NONE'])
  expect(ids((await sees()).asks)).toEqual([phone.id])
  expect((await go('POST', `guests/asks/${phone.id}/accept`, host)).status).toBe(200)
  // Accepting twice is no error, so a host who taps again gets the same answer.
  expect((await go('POST', `guests/asks/${phone.id}/accept`, host)).status).toBe(200)
  await vi.waitFor(() => expect(ids(lines.host.news['live:guests']!.guests)).toEqual([phone.id]))
  // The third argument of the latest call is the list of what the guest may send.
  expect(setGrant.mock.lastCall?.[2]).toEqual(['camera', 'microphone'])
  expect([(await joins(phone)).onAir, (await joins(tablet)).onAir]).toEqual([true, false])
  expect((await go('POST', 'guests/heartbeat', phone)).status).toBe(200)
  // The member does have a seat, but not on this device, hence another code than for somebody
  // without one.
  expect((await go('POST', 'guests/heartbeat', tablet)).body).toMatchObject({ code: 'live_elsewhere' })

  await go('PUT', `guests/${phone.id}/microphone`, host, { muted: true })
  // Muting takes away the microphone alone, and the camera stays. Leaving the stage then empties
  // the list.
  expect(setGrant.mock.lastCall?.[2]).toEqual(['camera'])
  await go('DELETE', `guests/${phone.id}`, phone)
  expect(setGrant.mock.lastCall?.[2]).toEqual([])
  await vi.waitFor(() => expect(lines.phone.heard.join()).toContain('live:guest:off-air'))
  // The guest was muted when they left, and the mute goes with the seat.
  expect(lines.phone.news['live:guest-microphones']).toMatchObject({ mutedGuestIds: [] })
  expect((await go('POST', 'guests/heartbeat', phone)).body).toMatchObject({ code: 'guest_not_on_air' })
})

test('an invitation reaches somebody anywhere, and its end is known to both', async () => {
  const { id, host, go, sees } = await scene()
  const [friend, stranger] = [await join(), await join()]
  await ask('PUT', `/v1/follows/${host.id}`, friend)
  await ask('PUT', `/v1/follows/${friend.id}`, host)
  await ask('PUT', '/v1/push/token', friend, { token: `local:${friend.id}`, subscriptionAlerts: true })
  // The friend only listens and never sends live:watch, so what arrives here does not depend on
  // being in the stream.
  const [outside, atHost] = [await listen(friend), await listen(host)]
  const candidates = async (q = '') =>
    (await go('GET', `guests/candidates?limit=50${q}`, host)).body.items.map(
      (each: { user: { id: string } }) => each.user.id,
    )
  // The phone watches and could be invited, but without a search only mutual follows are listed.
  expect(await candidates()).toEqual([friend.id])
  const invite = (who: Member) => go('PUT', `guests/invites/${who.id}`, host)
  // The stranger neither watches nor is followed, so both ways to an invitation are shut.
  expect((await invite(stranger)).body).toMatchObject({ code: 'invite_not_mutual' })
  // The second round repeats an open invitation. That it sends nothing more is shown by the list
  // of pushes below, which has a single live_invite.
  for (let i = 0; i < 2; i++) expect((await invite(friend)).status).toBe(200)
  await vi.waitFor(() =>
    expect(outside.news['live:guest:invited']).toMatchObject({
      ...{ streamId: id, host: { id: host.id }, title: 'Songs', expiresInMs: 300_000 },
    }),
  )
  expect(ids((await sees()).invites)).toEqual([friend.id])
  await go('DELETE', `guests/invites/${friend.id}`, host)
  await vi.waitFor(() => expect(outside.heard).toContain(`live:guest:invite-dropped ${id}`))
  const pushes = (await ask('GET', `/control/pushes?memberId=${friend.id}`)).body
  const kinds = pushes.map((each: { data: { kind: string } }) => each.data.kind)
  expect(kinds).toEqual(['live_invite', 'live_invite_over'])

  const answer = (accept: boolean) => go('POST', 'guests/invite/answer', friend, { accept })
  // The host has taken the invitation back, so there is nothing left to accept.
  expect((await answer(true)).status).toBe(403)
  // Works at once, since the host's own withdrawal starts no pause. The refusal that follows does.
  await invite(friend)
  await answer(false)
  await vi.waitFor(() =>
    expect(atHost.news['live:guest:answered']).toMatchObject({ userId: friend.id, accepted: false }),
  )
  expect((await invite(friend)).body).toMatchObject({ code: 'invite_paused' })
})

test('of two wishes that meet, one is left, and who takes theirs back too late is off the stage', async () => {
  const { host, phone, tablet, go, standing, sees } = await scene()
  await go('PUT', 'guests/ask', phone)
  await go('PUT', `guests/invites/${phone.id}`, host)
  await go('PUT', 'guests/ask', phone)
  // The invitation has removed the first ask, and the second ask was passed over because the
  // invitation is still open.
  expect([ids((await sees()).asks), ids((await sees()).invites)]).toEqual([[], [phone.id]])
  await go('POST', 'guests/invite/answer', phone, { accept: true })
  // The seat belongs to the phone, so this request from the tablet leaves it alone.
  await go('DELETE', 'guests/ask', tablet)
  expect(await standing(phone)).toBe('ON_AIR')
  // The ask has long become a seat, and taking it back now means leaving the stage.
  await go('DELETE', 'guests/ask', phone)
  expect((await sees()).guests).toEqual([])

  // The later ask, from the tablet, takes the place of the phone's. The phone then has nothing to
  // take back, and the tablet goes on waiting.
  for (const each of [phone, tablet]) await go('PUT', 'guests/ask', each)
  await go('DELETE', 'guests/ask', phone)
  expect(await standing(tablet)).toBe('ASKED')
})

test('there are two seats, and who comes too late can still be asked when one is free', async () => {
  const { host, go, sees } = await scene()
  const all = [await join(), await join(), await join()]
  for (const each of all) await go('PUT', 'guests/ask', each)
  const accept = ({ id }: Member) => go('POST', `guests/asks/${id}/accept`, host)
  expect([(await accept(all[0]!)).status, (await accept(all[1]!)).status]).toEqual([200, 200])
  // The refusal leaves the third ask in place, which is why the same accept succeeds once a seat
  // is free.
  expect((await accept(all[2]!)).body).toMatchObject({ code: 'guests_full' })
  await go('DELETE', `guests/${all[0]!.id}`, host)
  expect((await accept(all[2]!)).status).toBe(200)
  // The guest who stayed comes first and the new one after.
  expect(ids((await sees()).guests)).toEqual([all[1]!.id, all[2]!.id])
})

test('a guest of whom nothing is heard loses the seat, and so does one who signs out', async () => {
  // So short an interval lets the seat run out within the test, as no heartbeat is ever sent.
  await ask('PUT', '/control/config', undefined, { live: { heartbeatIntervalMs: 20 } })
  const { host, phone, go, sees } = await scene()
  const takeSeat = async () => {
    await go('PUT', 'guests/ask', phone)
    await go('POST', `guests/asks/${phone.id}/accept`, host)
  }
  await takeSeat()
  await vi.waitFor(async () => expect((await sees()).guests).toEqual([]))
  // With ten seconds between heartbeats silence cannot empty the seat so soon, so the logout must
  // be what does it.
  await ask('PUT', '/control/config', undefined, { live: { heartbeatIntervalMs: 10_000 } })
  await takeSeat()
  expect((await sees()).guests).toHaveLength(1)
  await ask('POST', '/v1/auth/logout', undefined, { refreshToken: phone.refreshToken })
  expect((await sees()).guests).toEqual([])
})

test('who may not is refused, and nothing changes', async () => {
  const { host, phone, go, sees } = await scene()
  const [asking, other, moderator] = [await join(), await join(), await join()]
  const staff = await join({ permissions: ['streams.stop', 'sanctions.temporary'] })
  await go('PUT', `moderators/${moderator.id}`, host)
  await go('PUT', 'guests/ask', phone)
  await go('POST', `guests/asks/${phone.id}/accept`, host)
  await go('PUT', 'guests/ask', asking)
  // Taken once a guest is seated and an ask is waiting, so that any of the requests below that
  // took effect would show.
  const before = await sees()
  const ofHost = [
    ['GET', 'guests'],
    ['GET', 'guests/candidates'],
    ['PUT', `guests/invites/${other.id}`],
    ['DELETE', `guests/invites/${other.id}`],
    ['POST', `guests/asks/${asking.id}/accept`],
    ['DELETE', `guests/asks/${asking.id}`],
    ['PUT', 'guests/closed', { closed: true }],
    ['PUT', `guests/${phone.id}/microphone`, { muted: true }],
  ] as const
  // Eight routes by five people make 40 requests. Neither a seat, an ask, the role of moderator
  // nor staff permissions stand in for being the host.
  for (const [method, path, body] of ofHost)
    for (const as of [phone, asking, other, moderator, staff])
      expect([path, (await go(method, path, as, body)).status]).toEqual([path, 403])
  // Here each is refused for a reason of their own: the seat is somebody else's, the host cannot
  // be a guest, the phone is on stage already, and the other has no invitation.
  for (const [method, path, as, body] of [
    ['DELETE', `guests/${phone.id}`, other],
    ['DELETE', `guests/${phone.id}`, moderator],
    ['PUT', 'guests/ask', host],
    ['PUT', 'guests/ask', phone],
    ['DELETE', 'guests/ask', host],
    ['POST', 'guests/invite/answer', other, { accept: true }],
  ] as const)
    expect([path, (await go(method, path, as, body)).status]).toEqual([path, 403])
  expect((await go('POST', 'guests/heartbeat', other)).body).toMatchObject({ code: 'guest_not_on_air' })
  expect(await sees()).toEqual(before)

  // Comes after the comparison because it does change the stage. Once closed, it refuses a viewer
  // who has not asked before.
  await go('PUT', 'guests/closed', host, { closed: true })
  expect((await go('PUT', 'guests/ask', other)).status).toBe(403)
})
