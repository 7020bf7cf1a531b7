import {
  BuildCopy,
  bringFile,
  buildsOnPhone,
  fileOfBuild,
  isWhole,
  meansFull,
  releaseOfBuild,
  removeBuild,
  tidyUsedFiles,
  usedFile,
} from './build_copy'
import { type ChosenBuild, readChosenBuild, writeChosenBuild } from './chosen_build'
import { partOf } from './part_of_file'
import type { BuildOrder, BuildOrders, Release } from './release'

const shell = '/index.html'
const mostTrials = 2
/** Longer than a slow phone needs to begin, and shorter than anybody looks at nothing but the logo. */
const fairTime = 5_000

type Meanwhile = (work: Promise<unknown>) => void
type Answers = {
  [Name in keyof BuildOrders]: (
    meanwhile: Meanwhile,
    ...args: Parameters<BuildOrders[Name]>
  ) => ReturnType<BuildOrders[Name]> | Promise<ReturnType<BuildOrders[Name]>>
}

/**
 * The service worker's copies of the app, from which it starts without a network.
 *
 * The browser renews the worker whenever the server has another one. So the worker belongs to no build: it serves the
 * one that was chosen, and only an update chooses another. On the way there is always one build that is whole: a new
 * one is copied beside the old, chosen by one record, and the old one goes only when the new one has said that it runs.
 */
export class BuildKeeper {
  #chosen: Promise<ChosenBuild | undefined> | undefined
  readonly #copies = new Map<string, BuildCopy>()

  constructor(
    private readonly origin: string,
    /** Tells them that another build is in force. */
    private readonly tellWindows: () => Promise<void>,
  ) {
    // Known by the time that the page is asked for.
    this.#read().catch(() => {})
  }

  /** Takes over from a former worker, which may have chosen another build since this one began. */
  takeOver() {
    this.#chosen = undefined
  }

  /** Copies the build that a first visit runs. Later ones come by updates alone. */
  async copyFirst() {
    if (await readChosenBuild()) return
    const answer = await fetch(`${this.origin}/release.json`, { cache: 'no-store' })
    if (!answer.ok) throw new Error(`The first release was answered with ${answer.status}`)
    const told: Release = await answer.json()
    const release = { ...told, url: new URL(told.url, this.origin).href }
    await new BuildCopy(release).complete()
    await this.#choose({ active: release.sha256 })
    // Those of a former worker, which kept them under other names.
    const old = (await caches.keys()).filter(name => name.startsWith('build-'))
    await Promise.all(old.map(name => caches.delete(name)))
  }

  /** Undefined: no file of the app. */
  answer(request: Request): Promise<Response> | undefined {
    const { origin, pathname } = new URL(request.url)
    if (request.method !== 'GET' || origin !== this.origin) return undefined
    if (request.mode === 'navigate') return this.#page(request)
    return pathname.startsWith('/assets/') ? this.#file(request, pathname) : undefined
  }

  /** What pages order, and the answer to it. */
  async obey({ name, args }: BuildOrder, meanwhile: Meanwhile): Promise<unknown> {
    const act = this.#orders[name] as (meanwhile: Meanwhile, ...args: unknown[]) => unknown
    return act(meanwhile, ...args)
  }

  readonly #orders: Answers = {
    copies: async () => {
      const chosen = await this.#read()
      const waiting = (await buildsOnPhone()).filter(
        digest => digest !== chosen?.active && digest !== chosen?.previous,
      )
      const releases = await Promise.all(waiting.map(releaseOfBuild))
      return releases.filter(release => release !== undefined)
    },

    copy: async (meanwhile, release) => {
      const chosen = await this.#read()
      if (chosen?.active === release.sha256) return { status: 'complete', received: release.size }
      let copy = this.#copies.get(release.sha256)
      if (!copy) {
        this.#copies.set(release.sha256, (copy = new BuildCopy(release, chosen?.active)))
        await copy.restore()
      }
      return copy.look(meanwhile)
    },

    drop: async (_, { sha256 }) => {
      const chosen = await this.#read()
      await this.#copies.get(sha256)?.stop()
      this.#copies.delete(sha256)
      if (sha256 !== chosen?.active && sha256 !== chosen?.previous) await removeBuild(sha256)
    },

    choose: async (_, { sha256 }) => {
      const chosen = await this.#read()
      if (chosen?.active !== sha256) {
        this.#copies.delete(sha256)
        if (!(await isWhole(sha256))) throw new Error('The copy is damaged')
        try {
          await this.#choose({ active: sha256, ...(chosen && { previous: chosen.active }), trials: 0 })
        } catch (error) {
          if (meansFull(error)) return 'full'
          throw error
        }
      }
      await this.tellWindows()
      return undefined
    },

    started: async (_, versionCode) => {
      const chosen = await this.#read()
      if (!chosen || (chosen.trials === undefined && !chosen.gaveUp)) return undefined
      const { active, previous, gaveUp, failed } = chosen
      // The page of an older build that is still open proves nothing.
      if ((await releaseOfBuild(active))?.versionCode !== versionCode) return undefined
      await this.#choose({ active, ...(failed && { failed }) })
      if (previous) await removeBuild(previous)
      await tidyUsedFiles(active)
      return gaveUp
    },

    hasFailed: async (_, { sha256 }) => (await this.#read())?.failed === sha256,
  }

  async #page(request: Request) {
    await this.#countStart().catch(() => {})
    return (await this.#find(shell)) ?? fetch(request)
  }

  /** Goes back when the new build was started in vain. */
  async #countStart() {
    const chosen = await this.#read()
    if (chosen?.trials === undefined) return
    const { active, previous, triedAt } = chosen
    const now = Date.now()
    // Whoever reloads at once has proved nothing.
    const hadItsTime = triedAt !== undefined && now - triedAt >= fairTime
    const trials = chosen.trials + (hadItsTime ? 1 : 0)
    if (trials < mostTrials || !previous) return this.#choose({ ...chosen, trials, triedAt: now })
    const release = await releaseOfBuild(active)
    await this.#choose({ active: previous, gaveUp: release?.versionName ?? active, failed: active })
    await removeBuild(active)
  }

  /** A page that was open before an update may still ask for files of its own build. */
  async #find(path: string) {
    const chosen = await this.#read().catch(() => undefined)
    // Whatever the phone has is better than no app.
    const builds = chosen ? [chosen.active, chosen.previous] : await buildsOnPhone()
    for (const build of builds) {
      const file = build && (await fileOfBuild(build, path))
      if (file) return file
    }
    return undefined
  }

  async #file(request: Request, path: string) {
    const file = (await this.#find(path)) ?? (await usedFile(path)) ?? (await this.#bring(path))
    return file ? partOf(file, request) : fetch(request)
  }

  async #bring(path: string) {
    const chosen = await this.#read().catch(() => undefined)
    if (!chosen) return undefined
    const { active, previous } = chosen
    return (await bringFile(active, path)) ?? (previous && bringFile(previous, path))
  }

  #read() {
    const reading = (this.#chosen ??= readChosenBuild())
    reading.catch(() => {
      if (this.#chosen === reading) this.#chosen = undefined
    })
    return reading
  }

  async #choose(next: ChosenBuild) {
    await writeChosenBuild(next)
    this.#chosen = Promise.resolve(next)
  }
}
