/*
 * Checks what the service is told when a way into a room is confirmed and ended. Requests are
 * written to a log and take a moment, so that calls made together overlap and the log shows
 * whether one waited for the other.
 */
import { expect, test } from 'vitest'
import { MediaOwnership } from './media_ownership'

const flush = () => new Promise(setImmediate)

function own(connection: { connectionId?: string; replacing?: boolean }, confirmations: ('ok' | 'fails')[]) {
  const log: string[] = []
  const request = (name: string) => async (id?: string) => {
    log.push(`${name} ${id}`)
    await flush()
  }
  const ownership = new MediaOwnership(
    'call',
    { url: '', token: '', replacing: false, ...connection },
    {
      async confirm(id) {
        await request('confirm')(id)
        if (confirmations.shift() === 'fails') throw new Error('no line')
        log.push('confirmed')
      },
      abandon: request('abandon'),
      hangUp: request('hang up'),
    },
  )
  return { ownership, log }
}

test.each<[string, { connectionId?: string; replacing?: boolean }, ('ok' | 'fails')[], string[]]>([
  ['a way never used is hung up', { connectionId: 'a' }, [], ['hang up a']],
  ['one that never took over is only given up', { connectionId: 'a', replacing: true }, [], ['abandon a']],
  [
    'one that took over is hung up, also while it does',
    { connectionId: 'a', replacing: true },
    ['ok'],
    ['confirm a', 'confirmed', 'hang up a'],
  ],
  [
    'one that was refused has not taken over',
    { connectionId: 'a', replacing: true },
    ['fails'],
    ['confirm a', 'abandon a'],
  ],
  ['who only watches has no name to give', {}, [], ['hang up undefined']],
])('%s', async (_, connection, confirmations, log) => {
  // Copied, because confirm takes its outcomes off the list by shift, and the same row is mapped
  // again below.
  const { ownership, log: told } = own(connection, [...confirmations])
  const confirming = confirmations.map(() => ownership.confirm().catch(() => {}))
  // Both ends share one run, and a confirmation may still be under way. With replacing set, that
  // run waits for the outcome: confirmed leads to hang up, refused to abandon.
  const ends = [ownership.end(), ownership.end()]
  await expect(ownership.confirm()).rejects.toThrow('This media ownership was released')
  await Promise.all([...confirming, ...ends])
  expect(told).toEqual(log)
})

test('it is confirmed once, and a failure may be tried again', async () => {
  const { ownership, log } = own({ connectionId: 'a' }, ['fails', 'ok'])
  // Both calls share the failing run, hence one 'confirm a'. The next pair starts a second run,
  // and the last call finds it done and sends nothing.
  await expect(Promise.all([ownership.confirm(), ownership.confirm()])).rejects.toThrow('no line')
  await Promise.all([ownership.confirm(), ownership.confirm()])
  await ownership.confirm()
  expect(log).toEqual(['confirm a', 'confirm a', 'confirmed'])
  await expect(own({}, []).ownership.confirm()).rejects.toThrow('requires a connection')
})
