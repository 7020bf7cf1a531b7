/*
 * Drives the update controller through its provider with fake time, a scripted network and a
 * scripted worker, and checks the phases that were shown and the calls that reached the worker.
 * `phone` builds the scope and lets a second pass, so that the first look is over before a test
 * begins. Tests then change `served` or `steps`, which are read at the next request or copy, so
 * they must be set before the action or the advance that needs them. Actions that poll are not
 * awaited, since their waits end only when the fake clock moves.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import { appBuild, appVersion } from '@/core/config/app_build'
import { appConfigProvider } from '@/core/config/app_config'
import { serverConfigPartsProvider, serverConfigProvider } from '@/core/config/server_config'
import { feedbackProvider } from '@/core/errors/feedback'
import { openPagesProvider } from '@/core/navigation/open_pages'
import { appOutdatedProvider } from '@/core/network/app_outdated'
import { createScope, override } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { DrivenLifecycle, lifecycleProvider } from '@/platform/page/lifecycle'
import { type CopyState, type Release, type Updates, updatesProvider } from '@/platform/worker/updates'
import { updateSourcesProvider } from '../domain/update_sources'
import { appUpdateProvider, updateRoadsProvider } from './app_update_provider'

let reports: string[]
// The clock must be a fake one before `phone` runs, because that advances it.
beforeEach(() => {
  reports = collectReports()
  vi.useFakeTimers()
})
afterEach(() => void vi.useRealTimers())

/**
 * One above this build, so it counts as newer. With a size of 200, the 85 bytes of the scripted
 * steps are a progress of 85 / 200 = 0.425.
 */
const newer = (more: Partial<Release> = {}): Release => ({
  versionCode: appBuild + 1,
  versionName: '9.0.0',
  url: 'https://tavo.test/files.json',
  size: 200,
  sha256: 'a',
  ...more,
})

/** A phone that copies as it is told; the last answer stays. */
class ScriptedUpdates implements Updates {
  ownManifest = new URL('https://tavo.test/release.json')
  kept: Release[] = []
  /**
   * A download takes two calls of `copy` by default, one poll interval of 500 ms apart.
   */
  steps: CopyState[] = [
    { status: 'running', received: 85 },
    { status: 'complete', received: 200 },
  ]
  /**
   * The calls in their order, each with the distance of the release from this build: 'copy 1' is
   * for version code `appBuild + 1`.
   */
  done: string[] = []
  room = true

  copies = async () => this.kept
  copy = async ({ versionCode }: Release) => {
    this.done.push(`copy ${versionCode - appBuild}`)
    return this.steps.length > 1 ? this.steps.shift()! : this.steps[0]!
  }
  drop = async ({ versionCode }: Release) => void this.done.push(`drop ${versionCode - appBuild}`)
  choose = async ({ versionCode }: Release) => {
    this.done.push(`choose ${versionCode - appBuild}`)
    return this.hasRoomToChoose ? undefined : 'full'
  }
  hasRoomToChoose = true
  started = async () => undefined
  failed: string | undefined
  /**
   * The checksum tells releases apart here, not the version: 'a' hits the default release, and
   * undefined hits none.
   */
  hasFailed = async ({ sha256 }: Release) => sha256 === this.failed
  isKept = async () => true
  hasRoom = async () => this.room
  askForRoom = async () => {}
  isServerThere = async () => true
  restart = async () => {}
}

interface Phone {
  manifest?: Reply
  minVersion?: string
  /** The service refuses this build. */
  isOutdated?: boolean
  /** The release that did not start here. */
  failed?: string
}

/**
 * By default the service takes this build, as `minVersion` is its own version. A test that needs a
 * required update raises it to 8.0.0, or sets `isOutdated`.
 */
