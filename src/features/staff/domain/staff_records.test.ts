/*
 * Checks the readers of staff records against JSON in the service's spelling, and the case
 * decision in both directions. The constants are whole valid answers; rows of the first table use
 * one as it stands, or spread it and replace the few fields they are about. A change to a constant
 * therefore reaches several rows at once.
 */
import { expect, test } from 'vitest'
import { Json, type JsonObject, type Reader } from '@/core/json'
import { readAuditEntry } from './audit_entry'
import { type CaseDecision, readCaseDecision, writeCaseDecision } from './case_decision'
import { readCaseDetails } from './moderation_case'
import { readDirectoryEntry } from './staff_user'

const createdAt = '2026-01-01T00:00:00.000Z'
const member = {
  id: 'vera',
  displayName: 'Vera',
  isVerified: false,
  hasTavoPlus: false,
  role: 'USER',
  status: 'ACTIVE',
  createdAt,
}
/**
 * `gender` and `lastSeenAt` are null and not left out, because the reader insists on the keys.
 * Null then reads as absent.
 */
const entry = { ...member, gender: null, lastSeenAt: null, online: false, platforms: ['android', 'ios'] }
const line = (senderId: string, text: string) => ({ senderId, kind: 'TEXT', text })
/**
 * Has no `source`. Only the exact word 'AUTOMOD' makes a report automatic, so this one reads as a
 * member's.
 */
const report = { reason: 'SPAM', createdAt }
/**
 * `reportsCount` is 2 while `reports` is empty: the reader takes both as they come and does not
 * compare them.
 */
const details = {
  id: 'case',
  targetType: 'POST',
  targetId: 'post',
  status: 'OPEN',
  priority: 3,
  reportsCount: 2,
  topReason: 'SELF_HARM',
  autoHidden: false,
  createdAt,
  snapshot: { caption: null },
  media: [],
  reports: [],
  targetStrikes: 0,
  targetSanctions: [],
  canDecide: true,
}
const logged = {
  id: '1',
  action: 'case.resolve',
  target: { type: 'CASE', id: 'case' },
  createdAt,
  actor: null,
  subject: member,
  meta: null,
}
/**
 * Taking a key out by destructuring makes it truly missing, which `mayBeNull` refuses, whereas it
 * lets null pass. The underscored names only catch the values to be dropped.
 */
const { lastSeenAt: _, ...neverTold } = entry
const { meta: __, ...withoutMeta } = logged

// The last column has two meanings. A string is a part of the expected error, here the name of the
// field at fault; an object lists the properties that the result must have, among others.
test.each<[string, Reader<unknown>, JsonObject, object | string]>([
  ['a member of whom little is known', readDirectoryEntry, entry, { platforms: ['android', 'ios'] }],
  ['nobody says when they were here', readDirectoryEntry, neverTold, 'lastSeenAt'],
  ['a phone that there is not', readDirectoryEntry, { ...entry, platforms: ['ANDROID'] }, 'platforms'],
  ['a post without words', readCaseDetails, details, { content: { kind: 'publication' } }],
  [
    'a highlight',
    readCaseDetails,
    { ...details, targetType: 'STORY_HIGHLIGHT', snapshot: { title: 'Sea' } },
    { content: { kind: 'title', title: 'Sea' } },
  ],
  [
    'a message, and who said what before',
    readCaseDetails,
    {
      ...details,
      targetType: 'MESSAGE',
      snapshot: { message: line('vera', 'Pay!'), context: [line('nino', 'Who?'), line('vera', 'Me')] },
    },
    {
      content: {
        message: { text: 'Pay!', fromReportedSender: true },
        context: [{ fromReportedSender: false }, { fromReportedSender: true }],
      },
    },
  ],
  [
    'reports by members and by the service',
    readCaseDetails,
    { ...details, reports: [report, { ...report, source: 'USER' }, { ...report, source: 'AUTOMOD' }] },
    { reports: [{ automatic: false }, { automatic: false }, { automatic: true }] },
  ],
  [
    'a report whose reason only newer apps know',
    readCaseDetails,
    { ...details, reports: [{ reason: 'NOISE' }, report] },
    { reports: [{ automatic: false }] },
  ],
  ['what the service did by itself', readAuditEntry, logged, { meta: null, subject: { id: 'vera' } }],
  ['an entry that hides its details', readAuditEntry, withoutMeta, 'meta'],
])('%s', (_, read, json, expected) => {
  // Wrapped in a function because `toThrow` has to make the call itself to catch the error.
  const reading = () => read(Json.of(json))
  // `toMatchObject` passes over extra properties but not over extra items of a list. That is how
  // the row with 'NOISE' shows that an unknown reason drops its report: two go in, and exactly one
  // may come out.
  if (typeof expected === 'string') expect(reading).toThrow(expected)
  else expect(reading()).toMatchObject(expected)
})

// On the left the decision as the app holds it, on the right as it is sent. Names change their
// spelling, as 'streamBan' to 'STREAM_BAN', while free text stays untouched.
test.each<[CaseDecision, JsonObject]>([
  [{ decision: 'dismiss' }, { decision: 'DISMISS' }],
  [
    { decision: 'violation', reason: 'childSafety', removeContent: true, strike: false },
    { decision: 'VIOLATION', reason: 'CHILD_SAFETY', removeContent: true, strike: false },
  ],
  [
    {
      decision: 'violation',
      reason: 'spam',
      removeContent: false,
      strike: true,
      sanction: { type: 'streamBan', reason: 'Спам', days: 7 },
      note: 'again',
    },
    {
      decision: 'VIOLATION',
      reason: 'SPAM',
      removeContent: false,
      strike: true,
      sanction: { type: 'STREAM_BAN', reason: 'Спам', days: 7 },
      note: 'again',
    },
  ],
])('a decision is sent, and found again on the phone: %j', (made, sent) => {
  expect(writeCaseDecision(made)).toEqual(sent)
  // Reads from `sent` and not from what was just written, so that a mistake made alike in both
  // directions cannot cancel itself out.
  expect(readCaseDecision(Json.of(sent))).toEqual(made)
})
