import { reporter } from '@/core/errors/reporter'
import type { UserFacingError } from '@/core/errors/user_facing_error'
import { Controller, type Loaded } from '@/platform/container/container'
import { wait } from '@/platform/time/timers'
import type { Release, Updates } from '@/platform/worker/updates'
import { confirmRelease } from '../data/release_manifest'
import { type AppUpdate, isNewerBuild, type NewerBuild } from '../domain/app_update'
import { NoRoomForUpdate } from './no_room_for_update'

const pollInterval = 500
/** In milliseconds: no browser takes longer to reload the app. */
const restartPatience = 15_000

interface Needs {
  readonly updates: Updates
  readonly isForeground: () => boolean
  readonly isTyping: () => boolean
  /** `isAsked`: the member has asked for an update since the app began. */
  readonly look: (isAsked: boolean) => Promise<AppUpdate>
  /** Asks the service for its rules: it may take this build again, or name another place to look in. */
  readonly refreshRules: () => Promise<void>
  readonly fetchRelease: () => Promise<Release>
  /** Whether the app may start again now: that ends a call, and loses what is half written. */
  readonly mayRestart: (release: Release, withdrawn: AbortSignal) => Promise<boolean>
  readonly tell: (failure: UserFacingError) => void
}

/** Knows whether there is a newer build, and leads it to the phone. */
export class AppUpdateController extends Controller<Loaded<AppUpdate>> {
  #checking: Promise<unknown> | undefined
  #isAsked = false
  /** Replaced with each check, download and installation: whatever ran before stops. */
  #work = new AbortController()
  #views = 0

  constructor(private readonly needs: Needs) {
    super({ busy: false })
  }

  /** True when a newer build is known afterwards. */
  readonly checkForUpdate = async (): Promise<boolean> => {
    this.#isAsked = true
    if (!this.#isInstalling && !this.#checking) await this.#refreshRules()
    const failure = await (this.#checking ?? this.check())
    if (failure !== undefined) throw failure
    const { value } = this.state
    return (
      isNewerBuild(value) || value?.phase === 'testFlightAvailable' || value?.phase === 'testFlightRequired'
    )
  }

  get #isInstalling() {
    return this.state.value?.phase === 'installing'
  }

  async #refreshRules() {
    // A known newer build can still be installed meanwhile.
    if (!isNewerBuild(this.state.value)) this.state = { ...this.state, busy: true }
    try {
      await this.needs.refreshRules()
    } catch (error) {
      this.state = { ...this.state, busy: false }
      throw error
    }
  }

