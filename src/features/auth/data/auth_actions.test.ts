/*
 * Tests the two ways out of an account against a scripted network and a phone that holds the
 * logins of two members, with boris active. They show what is left in the session, in the secure
 * storage and on the network, both when the service refuses and when the storage fails.
 */
import { expect, test, vi } from 'vitest'
import { collectReports, secretsOf, tokensOf } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { SecureStorageUnavailable } from '@/platform/files/secure_storage'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { authActionsProvider } from './auth_actions'

async function phone(reply: Reply) {
  const reports = collectReports()
  const secrets = await secretsOf('anna', 'boris')
  const network = ScriptedNetwork.inTurn(reply)
  const { scope, session } = startPhone(
    secrets,
    override(fetchProvider, () => network.fetch),
  )
  // The session becomes signed in only some time after the start; signing out earlier would not
  // yet meet a member.
  await vi.waitFor(() => expect(session.state.phase).toBe('signedIn'))
  return { reports, secrets, network, session, actions: scope.read(authActionsProvider) }
}

// The last column counts the reports: a 401 to the logout is reported once, and `signOut` still
// succeeds.
test.each<[string, Reply, number]>([
  ['and the service ends the login', 200, 0],
  ['though the service refuses', 401, 1],
])('signing out leaves this phone %s', async (_, reply, reported) => {
  const { reports, secrets, network, session, actions } = await phone(reply)
  await actions.signOut()
  expect(session.state).toMatchObject({ phase: 'signedOut', savedAccountIds: new Set(['anna']) })
  expect(secrets.stored).toMatchObject({ active: null })
  // Exactly one request goes out, and it carries the token of boris; the login of anna is neither
  // sent nor removed.
  expect(network.requests.map(({ body }) => body)).toEqual([{ refreshToken: tokensOf('boris').refreshToken }])
  expect(reports).toHaveLength(reported)
})

test('a deleted account is over, also when its login cannot be removed', async () => {
  const { secrets, network, session, actions } = await phone(200)
  // The storage fails only from here on, since the phone needs it to start signed in.
  secrets.problem = new SecureStorageUnavailable('locked')
  await expect(actions.signOut()).rejects.toThrow('locked')
  expect(session.state.phase, 'still a member').toBe('signedIn')
  // The error still reaches the caller, but the session is ended on the way, unlike after
  // `signOut`.
  await expect(actions.endSessionAfter()).rejects.toThrow('locked')
  // No logout was sent by either call: `signOut` fails before it gets that far, and
  // `endSessionAfter` sends none.
  expect([session.state.phase, network.requests.length]).toEqual(['signedOut', 0])
})
