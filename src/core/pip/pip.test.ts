/*
 * Plays a member's choice about the small window through the preference and pip controllers, over
 * files kept in memory. Each test starts a phone, with or without a kept choice, makes calls small
 * and checks what is left in the controllers, the reports or the store.
 */
import { beforeEach, expect, test } from 'vitest'
import { override } from '@/platform/container/container'
import { FileError } from '@/platform/files/database'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { wait } from '@/platform/time/timers'
import { collectReports, MemorySecrets } from '../auth/testing'
import { LocalStorageUnavailable } from '../errors/user_facing_error'
import type { JsonObject } from '../json'
import { deviceStoreProvider } from '../storage/local_store'
import { startPhone } from '../testing'
import { pipControllerProvider } from './pip_controller'
import { pipPreferencesProvider } from './pip_preferences'

let reports: string[]
beforeEach(() => {
  reports = collectReports()
})

async function phone(kept?: JsonObject) {
  const files = memoryFiles()
  const { scope } = startPhone(
    new MemorySecrets(),
    override(filesProvider, () => files),
  )
  const store = scope.read(deviceStoreProvider)
  // Written before the preferences are read below, for their controller loads the entry once, when
  // it is made.
  if (kept) await store.write('durable:pip', kept, { durable: true })
  const minimise = async (key: string) => {
    scope.read(pipControllerProvider)
    await wait(0)
    // Asked for again after the wait: a controller made before the choice is known ignores keys,
    // and is replaced when the choice turns out to be on.
    scope.read(pipControllerProvider.controller).minimise(key)
    return scope.read(pipControllerProvider)
  }
  return { files, scope, store, minimise, preferences: scope.read(pipPreferencesProvider.controller) }
}

// The kept entry, the keys after `minimise`, the number of reports. No entry counts as on; 'no' is
// not a boolean, so it is reported once and counts as on too.
test.each<[JsonObject | undefined, string[], number]>([
  [undefined, ['call:1'], 0],
  [{ enabled: true }, ['call:1'], 0],
  [{ enabled: false }, [], 0],
  [{ enabled: 'no' }, ['call:1'], 1],
])('where %j is kept, a call that is made small is %j', async (kept, small, reported) => {
  const { minimise } = await phone(kept)
  expect(await minimise('call:1')).toEqual(small)
  expect(reports).toHaveLength(reported)
})

test('whoever turns it off has everything back at once, and an unreadable choice is mended by the next one', async () => {
  const { scope, store, minimise, preferences } = await phone({ enabled: 'no' })
  await minimise('live:1')
  expect(await minimise('call:1')).toEqual(['live:1', 'call:1'])
  await preferences.setEnabled(false)
  expect(scope.read(pipControllerProvider)).toEqual([])
  expect(await store.read('durable:pip')).toEqual({ enabled: false })
})

test('on a full phone the choice stays as it was, and whoever chose is told', async () => {
  const { files, scope, minimise, preferences } = await phone()
  await minimise('call:1')
  files.write = () => Promise.reject(new FileError('full', undefined))
  await expect(preferences.setEnabled(false)).rejects.toThrow(LocalStorageUnavailable)
  // Were it still busy, the next attempt would be ignored. The value never left true, so the pip
  // controller is not made anew and keeps its call.
  expect(scope.read(pipPreferencesProvider)).toEqual({ value: true, busy: false })
  expect(scope.read(pipControllerProvider)).toEqual(['call:1'])
})