async function phone({
  manifest = { body: newer() },
  minVersion = appVersion,
  isOutdated = false,
  failed,
}: Phone = {}) {
  const updates = new ScriptedUpdates()
  updates.failed = failed
  const lifecycle = new DrivenLifecycle()
  // An object, because the network reads the manifest from it at each request: a test that assigns
  // `served.manifest` changes the next answer.
  const served = { manifest }
  const config = {
    updates: {
      minVersion,
      testFlight: { version: appVersion, build: appBuild, url: 'https://tavo.test/t' },
    },
  }
  // Whatever is not the config gets the manifest. A refused build gets 426 in place of the config,
  // so it learns of the refusal without ever reading `minVersion`.
  const network = new ScriptedNetwork(({ url }) => {
    if (!url.endsWith('/app-config')) return served.manifest
    return isOutdated ? 426 : { body: config }
  })
  const scope = createScope({
    overrides: [
      override(updatesProvider, () => updates),
      override(updateRoadsProvider, () => ({ self: true, testFlight: false })),
      override(lifecycleProvider, () => lifecycle),
      override(filesProvider, memoryFiles),
      override(fetchProvider, () => network.fetch),
      override(appConfigProvider, () => ({ apiBase: 'https://tavo.test' })),
      override(serverConfigPartsProvider, () => [updateSourcesProvider]),
      override(openPagesProvider, () => () => undefined),
      override(feedbackProvider, () => ({ show: async text => void shown.push(text) })),
    ],
  })
  // Phases and messages to the member share one list, so that their order can be checked too. The
  // feedback override above may name it before this line, since it uses it only when something is
  // told.
  const shown: string[] = []
  scope.listen(serverConfigProvider, () => {})
  scope.listen(appOutdatedProvider, () => {})
  // Noted only when it differs from the last entry: the progress of a download, which sets the
  // state at each poll, adds nothing.
  scope.listen(appUpdateProvider, ({ value }) => {
    if (value && value.phase !== shown.at(-1)) shown.push(value.phase)
  })
  const controller = scope.read(appUpdateProvider.controller)
  // Counts as a view that shows the update. Without one, a finished download that is not required
  // stops at 'ready'.
  const leave = controller.beSeen()
  await vi.advanceTimersByTimeAsync(1000)
  return {
    leave,
    updates,
    lifecycle,
    shown,
    served,
    network,
    scope,
    controller,
  }
}

/**
 * The same version code as this build: a release must be above it to count as newer.
 */
const old = { body: newer({ versionCode: appBuild }) }

// A failed start holds a release back only while this build is still taken: `failed: 'a'` alone
// gives 'upToDate', and with `minVersion` 8.0.0 'available'. The last column is left out for
// phases that carry no `required`.
test.each<[string, Phone, string, boolean?]>([
  ['a newer build', {}, 'available', false],
  ['no newer build', { manifest: old }, 'upToDate'],
  ['a newer build that did not start here', { failed: 'a' }, 'upToDate'],
  ['one that did not start here, and is needed', { failed: 'a', minVersion: '8.0.0' }, 'available', true],
  ['a newer build that is needed', { minVersion: '8.0.0' }, 'available', true],
  ['a newer build, at the very first start of a refused one', { isOutdated: true }, 'available', true],
  ['a refused build, and nothing newer yet', { isOutdated: true, manifest: old }, 'awaitingRelease'],
  ['a refused build, and no answer', { isOutdated: true, manifest: 'lost' }, 'checkFailed'],
])('%s', async (_, given, phase, required) => {
  const { scope } = await phone(given)
  const { value } = scope.read(appUpdateProvider)
  expect(value).toMatchObject({ phase, ...(required !== undefined && { required }) })
})

// Asking sets a flag before the look begins, and that lifts the hold on the release.
test('a build that did not start here is offered again to whoever asks', async () => {
  const { controller, shown } = await phone({ failed: 'a' })
  expect(await controller.checkForUpdate()).toBe(true)
  expect(shown).toEqual(['upToDate', 'available'])
})

test("a build of another server is refused, whatever the app's own says", async () => {
  const { scope } = await phone({ manifest: { body: newer({ url: 'https://cdn.test/files.json' }) } })
  expect(scope.read(appUpdateProvider)).toMatchObject({ busy: false, error: { name: 'FormatError' } })
  // Checked on its own, since the match above would also pass with a value beside the error.
  expect(scope.read(appUpdateProvider).value).toBeUndefined()
})

