/*
 * Plays whole streams through HTTP requests and realtime lines: start, watching, chat, moderation,
 * previews, promotion and the summary after the end. One call of `testStreams` supplies the
 * helpers for all tests, so each test joins members of its own. What a camera sends is imitated by
 * pushing entries to `published`, and `/control` routes change timings and the kind of playback.
 * Those settings belong to the world and not to one stream, which is why a test sets the playback
 * it needs before the join that hands it out.
 */
import { expect, test, vi } from 'vitest'
import type { Member } from '../../testing'
import { testStreams } from './testing'

const { ask, join, uploadPhoto, published, start, listen, onAir, address } = testStreams()

test('a stream is there for others once its picture has arrived, and all of them hear of it', async () => {
  const [host, viewer, blocked] = [await join(), await join(), await join()]
  // The follow, the push token and the block have to be in place before the stream starts, because
  // the `started` event reads them at the moment it fires and does not come back to them.
  await ask('PUT', `/v1/follows/${host.id}`, viewer)
  await ask('PUT', '/v1/push/token', viewer, { token: 'local:phone', subscriptionAlerts: true })
  await ask('PUT', `/v1/blocks/${blocked.id}`, host)
  const [here, outside] = [await listen(viewer), await listen(blocked)]
  const { stream, connection } = (await start(host)).body
  const joining = (as: Member) => ask('POST', `/v1/live/${stream.id}/join?protocol=presence-v1`, as)
  const ready = () =>
    ask('POST', `/v1/live/${stream.id}/ready`, host, { connectionId: connection.connectionId })
  // Being ready without a published camera is no error: the host gets the unchanged status and can
  // ask again, while a viewer who tries to join is refused with a code.
  expect((await ready()).body).toEqual({ status: 'CREATED' })
  expect((await joining(viewer)).body).toMatchObject({ code: 'live_media_not_ready' })
  // The entry joins the host and the connection in one key, so a camera counts for the very
  // connection that the host calls ready.
  published.push({ member: `${host.id}:${connection.connectionId}`, source: 'camera' })
  expect((await ready()).body).toEqual({ status: 'LIVE' })
  expect((await joining(viewer)).body).toMatchObject({ playback: { kind: 'webrtc' }, onAir: false })
  expect((await joining(blocked)).status).toBe(404)
  expect((await joining(host)).body).toMatchObject({ code: 'live_hosting' })
  expect((await ask('GET', '/v1/live', viewer)).body.map((each: { id: string }) => each.id)).toContain(
    stream.id,
  )
  await vi.waitFor(() => expect(here.heard).toContain(`live:started ${stream.id}`))
  // The event goes to all lines in one synchronous pass. Once the viewer has heard it, the turn of
  // the blocked member is over too, and silence means they were passed over.
  expect(outside.heard.join()).not.toContain(stream.id)
  const pushes = (await ask('GET', `/control/pushes?memberId=${viewer.id}`)).body
  // An array matches only at equal length, so this also proves that there was one push and not
  // two.
  expect(pushes).toMatchObject([{ data: { kind: 'live', streamId: stream.id, title: 'Songs' } }])
})

test('who watches is counted once, hears the others, and is refused what would be noise', async () => {
  const [host, viewer] = [await join(), await join()]
  const { id } = await onAir(host)
  const [phone, tablet] = [await listen(viewer), await listen(viewer)]
  // Two devices of one member enter one after the other, and both are told of 1 viewer: the count
  // goes by member, not by line.
  for (const each of [phone, tablet])
    expect(await each.say('live:watch', { streamId: id, playbackReports: true })).toEqual({
      ok: true,
      viewers: 1,
    })
  // No line has been written yet, so `chatAfter` is an id dated to the creation of the stream, and
  // all lines of this test come after it.
  const { chatAfter } = (await ask('GET', `/v1/live/${id}`, viewer)).body
  const say = (text: string) => ask('POST', `/v1/live/${id}/chat`, viewer, { text })
  const { body: message } = await say('Hello')
  expect((await say('Hello')).body).toMatchObject({ code: 'chat_repeat' })
  // The refused repeat was not stored, so `Hello`, 2, 3, 4 and 5 are the five lines that count. At
  // `6` the fifth newest is `Hello`, less than 5,000 ms old, and that makes it too fast.
  for (const text of ['2', '3', '4', '5']) await say(text)
  expect((await say('6')).body).toMatchObject({ code: 'chat_too_fast' })
  const { items } = (await ask('GET', `/v1/live/${id}/chat?after=${chatAfter}`, viewer)).body
  expect(items.map((each: { text: string }) => each.text)).toEqual(['5', '4', '3', '2', 'Hello'])
  // The answer to the writer and the entry in the list come from the same `view`, so a phone can
  // match them by id.
  expect(items.at(-1)).toEqual(message)
  await vi.waitFor(() => expect(tablet.heard).toContain(`live:chat Hello ${id}`))
})

