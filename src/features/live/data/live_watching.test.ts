/*
 * Checks when `LiveWatching` asks the service again and when it reuses an answer. `audience` gives
 * it a scripted line and records in `sent` whatever goes out, so the tests compare both the
 * answers and the traffic.
 */
import { expect, test } from 'vitest'
import { Json, type JsonObject } from '@/core/json'
import { LiveWatching } from './live_watching'

type Answer = JsonObject | 'silence'

function audience(...answers: Answer[]) {
  const sent: string[] = []
  const line = {
    isConnected: true,
    async request(name: string, { streamId, hls }: JsonObject = {}) {
      sent.push([name, streamId, hls && 'hls'].filter(Boolean).join(' '))
      // Scripted answers are used up in order; after them, every request succeeds with 7 viewers.
      // The request is recorded before this, so one that times out counts too.
      const answer = answers.shift() ?? { ok: true, viewers: 7 }
      if (answer === 'silence') throw new Error('operation has timed out')
      return Json.of(answer)
    },
    emit: (name: string, { streamId }: JsonObject = {}) => void sent.push(`${name} ${streamId}`),
  }
  return { line, sent, watching: new LiveWatching(line) }
}

test('asks once for each stream and line, whoever shows it', async () => {
  const { watching, sent } = audience()
  const both = [watching.watch('a'), watching.watch('a')]
  expect(await Promise.all(both)).toEqual([
    { ok: true, viewers: 7 },
    { ok: true, viewers: 7 },
  ])
  await watching.watch('a', { hls: true })
  watching.lineIsNew()
  // Asked without `hls`, yet sent with it: a stream stays a playlist one until it is left.
  await watching.watch('a')
  watching.unwatch('a')
  // The second call sends nothing, as the stream has already been left.
  watching.unwatch('a')
  await watching.watch('a')
  expect(sent).toEqual([
    'live:watch a',
    'live:watch a hls',
    'live:watch a hls',
    'live:unwatch a',
    'live:watch a',
  ])
})

test.each<[string, Answer, object | undefined]>([
  ['a refusal', { ok: false }, { ok: false }],
  ['an answer that says nothing', {}, { ok: false }],
  ['silence', 'silence', undefined],
])('asks again after %s', async (_, answer, heard) => {
  const { watching, sent } = audience(answer)
  expect(await watching.watch('a')).toEqual(heard)
  // A failed answer isn't kept, so this sends a second request.
  expect(await watching.watch('a')).toEqual({ ok: true, viewers: 7 })
  expect(sent).toHaveLength(2)
})

test('a stream that is opened before there is a line has no count yet', async () => {
  const { watching, line, sent } = audience()
  line.isConnected = false
  expect(await watching.watch('a')).toBeUndefined()
  expect(sent).toEqual([])
})
