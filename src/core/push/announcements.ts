import { provider } from '@/platform/container/container'
import { type Files, filesProvider } from '@/platform/files/files'
import { reporter } from '../errors/reporter'
import type { Json } from '../json'

/** One event has one alert, by whichever road and however often it arrives. */
export interface Alert {
  readonly alertId: string
  /** After that, nobody need be told any more. */
  readonly expiresAt: Date
}

export const readAlert = (json: Json): Alert => ({
  alertId: json.value('alertId', 'id', value => (typeof value === 'string' && value ? value : undefined)),
  expiresAt: json.time('alertExpiresAt'),
})

const directory = 'local/device/announced'
const day = 24 * 60 * 60_000
const dayOf = (time: number) => Math.floor(time / day)

/**
 * What this phone has announced already. The page and the service worker both ask here before they say something:
 * whoever is first speaks, and nobody else does, also after a restart.
 */
export class Announcements {
  #prunedOn: number | undefined

  constructor(private readonly files: Files) {}

  /** False when the page or the worker has announced it already. */
  async claim(alert: Alert): Promise<boolean> {
    try {
      await this.#prune()
      return await this.files.create(fileOf(alert), new Uint8Array())
    } catch (error) {
      // Without a note it may be announced twice, which is better than never.
      reporter.reportError(error, 'announcement not noted')
      return true
    }
  }

  /** For an alert that was claimed, but could not be announced after all. */
  async release(alert: Alert): Promise<void> {
    await this.files.remove(fileOf(alert))
  }

  /** Forgets alerts that ran out before yesterday: nobody delivers those any more. */
  async #prune() {
    const today = dayOf(Date.now())
    if (this.#prunedOn === today) return
    this.#prunedOn = today
    for (const each of await this.files.directories(directory))
      if (!(Number(each) >= today - 1)) await this.files.removeDirectory(`${directory}/${each}`)
  }
}

const fileOf = ({ alertId, expiresAt }: Alert) =>
  `${directory}/${dayOf(expiresAt.getTime())}/${encodeURIComponent(alertId)}`

export const announcementsProvider = provider(
  'announcements',
  ref => new Announcements(ref.read(filesProvider)),
  { keepAlive: true },
)
