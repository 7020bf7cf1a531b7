/*
 * Feeds readNotification with one valid base entry, changed a little by each case. The first table
 * must be read without an exception, and the second must fail with a message that contains the
 * given problem. Together they pin the limits on actor groups and the fields that each kind needs.
 */
import { expect, test } from 'vitest'
import { Json } from '@/core/json'
import { readNotification } from './notification'

const user = (id: string) => ({ id, displayName: id, isVerified: false, hasTavoPlus: false })
/**
 * The fields of a case are spread over this entry and win, so a case states only what differs.
 * There is no post here, which is why a bare POST_LIKE fails.
 */
const entry = {
  id: 'entry',
  actors: [user('a')],
  othersCount: 0,
  read: false,
  createdAt: '2026-01-05T14:07:00Z',
}
/**
 * The actors are emptied because a system notice with even one actor is refused.
 */
const notice = (fields: object) => ({ type: 'SYSTEM', actors: [], notice: fields })

test.each([
  [
    'three who follow, and more of them',
    { type: 'FOLLOW', actors: ['a', 'b', 'c'].map(user), othersCount: 12 },
  ],
  ['a follow with a post, which is not looked at', { type: 'FOLLOW', post: 7 }],
  [
    'a gift of Tavo+',
    { type: 'SUBSCRIPTION', subscription: { months: 12, expiresAt: '2027-01-05T14:07:00Z', gift: true } },
  ],
  ['a decision without an end', notice({ kind: 'LIVE_MUTE', streamId: null, note: null, until: null })],
  ['what was hidden', notice({ kind: 'CONTENT_HIDDEN', targetType: 'COMMENT', targetId: 'comment' })],
])('%s can be read', (_, fields) => {
  // Reading throws on bad input, so getting the id back shows that the whole entry passed.
  expect(readNotification(Json.of({ ...entry, ...fields })).id).toBe('entry')
})

// The cases sit just past a limit: no actors or four where one to three are allowed, six months
// where the term is 1 or 12, and a note that is absent where null would do.
test.each([
  ['nobody who follows', { type: 'FOLLOW', actors: [] }, 'actor group'],
  ['four who follow', { type: 'FOLLOW', actors: ['a', 'b', 'c', 'd'].map(user) }, 'actor group'],
  ['others behind a decision', { ...notice({ kind: 'VERIFIED_GRANTED' }), othersCount: 1 }, 'actor group'],
  ['a heart for no post', { type: 'POST_LIKE' }, 'post'],
  ['an answer without its comment', { type: 'COMMENT_REPLY', post: { id: 'post' } }, 'commentId'],
  [
    'half a year of Tavo+',
    { type: 'SUBSCRIPTION', subscription: { months: 6, expiresAt: '2027-01-05T14:07:00Z', gift: true } },
    'term',
  ],
  [
    'a decision that leaves something open',
    notice({ kind: 'LIVE_MUTE', streamId: null, until: null }),
    'Missing notice field: note',
  ],
  ['what only a newer app knows', { type: 'POKE' }, 'Unknown'],
])('%s cannot', (_, fields, problem) => {
  expect(() => readNotification(Json.of({ ...entry, ...fields }))).toThrow(problem)
})