test('a chat goes on without the words of somebody whose account is gone', async () => {
  const [host, viewer] = [await join(), await join()]
  const { id } = await onAir(host)
  const { chatAfter } = (await ask('GET', `/v1/live/${id}`, host)).body
  // Both say the same word, and neither is refused, because a repeat is measured against the
  // writer's own lines only.
  for (const each of [viewer, host]) await ask('POST', `/v1/live/${id}/chat`, each, { text: 'Hello' })
  await ask('DELETE', '/v1/users/me', viewer)
  const { items } = (await ask('GET', `/v1/live/${id}/chat?after=${chatAfter}`, host)).body
  // The match demands exactly one line. The `leaving` event has taken out the lines of the deleted
  // member, so no author has to be looked up who is gone.
  expect(items).toMatchObject([{ author: { id: host.id } }])
})

test('the newest phone of a host is on air once it is ready, and the other can end nothing', async () => {
  const host = await join()
  const first = await onAir(host)
  const second = (await start(host, { title: 'Another' })).body
  // A second start of the same host resumes the running stream: the id and the title `Songs` stay,
  // and the new title is dropped.
  expect(second).toMatchObject({ stream: { id: first.id, title: 'Songs' }, resumed: true })
  expect(second.connection.replacing).toBe(true)
  const { connectionId } = second.connection
  // Starting on the second phone does not yet take over. Until that one is ready, the first
  // connection goes on and its camera still counts.
  expect((await first.say('heartbeat')).body).toMatchObject({ status: 'LIVE', publishedSources: ['camera'] })
  published.push({ member: `${host.id}:${connectionId}`, source: 'camera' })
  await first.say('ready', connectionId)
  expect((await first.say('heartbeat')).body).toMatchObject({ code: 'live_elsewhere' })
  // This end comes from the replaced connection and must change nothing. The heartbeat of the
  // newer connection shows that the stream is still live.
  await first.say('end')
  expect((await first.say('heartbeat', connectionId)).body).toMatchObject({ status: 'LIVE' })
  await first.say('end', connectionId)
  // A heartbeat after the end is answered with the final status and no sources instead of a
  // refusal, so the phone learns from it that the stream is over.
  expect((await first.say('heartbeat', connectionId)).body).toEqual({ status: 'ENDED', publishedSources: [] })
})

test('a stream waits for its host for a while', async () => {
  // With a preparation time of 0 the deadline has passed by the time any `ready` arrives, and 50
  // ms is all that an absent host is given.
  await ask('PUT', '/control/live', undefined, { hostAwayMs: 50, preparationMs: 0 })
  await ask('PUT', '/control/config', undefined, { live: { heartbeatIntervalMs: 20 } })
  const [host, viewer] = [await join(), await join()]
  const { stream, connection } = (await start(host)).body
  const ready = await ask('POST', `/v1/live/${stream.id}/ready`, host, {
    connectionId: connection.connectionId,
  })
  expect(ready.body).toMatchObject({ code: 'live_preparation_expired' })
  // The end need not have happened by the time the refusal is answered, so the status is polled
  // until it shows.
  await vi.waitFor(async () =>
    expect((await ask('GET', `/v1/live/${stream.id}`, viewer)).body).toMatchObject({ status: 'ENDED' }),
  )
  // The configuration outlives this test, and the later ones must not run with a heartbeat
  // interval of 20 ms.
  await ask('PUT', '/control/config', undefined, { live: { heartbeatIntervalMs: 10_000 } })
})