// The first press shows 'downloading' before it waits for anything, so the second finds no phase
// to start from. The two copies are polls of one download: running at 0 ms, complete at 500 ms. A
// watched copy then goes on to 'installing' by itself, and the presses on install change nothing.
test('a copy that the member has watched is installed, once, however often they press', async () => {
  const { updates, controller, shown } = await phone()
  void controller.download()
  void controller.download()
  await vi.advanceTimersByTimeAsync(1000)
  void controller.install()
  void controller.install()
  await vi.advanceTimersByTimeAsync(100)
  expect(shown).toEqual(['available', 'downloading', 'ready', 'installing'])
  expect(updates.done).toEqual(['copy 1', 'copy 1', 'choose 1'])

  // Nobody is locked out by a new start that never comes.
  await vi.advanceTimersByTimeAsync(20_000)
  // The installation waits 15 seconds for the restart, which lie within these 20, and then counts
  // as failed.
  expect(shown.at(-1)).toBe('failed')
})

test('a copy that ended behind the back of the member waits for their press', async () => {
  const { updates, controller, lifecycle, shown } = await phone()
  void controller.download()
  await vi.advanceTimersByTimeAsync(10)
  // The poll at 500 ms finds the copy complete while the app is hidden, so it stops at 'ready'.
  // Coming back takes up only 'downloading' and 'needsPermission', and leaves this phase alone.
  lifecycle.change({ state: 'hidden' })
  await vi.advanceTimersByTimeAsync(5_000)
  lifecycle.change({ state: 'resumed' })
  await vi.advanceTimersByTimeAsync(5_000)
  expect(shown).toEqual(['available', 'downloading', 'ready'])
  void controller.install()
  await vi.advanceTimersByTimeAsync(10)
  expect(updates.done.at(-1)).toBe('choose 1')
})

test('what an earlier start has begun goes on, and copies of other releases go', async () => {
  const { updates, controller, shown } = await phone({ manifest: old })
  // Both are above this build, but the server gives out nothing newer, so there is no release
  // whose copy may stay.
  updates.kept = [newer(), newer({ versionCode: appBuild + 2, sha256: 'b' })]
  updates.steps = [{ status: 'complete', received: 200 }]
  await controller.checkForUpdate()
  expect(updates.done).toEqual(['drop 1', 'drop 2'])
  expect(shown).toEqual(['upToDate'])
})

// After the 410 the manifest is read again. The same release there ends the download and drops its
// copy. An equal version code with another checksum makes `confirmRelease` throw instead, and
// after that error nothing is dropped.
test.each<[string, Reply, string[], string]>([
  [
    'a newer one is taken',
    { body: newer({ versionCode: appBuild + 2, sha256: 'b' }) },
    ['copy 1', 'copy 2'],
    'downloading',
  ],
  ['nothing else is there', { body: newer() }, ['copy 1', 'drop 1'], 'failed'],
  ['the same version is another build now', { body: newer({ sha256: 'b' }) }, ['copy 1'], 'failed'],
])('of a release that was withdrawn: %s', async (_, manifest, done, phase) => {
  const { updates, controller, served, shown } = await phone()
  updates.steps = [
    { status: 'failed', received: 0, reason: 410 },
    { status: 'running', received: 1 },
  ]
  // Changed after the first look, so the controller still holds the release that is gone.
  served.manifest = manifest
  void controller.download()
  await vi.advanceTimersByTimeAsync(100)
  expect(updates.done).toEqual(done)
  expect(shown.at(-1)).toBe(phase)
  // A release that could be replaced on the way is no failure, and is not reported.
  expect(reports.length).toBe(phase === 'failed' ? 1 : 0)
})

