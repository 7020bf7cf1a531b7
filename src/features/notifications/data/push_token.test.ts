/*
 * Asks one PushToken four times for its token, against a device that takes its answers from a
 * list, and compares each token's prefix with the number of reports so far.
 */
import { expect, test } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import { LocalStore } from '@/core/storage/local_store'
import { memoryFiles } from '@/platform/files/memory_files'
import { PushToken } from './push_token'

test('a push server that refuses is reported once, and open windows hear pushes all the same', async () => {
  const reports = collectReports()
  // Undefined makes subscribe throw. A second refusal in a row adds no report, but the success in
  // third place resets that, so the fourth call reports again.
  const answers = [undefined, undefined, 'subscription', undefined]
  const device = {
    permission: 'granted' as const,
    isReady: async () => true,
    async subscribe() {
      const answer = answers.shift()
      if (answer === undefined) throw new DOMException('push service not available', 'AbortError')
      return answer
    },
    async unsubscribe() {},
  }
  const token = new PushToken(device, new LocalStore(memoryFiles(), 'device'))
  // What follows the colon of a local token is random, so only the prefix is compared.
  const next = async () => [(await token.current(async () => 'key'))?.split(':')[0], reports.length]
  expect([await next(), await next(), await next(), await next()]).toEqual([
    ['local', 1],
    ['local', 1],
    ['subscription', 1],
    ['local', 2],
  ])
})