test('a host who signs out has ended their stream, unless they go on by another phone', async () => {
  const host = await join({ username: 'signs_out' })
  // The same username logs in again, which gives a second session of one member and not a second
  // member.
  const tablet: Member = (await ask('POST', '/control/logins', undefined, { username: 'signs_out' })).body
  const viewer = await join()
  const { id } = await onAir(host)
  const signOut = ({ refreshToken }: Member) => ask('POST', '/v1/auth/logout', undefined, { refreshToken })
  const status = async () => (await ask('GET', `/v1/live/${id}`, viewer)).body.status
  // The tablet resumes the stream but never becomes ready, so the phone is still the one on air.
  // Signing out the tablet therefore leaves the stream live, and signing out the phone ends it.
  await start(tablet)
  await signOut(tablet)
  expect(await status()).toBe('LIVE')
  await signOut(host)
  expect(await status()).toBe('ENDED')
})

test('whoever watches on another device has moved there', async () => {
  const [host, viewer] = [await join(), await join({ username: 'two_phones' })]
  const tablet: Member = (await ask('POST', '/control/logins', undefined, { username: 'two_phones' })).body
  const { id } = await onAir(host)
  // With `back=true` a device asks to go on where it was, and without it, it joins anew. Only
  // joining anew takes the watching over from another device.
  const watch = (as: Member, back = '') => ask('POST', `/v1/live/${id}/join?protocol=presence-v1${back}`, as)
  await watch(viewer)
  await watch(tablet)
  // The tablet joined last, so the phone may not simply return, while the tablet may. The plain
  // join at the end succeeds and moves the watching to the phone again.
  expect((await watch(viewer, '&back=true')).body).toMatchObject({ code: 'live_elsewhere' })
  expect((await watch(tablet, '&back=true')).status).toBe(200)
  expect((await watch(viewer)).status).toBe(200)
})

// Each row holds the expected code, the fields of the host and the wish for the stream. The title
// of one space passes the minimum length of 1 and fails because it needs a character that is not
// white space.
test.each([
  ['tavo_plus_required', {}, { visibility: 'INVITE_ONLY' }],
  ['invalid_request', {}, { title: ' ' }],
])('a start is refused: %s', async (code, fields, wish) => {
  expect((await start(await join(fields), wish)).body).toMatchObject({ code })
})

test('a playlist leads to pieces of film, each under an address of its own, and ends with the stream', async () => {
  const [host, viewer] = [await join(), await join()]
  const { id, say } = await onAir(host)
  // This has to come before the join, since the answer to the join already carries the kind of
  // playback.
  await ask('PUT', '/control/live', undefined, { playback: 'hls' })
  const { playback } = (await ask('POST', `/v1/live/${id}/join?protocol=presence-v1`, viewer)).body
  expect(playback.kind).toBe('hls')
  const read = async (url: string) => (await fetch(url)).text()
  const addresses = (list: string) => list.split('\n').filter(each => each.startsWith('http'))
  // The first address leads to a list of lists, and its first entry is the playlist that names the
  // pieces.
  const [own] = addresses(await read(playback.url))
  const list = await read(own!)
  const pieces = addresses(list)
  expect(pieces).toHaveLength(6)
  expect(list).toContain('#EXT-X-DISCONTINUITY\n')
  // Without the end mark a player keeps loading the playlist again, as it must while the stream
  // runs.
  expect(list).not.toContain('#EXT-X-ENDLIST')
  // A piece and the initialization section open under the addresses as listed. The same piece
  // without its query gives 403, so the path alone opens nothing.
  for (const [url, status] of [
    [pieces[0]!, 200],
    [list.match(/MAP:URI="(.*)"/)![1]!, 200],
    [pieces[0]!.replace(/\?.*/, ''), 403],
  ] as const)
    expect((await fetch(url)).status).toBe(status)
  await say('end')
  // The address read here is the one from before the end: the same playlist now closes, and
  // players learn of the end by reading it again.
  expect(await read(own!)).toContain('#EXT-X-ENDLIST')
})

