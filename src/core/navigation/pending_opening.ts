import { provider } from '@/platform/container/container'
import { secureStorageProvider } from '@/platform/secure_storage'
import { Turns } from '@/platform/turns'
import { KeptRecord } from '../auth/kept_record'
import { type Json, present } from '../json'

/** A place that something outside of the pages leads to: a link, a tapped notification, a call. */
export interface Opening {
  readonly location: string
  /** Whom it is meant for; anybody when absent. */
  readonly userId?: string
  /** Over the page that is shown, instead of in its place. */
  readonly isOver?: boolean
}

/** False when it cannot be opened yet. */
type Open = (opening: Opening) => boolean

/**
 * What is to be opened, and may have to wait until somebody has signed in. Only the latest one waits. It outlives
 * the page, which phones discard while its person reads the code in another app.
 */
export class PendingOpening {
  readonly #kept: KeptRecord<Opening>
  readonly restored: Promise<void>
  /** One after the other: the next one must find out that the last has opened it. */
  readonly #looks = new Turns()
  #open: Open | undefined
  #waiting: Opening | undefined

  constructor(kept: KeptRecord<Opening>) {
    this.#kept = kept
    this.restored = kept.read().then(opening => {
      this.#waiting ??= opening
      this.retry()
    })
  }

  get isWaiting() {
    return this.#waiting !== undefined
  }

  open(location: string, options: Omit<Opening, 'location'> = {}) {
    const opening = { location, ...options }
    if (this.#open?.(opening)) return
    this.#waiting = opening
    void this.#kept.write(opening)
  }

  /** For whoever shows the pages of a session. Returns what ends it. */
  serve(open: Open): () => void {
    this.#open = open
    this.retry()
    return () => {
      if (this.#open === open) this.#open = undefined
    }
  }

  /** What the service worker has put there, after a tap on a notification. */
  look(): Promise<void> {
    return this.#looks.take('look', async () => {
      const opening = await this.#kept.read()
      if (!opening) return
      this.#waiting = opening
      this.retry()
    })
  }

  /** What waits may be possible now. */
  retry() {
    const opening = this.#waiting
    if (!opening) return
    // Before it is opened: that moves the pages, and whoever hears of it may ask again.
    this.#waiting = undefined
    if (this.#open?.(opening)) void this.#kept.clear()
    else this.#waiting = opening
  }
}

const readOpening = (json: Json): Opening =>
  present({
    location: json.text('location'),
    userId: json.optional.text('userId'),
    isOver: json.optional.boolean('isOver'),
  })

/** The place where it waits, which the service worker reaches as well. */
export const keptOpeningProvider = provider(
  'keptOpening',
  ref => new KeptRecord(ref.read(secureStorageProvider), 'pending-opening', readOpening),
  { keepAlive: true },
)

export const pendingOpeningProvider = provider(
  'pendingOpening',
  ref => new PendingOpening(ref.read(keptOpeningProvider)),
  { keepAlive: true },
)
