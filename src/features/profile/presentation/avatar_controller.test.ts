/*
 * Tests that the late answer to a photo removal stays out of another account's record, by holding
 * the DELETE request open while accounts are switched.
 */
import { expect, test, vi } from 'vitest'
import { meProvider } from '@/core/auth/me'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { avatarControllerProvider } from './avatar_controller'

test('a photo that was removed late does not change the account that is signed in by then', async () => {
  collectReports()
  // Becomes the resolver of the DELETE request, which stays open until the test calls it.
  let answer = (_: Reply) => {}
  const network = new ScriptedNetwork(({ method, headers }) => {
    if (method === 'DELETE') return new Promise(resolve => (answer = resolve))
    // The middle part of the token is encoded JSON whose `sub` names the member, so the photo
    // tells whose record was loaded.
    const id = JSON.parse(atob(headers.get('authorization')!.split('.')[1]!)).sub
    return { body: { id, permissions: [], avatarUrl: `photo of ${id}` } }
  })
  const { scope, session } = startPhone(
    await secretsOf('anna', 'boris'),
    override(fetchProvider, () => network.fetch),
  )
  const photo = () => scope.read(meProvider).value?.avatarUrl
  scope.listen(meProvider, () => {})
  await vi.waitFor(() => expect(photo()).toBe('photo of boris'))

  const removal = scope
    .read(avatarControllerProvider.controller)
    .remove()
    .catch(() => {})
  // The request must be out before the switch, or its answer would not be a late one.
  await vi.waitFor(() => expect(network.requests.at(-1)!.method).toBe('DELETE'))
  await session.switchAccount('anna')
  await vi.waitFor(() => expect(photo()).toBe('photo of anna'))
  // Boris's removal is still unanswered, but Anna's photo doesn't show as busy.
  expect(scope.read(avatarControllerProvider)).toBe(false)
  answer({ body: { avatarUrl: null } })
  await removal
  expect(photo()).toBe('photo of anna')
})