  /** Looks again. The last answer stays meanwhile. Returns the failure, if there is one. */
  readonly check = (): Promise<unknown> => {
    const checking = this.#check().finally(() => {
      if (this.#checking === checking) this.#checking = undefined
    })
    this.#checking = checking
    return checking
  }

  async #check() {
    // The app will start again any moment.
    if (this.#isInstalling) return undefined
    const isMine = this.#begin()
    const { error: _, ...known } = this.state
    this.state = { ...known, busy: true }
    try {
      const found = await this.needs.look(this.#isAsked)
      if (!isMine()) return undefined
      this.state = { value: found, busy: false }
      this.resume()
      return undefined
    } catch (error) {
      if (!isMine()) return undefined
      this.reportFailure(error)
      this.state = { ...known, error, busy: false }
      // Goes on with the download or installation that this check has interrupted.
      this.resume()
      return error
    }
  }

  /** Follows a copy that goes on in the background, once the app is in front of the member. */
  readonly resume = () => {
    const { value, busy } = this.state
    if (!busy && value?.phase === 'downloading' && this.needs.isForeground()) void this.#follow(value, false)
    if (!busy && value?.phase === 'needsPermission' && this.needs.isForeground())
      void this.#install(value, false)
  }

  readonly download = async () => {
    const update = this.#now('available', 'failed')
    if (update) await this.#follow(update, true)
  }

  /** Begins a download anew that waits for something. */
  readonly restartDownload = async () => {
    const update = this.#now('downloading')
    if (update?.phase !== 'downloading' || !update.pause) return
    const isMine = this.#begin()
    this.#show({ ...bare(update), phase: 'downloading' })
    await this.needs.updates.drop(update.release)
    if (isMine()) await this.#follow(update, true)
  }

  /** The member sees what becomes of the update, until the returned function is called. */
  readonly beSeen = () => {
    this.#views++
    return () => void this.#views--
  }

  /** Whether the member may be asked to restart: not while they look at something else, or type. */
  get #isInView() {
    return this.#views > 0 && !this.needs.isTyping()
  }

  readonly install = async () => {
    const update = this.#now('ready', 'needsPermission')
    if (update) await this.#install(update, true)
  }

  /** `isWatched`: the member began it, or has seen it go on. What they did not watch waits for their press. */
  async #follow(update: NewerBuild, isWatched: boolean) {
    const { updates, isForeground } = this.needs
    const isMine = this.#begin()
    let { release, required } = update
    let isReplaced = false
    if (update.phase !== 'downloading') this.#show({ release, required, phase: 'downloading' })
    try {
      // The release that has failed may have been replaced since.
      if (update.phase === 'failed')
        release = (await this.#replacement(release).catch(() => undefined)) ?? release
      if (!isMine()) return
      for (;;) {
        const copy = await updates.copy(release)
        if (!isMine()) return
        if (copy.status === 'complete') {
          this.#show({ release, required, phase: 'ready' })
          if (isWatched && isForeground() && (required || this.#isInView))
            await this.#install({ release, required, phase: 'ready' }, true)
          return
        }
        if (copy.status === 'running') {
          const { received, pause } = copy
          const progress = received / release.size
          this.#show({ release, required, phase: 'downloading', progress, ...(pause && { pause }) })
          if (!isForeground()) return
          isWatched = true
          await wait(pollInterval)
          if (!isMine()) return
          continue
        }
        const newer = isReplaced || copy.reason === 'full' ? undefined : await this.#replacement(release)
        if (!isMine()) return
        if (!newer) throw new UpdateNotDownloaded(copy.reason)
        release = newer
        isReplaced = true
        this.#show({ release, required, phase: 'downloading' })
      }
    } catch (error) {
      if (!isMine()) return
      reporter.reportError(error, `update ${release.versionCode} not downloaded`)
      this.#show({ release, required, phase: 'failed' })
      if (!(error instanceof UpdateNotDownloaded)) return
      // Half a download takes room that messages need, and the next start would go on with it unasked.
      void updates.drop(release)
      if (error.reason === 'full') this.needs.tell(new NoRoomForUpdate())
    }
  }

  /** The current release, if it is another: after a deployment, the files of the last one are wrong or gone. */
  async #replacement(release: Release) {
    const told = confirmRelease(release, await this.needs.fetchRelease())
    return told.versionCode === release.versionCode ? undefined : told
  }

  async #install(update: NewerBuild, isPressed: boolean) {
    const { updates, mayRestart } = this.needs
    const { release, required } = update
    const isMine = this.#begin()
    try {
      if (!(await updates.hasRoom())) {
        if (isMine() && isPressed) this.#askForRoom(update)
        return
      }
      if (!isMine()) return
      // A required update asks nobody: nothing that could be lost is open behind its screen.
      this.#show({ release, required, phase: 'ready' })
      if (!required && !(await mayRestart(release, this.#work.signal))) return
      if (!isMine()) return
      this.#show({ release, required, phase: 'installing' })
      if ((await updates.choose(release)) === 'full') {
        if (isMine()) this.#askForRoom(update)
        return
      }
      await wait(restartPatience)
      if (isMine()) throw new Error('The app did not start again')
    } catch (error) {
      if (!isMine()) return
      reporter.reportError(error, `update ${release.versionCode} not installed`)
      this.#show({ release, required, phase: 'failed' })
    }
  }

  #askForRoom({ release, required }: NewerBuild) {
    this.#show({ release, required, phase: 'needsPermission' })
    this.needs.tell(new NoRoomForUpdate())
    void this.needs.updates.askForRoom()
  }

  /** Stops whatever ran before. Returns whether the new work is still the current one. */
  #begin() {
    this.#work.abort()
    const { signal } = (this.#work = new AbortController())
    return () => this.isCurrent && !signal.aborted
  }

  #now(...phases: NewerBuild['phase'][]): NewerBuild | undefined {
    const { value, busy } = this.state
    return !busy && isNewerBuild(value) && phases.includes(value.phase) ? value : undefined
  }

  #show(update: NewerBuild) {
    this.state = { value: update, busy: false }
  }
}

const bare = ({ release, required }: NewerBuild) => ({ release, required })

class UpdateNotDownloaded extends Error {
  override readonly name = 'UpdateNotDownloaded'

  constructor(readonly reason: number | string) {
    super(`${reason}`)
  }
}
