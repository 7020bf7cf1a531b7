import { FormatError } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { after } from '@/platform/timers'
import { readVisualMedia, type VisualMedia } from '../domain/visual_media'

/** An address that fails sooner does so for another reason than its age. */
const leastLife = 30_000

/**
 * Gives media new addresses. Whether an old one has expired only the storage can say: the clock of a phone may be
 * hours off, and would have every picture renewed again and again.
 */
export class MediaRenewals {
  readonly #latest = new Map<string, Promise<VisualMedia>>()

  constructor(private readonly api: ApiClient) {}

  /** Whoever asks again soon gets the same answer. */
  renew(id: string): Promise<VisualMedia> {
    let renewed = this.#latest.get(id)
    if (!renewed) {
      const forget = () => this.#latest.delete(id)
      renewed = this.api.getObject(path`/media/${id}/access`, json => {
        const media = readVisualMedia(json)
        if (media.id !== id) throw new FormatError('id: expected the medium that was asked for')
        return media
      })
      renewed.then(() => after(leastLife, forget), forget)
      this.#latest.set(id, renewed)
    }
    return renewed
  }
}

export const mediaRenewalsProvider = provider(
  'mediaRenewals',
  ref => new MediaRenewals(ref.watch(apiClientProvider)),
  { keepAlive: true },
)