test('whoever is turned out finds all doors shut, also those that they were through', async () => {
  const [host, moderator, viewer] = [await join(), await join(), await join()]
  const { id } = await onAir(host)
  const call = (as: Member, method: string, path: string, body?: object) =>
    ask(method, `/v1/live/${id}${path}`, as, body)
  await call(host, 'PUT', `/moderators/${moderator.id}`)
  // Playback is switched before each join, so the viewer comes to hold both a playlist address and
  // a room token before the ban.
  const watch = async (playback: string) => {
    await ask('PUT', '/control/live', undefined, { playback })
    return (await call(viewer, 'POST', '/join?protocol=presence-v1')).body.playback
  }
  const { url } = await watch('hls')
  const room = `${address()}/rtc/v1/validate?access_token=${(await watch('webrtc')).connection.token}`
  const statuses = async () => [(await fetch(url)).status, (await fetch(room)).status]
  expect(await statuses()).toEqual([200, 200])
  await call(moderator, 'PUT', `/viewers/${viewer.id}/ban`)
  // Both were handed out before the ban and worked a moment ago. They have to be checked at each
  // use, or a viewer could go on watching with what they already hold.
  expect(await statuses()).toEqual([409, 401])
  // The path stands on both sides of the comparison, so a failure names the route that let the
  // viewer in or answered with another code.
  for (const [method, path, body] of [
    ['GET', ''],
    ['POST', '/join?protocol=presence-v1'],
    ['GET', '/chat'],
    ['POST', '/chat', { text: 'Hello' }],
    ['GET', '/participants'],
    ['GET', '/gifts'],
    ['GET', '/canvas'],
    ['PUT', '/guests/ask'],
    ['POST', '/guests/heartbeat'],
    ['POST', '/guests/invite/answer', { accept: true }],
  ] as const)
    expect([path, (await call(viewer, method, path, body)).body.code]).toEqual([path, 'live_banned'])
  expect((await call(host, 'PUT', `/guests/invites/${viewer.id}`)).body.code).toBe('guest_banned')
  // The whole answer is searched for the id as text, so the stream may not turn up in any field of
  // these lists.
  for (const list of ['', '/discover', '/invitations'])
    expect(JSON.stringify((await ask('GET', `/v1/live${list}`, viewer)).body)).not.toContain(id)
})

test('watched time only grows, and nobody has watched for longer than there was something', async () => {
  const [host, viewer, other] = [await join(), await join(), await join()]
  const { id, say } = await onAir(host)
  // All reports use one visit id, since each carries the total of a visit so far and not an
  // addition to it.
  const visitId = crypto.randomUUID()
  const report = (playedMs: number, as = viewer) =>
    ask('PUT', `/v1/live/${id}/visits/${visitId}`, as, { playedMs })
  const watched = async () =>
    (await ask('GET', `/control/live/watched?streamId=${id}&memberId=${viewer.id}`)).body.watchedMs
  // Three milliseconds must have passed since the stream began.
  await vi.waitFor(async () => {
    await report(3)
    expect(await watched()).toBe(3)
  })
  // A smaller total can arrive late or out of order. It is accepted, but the 3 already known
  // stays.
  await report(2)
  expect(await watched()).toBe(3)
  // The visit belongs to the viewer who first reported it, so the same id from another member is
  // not found.
  expect((await report(5, other)).status).toBe(404)
  await say('end')
  // An hour is claimed for a stream that ran for moments. The report is still taken after the end,
  // but what counts stays under a minute.
  expect((await report(3_600_000)).status).toBe(200)
  expect(await watched()).toBeLessThan(60_000)
})

