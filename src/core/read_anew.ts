import type { Ref } from '@/platform/container/container'
import { catchUpProvider } from './realtime/catch_up'

/**
 * For the provider of what a form begins with: an old copy would be written over newer words. Once the line is back,
 * nobody has to ask again.
 */
export async function readAnew(ref: Ref, read: () => Promise<unknown>) {
  let isRead = false
  ref.listen(catchUpProvider, () => isRead || ref.invalidateSelf())
  await read()
  isRead = true
}
