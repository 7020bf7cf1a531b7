import { catchUpProvider } from '@/core/realtime/catch_up'
import { Controller, controllerFamily } from '@/platform/container/container'
import { type MediaRenewals, mediaRenewalsProvider } from '../data/media_renewals'
import type { VisualMedia } from '../domain/visual_media'

interface Access {
  /** With the newest address that is known here. */
  readonly media: VisualMedia
  /** There is no better one for now. It is looked for again whenever the connection or the member comes back. */
  readonly hasFailed: boolean
}

/** The way to a picture or a video on the screen. */
class MediaAccess extends Controller<Access> {
  #isRenewing = false

  constructor(
    media: VisualMedia,
    private readonly renewals: MediaRenewals,
  ) {
    super({ media, hasFailed: false })
  }

  /** For what did not load, and for a tap on it. */
  readonly renew = async () => {
    if (this.#isRenewing) return
    this.#isRenewing = true
    const { media } = this.state
    const renewed = await this.renewals.renew(media.id).catch(error => {
      this.reportFailure(error)
      return media
    })
    this.#isRenewing = false
    this.state = { media: renewed, hasFailed: renewed.url === media.url }
  }
}

export const mediaAccessProvider = controllerFamily('mediaAccess', (ref, media: VisualMedia) => {
  const access = new MediaAccess(media, ref.watch(mediaRenewalsProvider))
  ref.listen(catchUpProvider, () => access.state.hasFailed && access.renew())
  return access
})