test('a private stream is there for who is invited, and for nobody else', async () => {
  const [host, friend, stranger] = [await join({ hasTavoPlus: true }), await join(), await join()]
  const [here, outside] = [await listen(friend), await listen(stranger)]
  const { id, say } = await onAir(host, { visibility: 'INVITE_ONLY' })
  const invite = (guest: Member, as: Member) =>
    ask('PUT', `/v1/live/${id}/audience-invitations`, as, { userId: guest.id })
  // Only the host can invite. For anybody else the location does not exist, so the answer is 404
  // and a stranger cannot let themselves in.
  expect((await invite(stranger, stranger)).status).toBe(404)
  expect((await invite(friend, host)).status).toBe(200)
  // The stream was already on air before the invitation, when the friend could not watch it and
  // was passed over. The event heard here must therefore come from the invitation.
  await vi.waitFor(() => expect(here.heard).toContain(`live:started ${id}`))

  const listed = async (path: string, as: Member) =>
    (await ask('GET', `/v1/live${path}`, as)).body.some((each: { id: string }) => each.id === id)
  // The second value says whether the host finds the stream there: their own streams are listed as
  // open to them, but nobody is invited to their own.
  for (const [path, ofHost] of [
    ['', true],
    ['/discover', true],
    ['/invitations', false],
  ] as const) {
    expect([
      path,
      await listed(path, friend),
      await listed(path, stranger),
      await listed(path, host),
    ]).toEqual([path, true, false, ofHost])
  }
  // The stranger reports first under the same visit id. Were that refused report kept, the friend
  // would run into a visit of somebody else and get 404.
  const visit = crypto.randomUUID()
  for (const [method, path, body] of [
    ['GET', '', undefined],
    ['POST', '/join?protocol=presence-v1', undefined],
    ['GET', '/chat', undefined],
    ['POST', '/chat', { text: 'Hello' }],
    ['GET', '/summary', undefined],
    ['PUT', `/visits/${visit}`, { playedMs: 1 }],
  ] as const) {
    expect([path, (await ask(method, `/v1/live/${id}${path}`, stranger, body)).status]).toEqual([path, 404])
    expect([path, (await ask(method, `/v1/live/${id}${path}`, friend, body)).status]).toEqual([path, 200])
  }
  const watch = { streamId: id, playbackReports: true }
  expect(await outside.say('live:watch', watch)).toMatchObject({ ok: false })
  expect(await here.say('live:watch', watch)).toMatchObject({ ok: true })
  await say('end')
  await vi.waitFor(() => expect(here.heard).toContain(`live:ended ${id}`))
  expect(outside.heard.join()).not.toContain(id)
})

test('newcomers are announced once, each as they wish, and the summary knows them', async () => {
  const premium = { hasTavoPlus: true, liveArrivalEffect: 'VELVET' }
  const [host, plain, member, stranger] = [await join(), await join(), await join(premium), await join()]
  const { id, say } = await onAir(host)
  const atHost = await listen(host)
  // The host has to be in the audience to hear arrivals, yet adds nothing to the viewers counted
  // below.
  await atHost.say('live:watch', { streamId: id, playbackReports: true })
  // `plain` comes twice and is announced once. Each leaves before the next one enters, which keeps
  // the peak at 1.
  for (const each of [plain, member, plain]) {
    const phone = await listen(each)
    await phone.say('live:watch', { streamId: id, playbackReports: true })
    await phone.say('live:unwatch', { streamId: id })
  }
  const arrivals = () => atHost.heard.filter(each => each.includes('arrival'))
  await vi.waitFor(() => expect(arrivals()).toEqual([`live:arrival ${id}`, `live:premium-arrival ${id}`]))
  await ask('POST', '/control/live/reactions', undefined, { streamId: id, memberId: member.id, count: 21 })
  await ask('POST', `/v1/live/${id}/chat`, plain, { text: 'Hello' })

  const summary = async (as: Member) => (await ask('GET', `/v1/live/${id}/summary`, as)).body
  expect(await summary(host)).toMatchObject({ status: 'LIVE', metrics: null })
  await say('end')
  // Three visits by two members make 2 unique viewers and a peak of 1. The 21 reactions were set
  // through the control route, and the one message is the line from `plain`.
  const metrics = { uniqueViewers: 2, peakViewers: 1, reactions: 21, messages: 1, gifts: 0 }
  const top = [
    { user: { id: member.id }, reactions: 21 },
    { user: { id: plain.id }, reactions: 0 },
  ]
  expect(await summary(host)).toMatchObject({
    status: 'READY',
    metrics,
    topViewers: top,
    canSeeViewers: true,
  })
  // The figures are open to a stranger, but who watched is not: the top viewers are empty here,
  // and the full list is answered with 404.
  expect(await summary(stranger)).toMatchObject({ metrics, topViewers: [], canSeeViewers: false })
  const viewers = (as: Member) => ask('GET', `/v1/live/${id}/summary/viewers`, as)
  expect((await viewers(host)).body.items).toHaveLength(2)
  expect((await viewers(stranger)).status).toBe(404)
})

