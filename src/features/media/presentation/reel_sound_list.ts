/*
 * Loads reel sounds from the API, either as a paged list or one at a time by id. Both ways read
 * the answer with the same parser, so a sound has the same shape wherever it comes from.
 */
import { path } from '@/core/network/api_path'
import { accountList } from '@/core/paging/account_list'
import { apiClientProvider } from '@/core/providers'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { controllerFamily, controllerProvider } from '@/platform/container/container'
import { type ReelSound, readReelSound } from '../data/reel_sounds'

export const reelSoundsProvider = controllerProvider('reelSounds', ref => {
  const api = ref.watch(apiClientProvider)
  return accountList<ReelSound>(ref, {
    keyOf: ({ id }) => id,
    fetchPage: cursor => api.getPage(path`/posts/reel-sounds`, readReelSound, { query: { cursor } }),
  })
})

export const reelSoundDetailsProvider = controllerFamily('reelSoundDetails', (ref, id: string) => {
  const api = ref.watch(apiClientProvider)
  // The request is handed over as a function, not as a promise, so it can be made again for the
  // same id.
  return accountValue(
    ref,
    new LoadedValue(() => api.getObject(path`/posts/reel-sounds/${id}`, readReelSound)),
  )
})
