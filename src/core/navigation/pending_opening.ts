import { provider } from '@/platform/container/container'
import { secureStorageProvider } from '@/platform/files/secure_storage'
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
 * What is to be opened, and may have to wait until somebody has signed in. Only the latest one counts, by whatever
 * road it comes: the service worker stores what a tap on a notification opens. It outlives the page, which phones
 * discard while its person reads the code in another app.
 */
export class PendingOpening {
  readonly #kept: KeptRecord<Opening>
  readonly restored: Promise<void>
  #open: Open | undefined
  #waiting: Opening | undefined
  /** When the latest opening was asked for, in milliseconds since 1970. */
  #latest = 0

  constructor(kept: KeptRecord<Opening>) {
    this.#kept = kept
    this.restored = this.look()
  }

  get isWaiting() {
    return this.#waiting !== undefined
  }

  open(location: string, options: Omit<Opening, 'location'> = {}) {
    this.#waiting = { location, ...options }
    this.#latest = Date.now()
    // While the app starts, its address still names the place. Kept needlessly, it would come back at the next start,
    // if the page is left before the phone has forgotten it.
    if (this.#open) this.#settle()
  }

  /** For whoever shows the pages of a session. Returns what ends it. */
  serve(open: Open): () => void {
    this.#open = open
    if (this.isWaiting) this.#settle()
    return () => {
      if (this.#open === open) this.#open = undefined
    }
  }

  /** Opens what is kept if it is newer than all that was asked for here, and forgets what is done. */
  look(): Promise<void> {
    return this.#kept.settle((opening, keptAt) => {
      if (keptAt.getTime() > this.#latest) {
        this.#latest = keptAt.getTime()
        this.#waiting = opening
        this.#opens()
      }
      return !this.isWaiting
    })
  }

  /** What waits may be possible to open now. */
  retry() {
    if (this.#opens()) void this.look()
  }

  #settle() {
    if (this.#opens()) void this.look()
    else void this.#kept.write(this.#waiting!, new Date(this.#latest))
  }

  #opens(): boolean {
    const opening = this.#waiting
    // Cleared before it is opened: that moves the pages, and whoever hears of it may ask for another opening.
    this.#waiting = undefined
    if (!opening || this.#open?.(opening)) return opening !== undefined
    this.#waiting = opening
    return false
  }
}

const readOpening = (json: Json): Opening =>
  present({
    location: json.text('location'),
    userId: json.optional.text('userId'),
    isOver: json.optional.boolean('isOver'),
  })

/** Where the opening waits for the next page. The service worker reaches it as well. */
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