test('the newest picture of a camera takes the place of the one before, unless somebody has reported that', async () => {
  const [host, viewer] = [await join(), await join()]
  const { id, connection } = await onAir(host)
  // Each call uploads a new picture and names the revision that it means to replace, which has to
  // be the current one.
  const show = async (expectedRevision: number, connectionId = connection.connectionId) =>
    ask('PUT', `/v1/live/${id}/preview`, host, {
      ...{ mediaId: await uploadPhoto(host), expectedRevision, connectionId },
    })
  const details = async () => (await ask('GET', `/v1/live/${id}`, host)).body
  const { previewRevision } = await details()
  expect((await show(previewRevision)).status).toBe(200)
  const before = await details()
  expect(before.previewRevision).toBe(previewRevision + 1)
  // The picture shown just before raised the revision by 1, so naming the old one again is
  // refused, and so is a connection that is not on air. Neither raises the revision, as the next
  // call shows.
  expect((await show(previewRevision)).body).toMatchObject({ code: 'live_preview_changed' })
  expect((await show(previewRevision + 1, crypto.randomUUID())).body).toMatchObject({
    code: 'live_elsewhere',
  })
  await show(previewRevision + 1)
  const reported = await details()
  expect((await fetch(before.preview.url)).status).toBe(404)
  // The report is made while the second picture is on show. That picture must still load after a
  // third has replaced it, unlike the first, which was gone once replaced.
  await ask('POST', '/v1/reports', viewer, { targetType: 'LIVE_STREAM', targetId: id, reason: 'SPAM' })
  await show(previewRevision + 2)
  for (const { preview } of [reported, await details()]) expect((await fetch(preview.url)).status).toBe(200)
})

test('a stream is promoted as its gifts have it, and to nobody who has it open', async () => {
  const [host, viewer] = [await join(), await join()]
  const { id } = await onAir(host)
  const promoted = async () => {
    const lists = ['stories', 'reels', 'inbox'].map(each => ask('GET', `/v1/live/promotions/${each}`, viewer))
    // A stream that is not in a list gives `undefined`, so one value tells both whether it is
    // promoted and how high.
    const levels = (body: { level: number; stream: { id: string } }[]) =>
      body.find(each => each.stream.id === id)?.level
    return (await Promise.all(lists)).map(({ body }) => levels(body))
  }
  expect(await promoted()).toEqual([undefined, undefined, undefined])
  await ask('POST', '/control/promotions', undefined, { streamId: id, level: 2 })
  // Level 2 reaches stories and reels, and level 4 the inbox as well.
  expect(await promoted()).toEqual([2, 2, undefined])
  await ask('POST', '/control/promotions', undefined, { streamId: id, level: 4 })
  expect(await promoted()).toEqual([4, 4, 4])
  const impression = async () =>
    (await ask('POST', `/v1/live/${id}/promotions/impression`, viewer, { surface: 'reels', level: 4 })).body
  expect(await impression()).toEqual({ shown: true })
  // Nothing but the watching changes between the two impressions, so it alone turns the answer to
  // not shown.
  await (await listen(viewer)).say('live:watch', { streamId: id, playbackReports: true })
  expect(await impression()).toEqual({ shown: false })
})