test('a retry asks for what is given out by then, and a damaged copy does not stay for the next start', async () => {
  const { updates, controller, served, shown } = await phone()
  updates.steps = [
    { status: 'failed', received: 0, reason: 'damaged' },
    { status: 'running', received: 1 },
  ]
  // Can be awaited: the first answer is a failure, so no poll interval has to pass.
  await controller.download()
  expect(shown.at(-1)).toBe('failed')
  served.manifest = { body: newer({ versionCode: appBuild + 2, sha256: 'b' }) }
  // A start from 'failed' asks for the current release before it copies, so the damaged one is not
  // tried again.
  void controller.download()
  await vi.advanceTimersByTimeAsync(100)
  expect(updates.done).toEqual(['copy 1', 'drop 1', 'copy 2'])
})

test('a download goes on after a look that found no server', async () => {
  const { updates, controller, served, shown } = await phone()
  updates.steps = [{ status: 'running', received: 85 }]
  void controller.download()
  await vi.advanceTimersByTimeAsync(100)
  served.manifest = 'lost'
  // The expectation is attached before the clock moves; a rejection during the advance would
  // otherwise have no handler.
  const look = expect(controller.checkForUpdate()).rejects.toThrow()
  await vi.advanceTimersByTimeAsync(60_000)
  await look
  // The check stopped the polling, and its failure took it up again as unwatched. The next poll
  // found the copy running in the foreground, which makes it watched, so its end leads on to the
  // installation.
  updates.steps = [{ status: 'complete', received: 200 }]
  await vi.advanceTimersByTimeAsync(1_000)
  expect(shown).toEqual(['available', 'downloading', 'ready', 'installing'])
})

test('nobody is asked while they are busy with something else', async () => {
  const { updates, controller, leave, shown } = await phone()
  void controller.download()
  // No view is left, so the copy ends at 'ready' although the app is in front. A press on install
  // needs no view.
  leave()
  await vi.advanceTimersByTimeAsync(1000)
  expect(shown).toEqual(['available', 'downloading', 'ready'])
  void controller.install()
  await vi.advanceTimersByTimeAsync(10)
  expect(updates.done.at(-1)).toBe('choose 1')
})

test('a waiting download begins anew, once; without room the member hears why', async () => {
  const { updates, controller, shown, scope } = await phone()
  updates.steps = [{ status: 'running', received: 85, pause: 'network' }]
  void controller.download()
  await vi.advanceTimersByTimeAsync(10)
  expect(scope.read(appUpdateProvider).value).toMatchObject({ progress: 0.425, pause: 'network' })
  updates.steps = [{ status: 'complete', received: 200 }]
  // The new copy is complete at once, and the installation then stops at the check for room,
  // before `choose`.
  updates.room = false
  // The first call shows the download without its `pause` before it waits for the drop, so the
  // second finds nothing to restart.
  void controller.restartDownload()
  void controller.restartDownload()
  await vi.advanceTimersByTimeAsync(10)
  expect(updates.done).toEqual(['copy 1', 'drop 1', 'copy 1'])
  expect(shown.slice(-2)).toEqual(['needsPermission', expect.stringContaining('enough space')])
})

test('a phone that becomes full gets the room back, and its member hears why', async () => {
  const { updates, controller, shown } = await phone()
  // For this reason no replacement is looked for: the download fails at once, and its copy is
  // dropped.
  updates.steps = [{ status: 'failed', received: 85, reason: 'full' }]
  await controller.download()
  expect(updates.done).toEqual(['copy 1', 'drop 1'])
  expect(shown.slice(-2)).toEqual(['failed', expect.stringContaining('enough space')])
})

test('a phone that is full only when the copy is to be installed says so, and goes on once there is room', async () => {
  const { updates, controller, shown } = await phone()
  // `room` stays true, so the check before the installation passes and 'installing' is shown; only
  // `choose` then answers 'full'.
  updates.hasRoomToChoose = false
  void controller.download()
  await vi.advanceTimersByTimeAsync(1000)
  expect(shown.slice(-3)).toEqual(['installing', 'needsPermission', expect.stringContaining('enough space')])
  updates.hasRoomToChoose = true
  // Installing may start from 'needsPermission', so the press uses the finished copy without a new
  // download.
  void controller.install()
  await vi.advanceTimersByTimeAsync(100)
  expect(shown.at(-1)).toBe('installing')
})
