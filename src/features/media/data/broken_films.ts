import { reporter } from '@/core/errors/reporter'
import { provider } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import type { VideoAttachment } from '../domain/visual_media'

/**
 * Tells the developers of a video that did not open though its storage gives it: no phone can play that one. Players do
 * not say what was wrong, and a bad line is nobody's fault.
 */
export const reportIfBrokenProvider = provider('reportIfBroken', ref => {
  const load = ref.watch(fetchProvider)
  return async ({ id, url }: VideoAttachment) => {
    const question = new AbortController()
    const isThere = await load(url, { signal: question.signal }).then(
      ({ ok }) => ok,
      () => false,
    )
    question.abort()
    if (isThere)
      reporter.reportError(new Error('It is there, but gives no picture'), `Video ${id} playback failed`)
  }
})
