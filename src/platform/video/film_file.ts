import { asyncFamily } from '../container/container'

/**
 * A short film of the app's own, whole, under an address that plays anywhere: Safari plays nothing that a service
 * worker has kept unless it answers by parts. Undefined when there is no way to get it now.
 */
export const filmFileProvider = asyncFamily('filmFile', async (ref, address: string) => {
  const answer = await fetch(address).catch(() => undefined)
  if (!answer?.ok) return undefined
  const url = URL.createObjectURL(await answer.blob())
  ref.onDispose(() => URL.revokeObjectURL(url))
  return url
})
