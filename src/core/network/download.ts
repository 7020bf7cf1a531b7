import { type Fetch, fetchFile } from '@/platform/http/fetch_transport'
import { ApiException } from './api_exception'
import { patience } from './patience'

/** A file from its signed address. It fails with an `ApiException`, also when the line is dead. */
export async function download(fetch: Fetch, url: string, signal?: AbortSignal): Promise<Blob> {
  const request = { method: 'GET', url, headers: {}, ...(signal && { signal }) }
  const answer = await fetchFile(fetch, patience, request).catch(error => {
    throw ApiException.ofFailure(error)
  })
  if (answer instanceof Blob) return answer
  throw ApiException.ofAnswer(answer)
}
