/*
 * Checks that a pause set by the service lasts equally long on a phone whose clock is wrong. The
 * scripted network answers in the service's time, with a `date` header that shows the difference.
 */
import { expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import { notificationSwitches } from '../domain/notification_settings'
import { notificationSettingsProvider } from './notification_settings'

const minute = 60_000

test.each([
  ['ahead', 30],
  ['behind', -30],
])('a pause of 15 minutes is that on a phone whose clock is %s', async (_, ahead) => {
  collectReports()
  const switches = Object.fromEntries(notificationSwitches.map(each => [each, true]))
  const network = new ScriptedNetwork(({ url }) => {
    // With the phone at 12:30 and 30 minutes ahead, the service says 12:00 and ends the pause at
    // 12:15. Taken as it stands, that would be over already; moved to the phone's clock it is
    // 12:45.
    const now = Date.now() - ahead * minute
    const pausedUntil = new Date(now + 15 * minute).toISOString()
    if (!url.endsWith('/settings')) return 404
    return { body: { ...switches, pausedUntil }, headers: { date: new Date(now).toUTCString() } }
  })
  const { scope, session } = startPhone(
    await secretsOf('mira'),
    override(fetchProvider, () => network.fetch),
  )
  await vi.waitFor(() => expect(session.state.phase).toBe('signedIn'))
  scope.listen(notificationSettingsProvider, () => {})
  // NaN until the settings have arrived, so the wait below goes on.
  const left = () => Number(scope.read(notificationSettingsProvider).value?.pausedUntil) - Date.now()
  await vi.waitFor(() => expect(Math.round(left() / minute)).toBe(15))
})
