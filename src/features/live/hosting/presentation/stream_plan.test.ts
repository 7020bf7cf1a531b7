/*
 * Changes audience and title separately, then rebuilds the provider, so that the plan has to come
 * from the store.
 */
import { expect, test } from 'vitest'
import { secretsOf } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { wait } from '@/platform/time/timers'
import { streamPlanProvider } from './stream_plan'

test('what was planned comes back whole: a private stream must not become one for everybody', async () => {
  const { scope } = startPhone(await secretsOf('anna'))
  await wait(0)
  const { change } = scope.read(streamPlanProvider.controller)
  change({ visibility: 'inviteOnly' })
  change({ title: 'Among friends' })
  // Without this, the read below would merely return the state still in memory.
  scope.invalidate(streamPlanProvider)
  expect(scope.read(streamPlanProvider)).toEqual({ title: 'Among friends', visibility: 'inviteOnly' })
})
