import { FormatError, Json, parseJson } from '@/core/json'
import { ApiException } from '@/core/network/api_exception'
import type { Send } from '@/platform/http/http'
import type { Release } from '@/platform/worker/updates'

/** Reads which release the server gives out at this moment. */
export async function fetchRelease(send: Send, manifest: URL): Promise<Release> {
  const answer = await send({ method: 'GET', url: manifest.href, headers: {}, isFresh: true }).catch(
    failure => {
      throw ApiException.ofFailure(failure)
    },
  )
  if (answer.status !== 200) throw ApiException.ofAnswer(answer)
  return readRelease(Json.of(parseJson(answer.text)), manifest)
}

function readRelease(json: Json, manifest: URL): Release {
  const url = json.value('url', 'address', value =>
    typeof value === 'string' && URL.canParse(value, manifest) ? new URL(value, manifest) : undefined,
  )
  // The manifest alone proves what will run here: who could name another server could put in any code.
  if (url.origin !== manifest.origin)
    throw new FormatError(`Builds come from the app's own server, not from ${url.origin}`)
  return {
    versionCode: json.integer('versionCode'),
    versionName: json.text('versionName'),
    url: url.href,
    size: json.integer('size'),
    sha256: json.text('sha256'),
  }
}

/** What is given out now in place of a release that has gone. */
export function confirmRelease(known: Release, told: Release): Release {
  const isSame = (Object.keys(known) as (keyof Release)[]).every(key => known[key] === told[key])
  if (told.versionCode < known.versionCode || (told.versionCode === known.versionCode && !isSame))
    throw new FormatError('Published release changed its immutable identity')
  return told
}
