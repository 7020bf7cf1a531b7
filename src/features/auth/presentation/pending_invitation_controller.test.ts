/*
 * Checks that the invitation in hand outlives a restart, gives way only to a good one, and goes
 * when the service refuses that same code. Every `start` builds a new scope and controller over
 * the same files and network, so what a later start knows without asking comes from the files.
 */
import { expect, test } from 'vitest'
import { MemorySecrets } from '@/core/auth/testing'
import { deviceStoreProvider } from '@/core/storage/local_store'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { pendingInvitationProvider } from './pending_invitation_controller'

const maria = { id: 'm', displayName: 'Мария', isVerified: true, hasTavoPlus: false }
const mariaInvites = { body: { inviter: { ...maria, username: null, avatarFrame: 'MOON' } } }
const tavoInvites = { body: {} }
const refused = (code: string) => ({ status: 400, body: { code } })

/** A phone that keeps its files from one start of the app to the next. */
function phone(...replies: Reply[]) {
  const files = memoryFiles()
  // Replies are used up in order, one for each request, across all starts of this phone.
  const network = ScriptedNetwork.inTurn(...replies)
  const start = () => {
    const { scope } = startPhone(
      new MemorySecrets(),
      override(filesProvider, () => files),
      override(fetchProvider, () => network.fetch),
    )
    return { scope, pending: scope.read(pendingInvitationProvider.controller) }
  }
  return { start, network }
}

test('an opened invitation is in hand until it is cleared, also after a restart', async () => {
  const { start, network } = phone(mariaInvites)
  await start().pending.open('ab cd-1234')
  expect(network.requests[0]!.url).toMatch(/\/v1\/invites\/ab%20cd-1234$/)

  const { pending } = start()
  // The frame arrives as `MOON` and is kept as `moon`; the null username is not kept.
  const kept = { code: 'ab cd-1234', inviter: { ...maria, avatarFrame: 'moon' } }
  expect(await pending.current()).toEqual(kept)
  await pending.clear()
  expect(await start().pending.current()).toBeUndefined()
})

test.each<[string, Reply, string | undefined]>([
  ['another good one', tavoInvites, 'NEW'],
  ['another that is used up', refused('invite_used_up'), 'OLD'],
  ['the same, expired meanwhile', refused('invite_expired'), undefined],
  ['the same, without an answer that counts', 418, 'OLD'],
])('who has one and opens %s', async (what, reply, left) => {
  const { start } = phone(mariaInvites, reply)
  const { pending } = start()
  await pending.open('OLD')
  // `open` passes a refusal on after dealing with it, and here only what is left counts. Refusing
  // NEW leaves OLD alone, since `drop` clears only the code in hand.
  await pending.open(what.startsWith('another') ? 'NEW' : 'OLD').catch(() => {})
  expect(pending.state).toEqual({ busy: false, value: left && expect.objectContaining({ code: left }) })
  expect((await start().pending.current())?.code).toBe(left)
})

test('one that cannot be read any more stands in nobody’s way', async () => {
  const { start } = phone(tavoInvites)
  // A number as the code makes reading fail at the next start. `current` then gives undefined
  // instead of throwing, and the error stays in the state until a good invitation replaces it.
  await start().scope.read(deviceStoreProvider).write('pending-invitation', { code: 5 })
  const { pending } = start()
  expect(await pending.current()).toBeUndefined()
  expect(pending.state.error).toBeDefined()
  await pending.open('NEW')
  expect(pending.state).toEqual({ busy: false, value: { code: 'NEW' } })
})
