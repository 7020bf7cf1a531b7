/*
 * Checks the reader of a stream's participants with answers built from one host and one guest, who
 * by default joined at the very moment of the snapshot. One test shows what is accepted, and the
 * table pairs each refused answer with its message.
 */
import { expect, test } from 'vitest'
import { Json } from '@/core/json'
import { readLiveParticipants } from './on_air_list'

const time = '2027-01-01T10:00:00.000Z'
const user = (id: string) => ({ id, displayName: id, isVerified: false, hasTavoPlus: false })
const host = { user: user('mira'), role: 'HOST', joinedAt: time }
const guest = { user: user('ilya'), role: 'GUEST', joinedAt: time }

const read = (participants: object[], serverTime = time) =>
  readLiveParticipants('s')(Json.of({ streamId: 's', serverTime, participants }))

test('only a host may still be on their way', () => {
  const participants = read([
    { ...host, joinedAt: null },
    { ...guest, joinedAt: '2027-01-01T12:00:00+02:00' },
  ])
  // 12:00 at +02:00 is 10:00 UTC, exactly the server's time, which still counts as having come.
  expect(participants.map(({ role, joinedAt }) => [role, joinedAt?.toISOString()])).toEqual([
    ['host', undefined],
    ['guest', time],
  ])
})

// A host without the key `joinedAt` is refused, though null would pass.
test.each([
  ['Invalid live participant lineup', [guest, host]],
  ['Invalid live participant lineup', [host, { ...host, user: user('nino') }]],
  ['Invalid live participant lineup', [host, guest, guest]],
  ['Invalid live participant lineup', []],
  ['Missing live participation timestamp', [host, { ...guest, joinedAt: null }]],
  ['Invalid live participant', [{ user: user('mira'), role: 'HOST' }]],
  ['Live participant timestamps must be UTC', [{ ...host, joinedAt: '2027-01-01T10:00:00' }]],
  ['Live participant joined after the snapshot', [{ ...host, joinedAt: '2027-01-01T10:00:01Z' }]],
])('refuses what cannot be: %s', (message, participants) => {
  expect(() => read(participants)).toThrow(message)
})
