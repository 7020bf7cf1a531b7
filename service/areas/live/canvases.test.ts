/*
 * Tries the canvas through its routes and the realtime line, with the members that `scene` puts in
 * their roles. One test follows the revisions through a chain of successful changes. The other
 * collects the refusals, then takes the right to write away step by step; its steps build on each
 * other and cannot be reordered.
 */
import { expect, test, vi } from 'vitest'
import type { Member } from '../../testing'
import { testStreams } from './testing'

const { ask, join, listen, onAir } = testStreams()

const content = {
  ...{ kind: 'TEXT', text: 'Hello', color: '#ffffff', background: false },
  ...{ fontSize: 0.065, x: 0.5, y: 0.35, width: 0.65, rotation: 0 },
}
const idOf = () => crypto.randomUUID()

/** A host and a guest on stage, and a moderator in front of it. */
async function scene() {
  const [host, guest, moderator, viewer] = [await join(), await join(), await join(), await join()]
  const { id, say } = await onAir(host)
  const call = (as: Member, method: string, path: string, body?: object) =>
    ask(method, `/v1/live/${id}/${path}`, as, body)
  await call(host, 'PUT', `moderators/${moderator.id}`)
  await call(guest, 'PUT', 'guests/ask')
  // The host accepts what the guest has asked for just before, so the two calls must stay in this
  // order.
  await call(host, 'POST', `guests/asks/${guest.id}/accept`)
  // Without further arguments this puts up new words; `change` replaces single fields of the
  // content.
  const save = (as: Member, layer: string, expectedRevision = 0, change = {}) =>
    call(as, 'PUT', `canvas/${layer}`, { expectedRevision, content: { ...content, ...change } })
  // The default fits a layer that has been saved exactly once.
  const remove = (as: Member, layer: string, expectedRevision = 1) =>
    call(as, 'DELETE', `canvas/${layer}`, { expectedRevision })
  const move = (as: Member, layer: string, expectedRevision: number, position: number) =>
    call(as, 'PUT', `canvas/${layer}/order`, { expectedRevision, position })
  const canvas = async () => (await call(viewer, 'GET', 'canvas')).body
  return { id, say, host, guest, moderator, viewer, call, save, remove, move, canvas }
}

test('host and guest write on the picture, and whoever watches sees it at once', async () => {
  const { id, host, guest, moderator, viewer, save, remove, move, canvas } = await scene()
  const line = await listen(viewer)
  await line.say('live:watch', { streamId: id, playbackReports: true })
  const [first, second] = [idOf(), idOf()]
  expect((await save(host, first)).body).toEqual({
    ...{ streamId: id, revision: 1 },
    elements: [{ id: first, ownerId: host.id, revision: 1, content }],
  })
  await save(guest, second, 0, { text: 'Me too' })
  await save(host, first, 1, { x: 0.1 })
  // The news travels on its own line and may come later than the answer to the request, hence the
  // waiting.
  await vi.waitFor(async () => expect(line.news['live:canvas']).toEqual(await canvas()))
  // Three saves have brought the canvas to revision 3, while the first layer is at 2. Moving asks
  // for the 3. Position 1 of two is the top.
  expect((await move(host, first, 3, 1)).body.elements.map((each: { id: string }) => each.id)).toEqual([
    second,
    first,
  ])
  // The move was the fourth change and this removal is the fifth. The layer that remains still has
  // revision 2: moving it did not count as a change of the layer itself.
  expect((await remove(moderator, second)).body).toMatchObject({ revision: 5, elements: [{ revision: 2 }] })
})

test('nobody overwrites what they have not seen, nor what is not theirs', async () => {
  const { say, host, guest, moderator, viewer, call, save, remove, move } = await scene()
  const [hosts, guests] = [idOf(), idOf()]
  await save(host, hosts)
  await save(guest, guests)
  // Gives the code of a refusal, or the status of a success. The requests run at the same time,
  // which works below because each of them is refused and so none alters what the others meet.
  const outcomes = async (...answers: ReturnType<typeof save>[]) =>
    (await Promise.all(answers)).map(({ status, body }) => body.code ?? status)
  // At this point the canvas is at revision 2 and both layers are at 1. That is why moving with 1
  // fails although 1 is right for the layer, and why saving with 0 fails for words that exist.
  expect(
    await outcomes(
      save(host, hosts),
      save(host, hosts, 2),
      save(host, idOf(), 1),
      save(host, guests, 1),
      save(moderator, idOf()),
      save(viewer, idOf()),
      remove(host, hosts, 2),
      remove(guest, hosts),
      remove(host, idOf()),
      move(host, hosts, 1, 1),
      move(host, guests, 2, 0),
      save(host, idOf(), 0, { width: 0.95 }),
      save(host, idOf(), 0, { text: '  ' }),
    ),
  ).toEqual([
    ...['live_canvas_changed', 'live_canvas_changed', 'not_found', 'forbidden', 'forbidden', 'forbidden'],
    ...['live_canvas_changed', 'forbidden', 'not_found', 'live_canvas_changed', 'forbidden'],
    ...['invalid_request', 'invalid_request'],
  ])
  // With the words from above the guest now has five, and the sixth is refused.
  for (const _ of Array(4)) expect((await save(guest, idOf())).status).toBe(200)
  expect(await outcomes(save(guest, idOf()))).toEqual(['live_canvas_limit'])
  // The revision sent next is the right one and the layer is the guest's own, so only the mute can
  // be the reason for the refusal.
  await call(host, 'PUT', `viewers/${guest.id}/mute`, { minutes: null })
  expect(await outcomes(save(guest, guests, 1))).toEqual(['live_muted'])
  // The place on stage is checked before the mute, so the answer changes to `forbidden` although
  // nothing has lifted the mute.
  await call(host, 'DELETE', `guests/${guest.id}`)
  expect(await outcomes(save(guest, guests, 1))).toEqual(['forbidden'])
  // The end of the stream is checked before everything else and stops even the host.
  await say('end')
  expect(await outcomes(save(host, hosts, 1))).toEqual(['stream_ended'])
})
