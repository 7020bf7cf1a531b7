import { FormatError } from '@/core/json'
import { type Renewals, renewalsProvider } from '@/core/pictures/renewals'
import { provider } from '@/platform/container/container'
import { mediaRecord, readMedia } from '../domain/visual_media'

/** For what is not drawn but played or saved: pictures on the screen renew themselves. */
export class MediaRenewals {
  constructor(private readonly renewals: Renewals) {}

  async renew(id: string) {
    const media = readMedia(await this.renewals.read(mediaRecord(id)))
    if (media.id !== id) throw new FormatError('id: expected the medium that was asked for')
    return media
  }

  /** A member asks for it now: what was answered before does not count. */
  forget(id: string) {
    this.renewals.forget(mediaRecord(id))
  }
}

export const mediaRenewalsProvider = provider(
  'mediaRenewals',
  ref => new MediaRenewals(ref.watch(renewalsProvider)),
)
