import { FormatError } from '@/core/json'
import { type Renewals, renewalsProvider } from '@/core/pictures/renewals'
import { provider } from '@/platform/container/container'
import { mediaRecord, readMedia } from '../domain/visual_media'

/** Gets new addresses for media that are played or saved. Pictures on the screen renew theirs themselves. */
export class MediaRenewals {
  constructor(private readonly renewals: Renewals) {}

  async renew(id: string) {
    const media = readMedia(await this.renewals.read(mediaRecord(id)))
    if (media.id !== id) throw new FormatError('id: expected the medium that was asked for')
    return media
  }

  /** For a member who asks for the medium now: the next `renew` takes no earlier answer. */
  forget(id: string) {
    this.renewals.forget(mediaRecord(id))
  }
}

export const mediaRenewalsProvider = provider(
  'mediaRenewals',
  ref => new MediaRenewals(ref.watch(renewalsProvider)),
)
