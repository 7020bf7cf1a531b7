/*
 * Starts a service for a test file and gives it helpers that speak to it over HTTP. Calling
 * testService registers the hooks, so it belongs at the top level of the file, and the helpers
 * work once beforeAll has run. Members made by join are passed back in to sign later requests.
 */
import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { afterAll, beforeAll } from 'vitest'
import { measure } from './areas/media/media_files'
import { type Service, startService } from './service'

export interface Member {
  id: string
  accessToken: string
  refreshToken: string
}

const photo = await readFile(new URL('content/portraits/01.webp', import.meta.url))

/** A service for the tests of one file, and what its members do there. */
export function testService(options: Parameters<typeof startService>[0] = {}) {
  let service: Service
  beforeAll(async () => {
    service = await startService(options)
  })
  afterAll(() => service.close())

  async function ask(method: string, path: string, as?: Member, body?: object) {
    const answer = await fetch(service.address + path, {
      method,
      headers: {
        ...(as && { authorization: `Bearer ${as.accessToken}` }),
        ...(body && { 'content-type': 'application/json' }),
      },
      ...(body && { body: JSON.stringify(body) }),
    })
    return { status: answer.status, body: await answer.json() }
  }

  const join = async (fields: object = {}): Promise<Member> =>
    (await ask('POST', '/control/members', undefined, fields)).body

  // With isWhole false the upload is announced but no bytes are sent, so the id names an
  // unfinished one. Otherwise the bytes go where the service said, with the headers it gave,
  // before completion is reported.
  async function uploadPhoto(as: Member, { isWhole = true } = {}): Promise<string> {
    const { mediaId, upload } = (
      await ask('POST', '/v1/media/uploads', as, {
        kind: 'IMAGE',
        mimeType: 'image/webp',
        sizeBytes: photo.length,
        ...(await measure(photo, 'image/webp'))!,
        sha256: createHash('sha256').update(photo).digest('hex'),
      })
    ).body
    if (!isWhole) return mediaId
    await fetch(upload.url, { method: 'PUT', body: photo, headers: upload.headers })
    await ask('POST', `/v1/media/${mediaId}/complete`, as)
    return mediaId
  }

  // The address is a function because no service exists until beforeAll has run.
  return { ask, join, uploadPhoto, address: () => service.address }
}
