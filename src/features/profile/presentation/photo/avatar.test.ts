/*
 * Checks that a photo removal belongs to the account that asked for it, even when the answer
 * arrives after another account has signed in. The scripted network holds the answer back until
 * the switch is done.
 */
import { expect, test, vi } from 'vitest'
import { meProvider } from '@/core/auth/me'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { sentStoreProvider } from '@/core/outbox/outboxes'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { avatarProvider, isAvatarChangingProvider } from './avatar'

test('a photo that was removed late does not change the account that is signed in by then', async () => {
  collectReports()
  // Becomes the resolver of the held DELETE request, so the test decides when the service answers.
  let answer = (_: Reply) => {}
  const network = new ScriptedNetwork(({ method, headers }) => {
    if (method === 'DELETE') return new Promise(resolve => (answer = resolve))
    // The id comes from the token of the request, so each photo address tells whose account was
    // asked for.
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

  // Settles once the removal is in the outbox, which is before the request goes out; hence the
  // waits that follow.
  await scope.read(avatarProvider).remove()
  await vi.waitFor(() => expect(scope.read(isAvatarChangingProvider)).toBe(true))
  await vi.waitFor(() => expect(network.requests.at(-1)!.method).toBe('DELETE'))
  await session.switchAccount('anna')
  await vi.waitFor(() => expect(photo()).toBe('photo of anna'))
  expect(scope.read(isAvatarChangingProvider)).toBe(false)
  answer({ body: { avatarUrl: null } })
  // The emptied store of "boris" shows that the late answer has been dealt with. Without this
  // wait, the last check could pass before the answer had any chance to do harm.
  await vi.waitFor(async () =>
    expect(await scope.read(sentStoreProvider('boris')).keys('durable:parcel.')).toEqual([]),
  )
  expect(photo()).toBe('photo of anna')
})
