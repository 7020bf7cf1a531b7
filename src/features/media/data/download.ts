/*
 * Fetches a file through the given `load` and returns its body as a blob.
 */
import { ApiException } from '@/core/network/api_exception'
import type { Fetch } from '@/platform/http/fetch_transport'
import { HttpFailure } from '@/platform/http/http'

/** A file from its signed address. It fails with an `ApiException`. */
export async function download(load: Fetch, url: string, signal?: AbortSignal): Promise<Blob> {
  const request = { method: 'GET', url, headers: {}, ...(signal && { signal }) }
  try {
    const answer = await load(url, request)
    if (!answer.ok)
      throw ApiException.ofAnswer({ request, status: answer.status, headers: answer.headers, text: '' })
    // Awaited here so that a connection lost while the body is read is caught below, too.
    return await answer.blob()
  } catch (error) {
    // A refusal by status passes unchanged; anything else counts as a failed connection.
    throw error instanceof ApiException
      ? error
      : ApiException.ofFailure(new HttpFailure('connection', request))
  }
}
