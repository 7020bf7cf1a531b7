/*
 * Plays one stream with a host, two viewers and an outsider through two windows of taps, then
 * compares the live counts with the summary after the end.
 */
import { expect, test, vi } from 'vitest'
import type { Member } from '../../testing'
import { testStreams } from './testing'

const { ask, join, listen, onAir } = testStreams()

test('all hear in one word what everybody has tapped, and the host what each has', async () => {
  const host = await join()
  const { id, say } = await onAir(host)
  const [anna, boris, stranger] = [await join(), await join({ hasTavoPlus: true }), await join()]
  const people = [host, anna, boris]
  const phones = await Promise.all(people.map(listen))
  for (const each of phones) await each.say('live:watch', { streamId: id, playbackReports: true })
  const away = await listen(stranger)
  // The number picks the sender: 0 is the host, 1 Anna, 2 Boris, the only one with hasTavoPlus.
  const react = (who: number, reaction: string, count: number) =>
    phones[who]!.say('live:react', { streamId: id, reaction, count })
  const words = (who = phones[0]!) => who.heard.filter(each => each.startsWith('live:reactions')).length

  // Anna's nine roses are dropped without an error, as she lacks hasTavoPlus. So the window holds
  // 20 + 4 + 2 = 26 hearts, Boris's 3 roses and the host's clap.
  await Promise.all([react(1, 'HEART', 20), react(1, 'HEART', 4), react(1, 'ROSE', 9), react(0, 'CLAP', 1)])
  await Promise.all([react(2, 'HEART', 2), react(2, 'ROSE', 3)])
  // One tap more than mostTaps fails the check, as does a reaction that is not in the lists.
  expect(await react(1, 'HEART', 21)).toMatchObject({ ok: false })
  expect(await react(1, 'TOMATO', 1)).toMatchObject({ ok: false })
  await vi.waitFor(() => expect(phones.map(words)).toEqual([1, 1, 1]))
  const { batchId, windowStartedAt, windowEndedAt, counts } = phones[0]!.news['live:reactions']!
  expect(counts).toEqual({ HEART: 26, CLAP: 1, ROSE: 3 })
  expect(Date.parse(`${windowEndedAt}`)).toBeGreaterThan(Date.parse(`${windowStartedAt}`))

  await react(1, 'FIRE', 1)
  await vi.waitFor(() => expect(phones.map(words)).toEqual([2, 2, 2]))
  expect(phones[0]!.news['live:reactions']).toMatchObject({ counts: { FIRE: 1 } })
  expect(phones[0]!.news['live:reactions']!.batchId).not.toBe(batchId)
  // The stranger listens but has never sent live:watch, so no batch arrives.
  expect(words(away)).toBe(0)

  await say('end')
  const { metrics, topViewers } = (await ask('GET', `/v1/live/${id}/summary`, host)).body
  const rowOf = ({ id }: Member, reactions: number) => ({ user: { id }, reactions })
  // The host's clap is missing here: 26 + 3 + 1 = 30. Anna has 20 + 4 + 1 = 25, Boris 2 + 3 = 5.
  expect({ metrics, topViewers }).toMatchObject({
    metrics: { reactions: 30 },
    topViewers: [rowOf(anna, 25), rowOf(boris, 5)],
  })
})
