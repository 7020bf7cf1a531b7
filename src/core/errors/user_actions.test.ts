/*
 * Throws failures inside `runUserAction` and checks its answer, the texts shown and the number of
 * reports. Anna is signed in and Boris has secrets on the same phone, so an action can change the
 * account before it fails. A list, `told`, stands in for the feedback and keeps the texts in
 * order.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { override } from '@/platform/container/container'
import { FileError } from '@/platform/files/database'
import { HttpFailure } from '@/platform/http/http'
import { collectReports, secretsOf } from '../auth/testing'
import { ApiException } from '../network/api_exception'
import { startPhone } from '../testing'
import { feedbackProvider } from './feedback'
import { userActionsProvider } from './user_actions'
import { LocalStorageUnavailable } from './user_facing_error'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const givenUp = new HttpFailure('cancelled', { method: 'PUT', url: '', headers: {} })
const general = 'Something went wrong. Please try again'
type Phone = Awaited<ReturnType<typeof annasPhone>>

async function annasPhone() {
  const told: string[] = []
  const feedback = { show: async (text: string) => void told.push(text) }
  const phone = startPhone(
    await secretsOf('boris', 'anna'),
    override(feedbackProvider, () => feedback),
  )
  // Lets the work of the start that is already due run, before a test reads the session.
  await vi.advanceTimersByTimeAsync(0)
  return { ...phone, told }
}

// Telling and reporting are decided apart. `FileError` is no `UserFacingError`, so it is reported,
// yet it gets the text about storage. After a sign-out the member is undefined and the failure is
// told at once; with Boris signed in it waits for Anna, but its report does not.
test.each<[string, unknown, ((phone: Phone) => unknown) | undefined, string[], number]>([
  ['a refusal', new ApiException({ code: 'private_account' }), undefined, ['This account is private'], 0],
  ['a failure without words', new Error('a bug'), undefined, [general], 1],
  ['a full phone', new FileError('full', ''), undefined, [expect.stringMatching('Could not save')], 1],
  ['a change that was given up', new ApiException({ cause: givenUp }), undefined, [], 0],
  [
    'a full phone, heard after the sign-out',
    new LocalStorageUnavailable(),
    ({ session }) => session.signOut(),
    [expect.stringMatching('Could not save')],
    0,
  ],
  [
    'what somebody else had begun',
    new Error('a bug'),
    ({ session }) => session.switchAccount('boris'),
    [],
    1,
  ],
])('%s', async (_, failure, meanwhile, expected, reported) => {
  const phone = await annasPhone()
  const reports = collectReports()
  const { runUserAction } = phone.scope.read(userActionsProvider)
  // The member is noted before the action is called, so this counts as Anna's even when
  // `meanwhile` changes the session.
  const succeeded = runUserAction(async () => {
    await meanwhile?.(phone)
    throw failure
  })
  expect(await succeeded).toBe(false)
  expect(phone.told).toEqual(expected)
  expect(reports).toHaveLength(reported)
})

test('who is back hears what has failed meanwhile, once', async () => {
  const { scope, session, told } = await annasPhone()
  const { runUserAction } = scope.read(userActionsProvider)
  await runUserAction(async () => {
    await session.switchAccount('boris')
    throw new ApiException({ code: 'private_account' })
  })
  expect(told).toEqual([])
  // The first return tells it and ends the listening; a listener left in place would tell it again
  // on the second.
  for (const account of ['anna', 'boris', 'anna']) await session.switchAccount(account)
  expect(told).toEqual(['This account is private'])
})
