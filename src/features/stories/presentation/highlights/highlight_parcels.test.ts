/*
 * Sends the removal of a story from a highlight through the real outbox to a scripted service and
 * checks whether a DELETE request goes out. Each case sets the story's places and expiry, the
 * member's consent and, in one case, the service's date.
 */
import { expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { feedbackProvider } from '@/core/errors/feedback'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import { sendingProvider } from '@/core/outbox/sending'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import type { Story } from '../../domain/story'
import { highlightActionsProvider } from './highlight_actions'

const [past, future] = ['2020-01-01T00:00:00.000Z', '2090-01-01T00:00:00.000Z']

// The story's other highlights may have been deleted on another phone since the tap.
test.each<[string, object, boolean, boolean, string?]>([
  ['in another highlight', { highlightIds: ['sun', 'sea'], expiresAt: past }, false, true],
  ['from today', { highlightIds: ['sun'], expiresAt: future }, false, true],
  ['nowhere else, as its author knows', { highlightIds: ['sun'], expiresAt: past }, true, true],
  ['nowhere else, as nobody has told them', { highlightIds: ['sun'], expiresAt: past }, false, false],
  ['over, though not by the phone', { highlightIds: ['sun'], expiresAt: future }, false, false, '2091-01-01'],
])('a story that is %s', async (_, story, mayEnd, isTakenOut, date = '') => {
  collectReports()
  // The date header moves the service's clock: at 2091-01-01 a story that lasts until 2090 is
  // over, though the phone's own clock says otherwise.
  const network = new ScriptedNetwork(({ method, url }) =>
    method === 'GET' && url.endsWith('/highlights/sun/stories')
      ? { body: [{ id: '1', isOwn: true, ...story }], headers: { date } }
      : method === 'DELETE'
        ? {}
        : { status: 404 },
  )
  const { scope, session } = startPhone(
    await secretsOf('anna'),
    override(fetchProvider, () => network.fetch),
    override(feedbackProvider, () => ({ show: async () => {} })),
  )
  await vi.waitFor(() => expect(session.state.phase).toBe('signedIn'))
  scope.subscribe(sendingProvider, () => {})
  await scope.read(highlightActionsProvider).letGo({ id: '1' } as Story, 'sun', mayEnd)
  // A refused change leaves the outbox just as a sent one does. Waiting for it to be empty means
  // that a missing DELETE was held back and isn't merely late.
  await vi.waitFor(() => expect(scope.read(ownOutboxProvider).state).toEqual([]))
  expect(network.requests.some(({ method }) => method === 'DELETE')).toBe(isTakenOut)
})
