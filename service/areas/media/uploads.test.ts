/*
 * Runs the whole service and sends it a real photo over HTTP, the way a phone would: announce, put
 * the bytes, complete, use. One service and one member serve all tests, and settings made through
 * the controls stay in force for the tests that follow. The order therefore matters where a test
 * changes the part size or the life of addresses.
 */
import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Service, startService } from '../../service'
import { measure } from './media_files'

let service: Service
let token: unknown
const photo = await readFile(new URL('../../content/portraits/01.webp', import.meta.url))
/**
 * Measured rather than written down, so that the declaration below fits the photo whatever it is.
 */
const { width, height } = (await measure(photo, 'image/webp'))!

beforeAll(async () => {
  service = await startService()
  // This first call goes out before there is a token; the answer brings the one that later calls
  // send.
  token = (await call('POST', '/control/members', {})).body.accessToken
})
afterAll(() => service.close())

async function call(method: string, path: string, body?: object) {
  const answer = await fetch(service.address + path, {
    method,
    headers: { authorization: `Bearer ${token}`, ...(body && { 'content-type': 'application/json' }) },
    ...(body && { body: JSON.stringify(body) }),
  })
  return { status: answer.status, body: await answer.json() }
}

const put = (url: string, body: Uint8Array<ArrayBuffer>, headers = {}) =>
  fetch(url, { method: 'PUT', body, headers })

const declared = {
  kind: 'IMAGE',
  mimeType: 'image/webp',
  sizeBytes: photo.length,
  width,
  height,
  sha256: createHash('sha256').update(photo).digest('hex'),
}

test('a photo that arrives in parts is whole, and becomes an avatar', async () => {
  // Gives exactly three parts, the last one shorter: 3000 bytes make parts of 1001, 1001 and 998.
  const partSizeBytes = Math.floor(photo.length / 3) + 1
  await call('PUT', '/control/media', { partSizeBytes })
  const { mediaId, upload } = (await call('POST', '/v1/media/uploads', declared)).body
  const part = (number: number) => photo.subarray((number - 1) * partSizeBytes, number * partSizeBytes)
  expect((await put(upload.parts[2].url, part(3))).status).toBe(200)
  // The shorter last part has the wrong length for the first address.
  expect((await put(upload.parts[0].url, part(3))).status, 'another part').toBe(400)

  const { parts } = (await call('GET', `/v1/media/${mediaId}/upload`)).body.upload
  expect(parts.map((each: { done: boolean }) => each.done)).toEqual([false, false, true])
  for (const { number, url, done } of parts) if (!done) await put(url, part(number))
  // All parts are there, so there is nothing left to plan, even though the upload has not been
  // completed.
  expect((await call('GET', `/v1/media/${mediaId}/upload`)).body.code).toBe('media_ready')

  // The upload keeps the part size it was announced with. The new one is for the next tests, which
  // send the photo whole.
  await call('PUT', '/control/media', { partSizeBytes: 1e7, processing: 1 })
  const complete = () => call('POST', `/v1/media/${mediaId}/complete`)
  expect((await complete()).body.code).toBe('media_processing')
  // The first of these calls stores the photo, and the second finds it stored and changes nothing.
  expect([(await complete()).status, (await complete()).status]).toEqual([200, 200])

  const { avatarUrl } = (await call('PUT', '/v1/users/me/avatar', { mediaId })).body
  expect(Buffer.from(await (await fetch(avatarUrl)).arrayBuffer())).toEqual(photo)
  // Both ends of a range are included, so 4-7 means four bytes, the same as subarray(4, 8).
  const piece = await fetch(avatarUrl, { headers: { range: 'bytes=4-7' } })
  expect([piece.status, piece.headers.get('content-range')]).toEqual([206, `bytes 4-7/${photo.length}`])
  expect(Buffer.from(await piece.arrayBuffer())).toEqual(photo.subarray(4, 8))
})

// Both mistakes are well-formed, so the announcement accepts them and they come to light on
// completion.
test.each([
  ['other content', { sha256: '0'.repeat(64) }, 'size'],
  ['another picture size', { width: width + 1 }, 'dimensions'],
])('%s than declared is rejected', async (_, mistake, problem) => {
  const { mediaId, upload } = (await call('POST', '/v1/media/uploads', { ...declared, ...mistake })).body
  expect((await put(upload.url, photo)).status, 'without its headers').toBe(400)
  expect((await put(upload.url, photo, upload.headers)).status).toBe(200)
  expect(await call('POST', `/v1/media/${mediaId}/complete`)).toMatchObject({
    status: 422,
    body: { code: 'media_rejected', mediaId, problem },
  })
})

test('a picture that no phone can hold is refused before it is sent', async () => {
  // Each side is within its own limit, but together they make 268,402,689 pixels, while an image
  // may have 50,331,648.
  const vast = { width: 16_383, height: 16_383 }
  const thumbnail = { sizeBytes: 34, ...vast }
  for (const each of [vast, { thumbnail }])
    expect(await call('POST', '/v1/media/uploads', { ...declared, ...each })).toMatchObject({
      status: 413,
      body: { code: 'media_too_large' },
    })
})

test('an address works neither for long nor for anything else, and says so to pages of any site', async () => {
  await call('PUT', '/control/media', { lifeSeconds: 1 })
  const { upload } = (await call('POST', '/v1/media/uploads', declared)).body
  // Does not prolong the first address, which carries its own life of one second under its
  // signature.
  await call('PUT', '/control/media', { lifeSeconds: 3600 })
  const other = (await call('POST', '/v1/media/uploads', declared)).body.upload
  // The path of one upload with the signature of the other: the path is signed too, so they do not
  // fit.
  const borrowed = new URL(new URL(other.url).pathname + new URL(upload.url).search, upload.url)
  expect((await put(String(borrowed), photo, upload.headers)).status).toBe(403)
  // Until the second is over the address may still work, and sending the same content again does
  // no harm.
  await expect.poll(async () => (await put(upload.url, photo, upload.headers)).status).toBe(403)
  const refused = await put(upload.url, photo, upload.headers)
  // Without this header on the refusal itself, a browser would hide the answer from the page.
  expect(refused.headers.get('access-control-allow-origin')).toBe('*')
})
