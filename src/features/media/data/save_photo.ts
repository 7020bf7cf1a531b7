import { sessionLeaseProvider } from '@/core/auth/session'
import { FormatError } from '@/core/json'
import { download } from '@/core/network/download'
import { provider } from '@/platform/container/container'
import { savePhotoFileProvider } from '@/platform/files/saved_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { mediaRenewalsProvider } from './media_renewals'

/**
 * Saves a photo of the service on the phone. Answers false when there is nothing to say: its screen has closed, the
 * account is another, or the phone itself tells.
 */
export const savePhotoProvider = provider('savePhoto', ref => {
  const renewals = ref.watch(mediaRenewalsProvider)
  const load = ref.watch(fetchProvider)
  const save = ref.watch(savePhotoFileProvider)
  const lease = ref.watch(sessionLeaseProvider)

  return async (mediaId: string, closed: AbortSignal): Promise<boolean> => {
    const isWanted = () => lease.isCurrent && !closed.aborted
    if (!isWanted()) return false
    renewals.forget(mediaId)
    const { kind, url } = await renewals.renew(mediaId)
    if (kind !== 'image') throw new FormatError('kind: expected a photo')
    let photo: Blob
    try {
      photo = await download(load, url, closed)
    } catch (error) {
      if (!isWanted()) return false
      throw error
    }
    if (!isWanted()) return false
    return save('photo.webp', photo)
  }
})
