/*
 * Checks the sounds taken out of published videos: how they are paged, who may hear them, when
 * they vanish, and how the limit on duration treats a clip. A helper carries real clips through
 * the whole upload, and the tests publish the media ids it returns. Where a sound itself matters,
 * it is fetched from the address in the answer and judged by its bytes.
 */
import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { expect, test } from 'vitest'
import { type Member, testService } from '../../testing'
import { measure } from '../media/media_files'

const { ask, join } = testService()

const cover = await readFile(new URL('../../content/portraits/01.webp', import.meta.url))
const digest = (content: Buffer) => createHash('sha256').update(content).digest('hex')

/**
 * Goes the way of a client: announces the size, measures and SHA-256 of the clip, puts clip and
 * cover at the two addresses it is given, and completes the upload only after both. The same cover
 * serves every clip, as the tests never look at it.
 */
async function upload(as: Member, clip: string): Promise<string> {
  const video = await readFile(new URL(`../../content/clips/${clip}.mp4`, import.meta.url))
  const { mediaId, upload, thumbnailUpload } = (
    await ask('POST', '/v1/media/uploads', as, {
      kind: 'VIDEO',
      mimeType: 'video/mp4',
      sizeBytes: video.length,
      ...(await measure(video, 'video/mp4'))!,
      sha256: digest(video),
      thumbnail: { sizeBytes: cover.length, ...(await measure(cover, 'image/webp'))! },
    })
  ).body
  await fetch(upload.url, { method: 'PUT', body: video, headers: upload.headers })
  await fetch(thumbnailUpload.url, { method: 'PUT', body: cover, headers: thumbnailUpload.headers })
  await ask('POST', `/v1/media/${mediaId}/complete`, as)
  return mediaId
}

/**
 * Without a cursor the query is left off altogether, which asks for the first page.
 */
const sounds = async (as: Member, cursor = '') =>
  (await ask('GET', `/v1/posts/reel-sounds${cursor && `?cursor=${cursor}`}`, as)).body

test('there are two pages of sounds from the start, each its own', async () => {
  const reader = await join()
  const first = await sounds(reader)
  const second = await sounds(reader, first.nextCursor)
  // The service starts with 24 sounds in pages of 20, so 4 remain for the second, and a null
  // cursor marks the end.
  expect([first.items.length, second.items.length, second.nextCursor]).toEqual([20, 4, null])
  const files = await Promise.all(
    [...first.items, ...second.items].map(async ({ id }) => {
      const { body } = await ask('GET', `/v1/posts/reel-sounds/${id}`, reader)
      return digest(Buffer.from(await (await fetch(body.url)).arrayBuffer()))
    }),
  )
  // Digests of the files are compared, not ids: 24 different ones mean that no two sounds share
  // their content.
  expect(new Set(files).size).toBe(24)
})

test('what sounds in a published video is there for those who see it, as long as it is there', async () => {
  const [author, friend, stranger] = [await join({ isPrivate: true }), await join(), await join()]
  await ask('PUT', `/v1/follows/${author.id}`, friend)
  await ask('POST', `/v1/follows/requests/${friend.id}/approve`, author)
  const mediaIds = [await upload(author, 'campfire'), await upload(author, 'embers')]
  const draft = { mediaIds, hashtags: [], taggedUserIds: [] }
  const post = (await ask('POST', '/v1/posts', author, draft)).body
  // The first clip has sound and the second is silent. A silent video lacks the field altogether
  // instead of holding a zero or null.
  expect(post.media.map((each: object) => 'soundDurationMs' in each)).toEqual([true, false])

  // A sound goes by the id of its video. A precision of -2 allows a difference of less than 10² /
  // 2 = 50 ms, so 4960 would pass and 4940 would not.
  const heard = { id: mediaIds[0], authorName: post.author.displayName, durationMs: expect.closeTo(5000, -2) }
  expect((await sounds(friend)).items[0]).toEqual(heard)
  // The stranger still gets a first item, from the posts that were there at the start.
  expect((await sounds(stranger)).items[0].id).not.toBe(mediaIds[0])
  const find = (as: Member) => ask('GET', `/v1/posts/reel-sounds/${mediaIds[0]}`, as)
  expect((await find(stranger)).status).toBe(404)
  const { body } = await find(friend)
  expect(body).toEqual({ ...heard, url: expect.any(String) })
  const file = Buffer.from(await (await fetch(body.url)).arrayBuffer())
  // An MP4 file opens with four bytes of box size and then the name of the box, so bytes 4 to 7
  // read ftyp.
  expect(file.toString('latin1', 4, 8)).toBe('ftyp')

  await ask('DELETE', `/v1/posts/${post.id}`, author)
  // Deleting the post is enough: a sound is found only through posts, even by someone who could
  // hear it a moment before.
  expect((await find(friend)).status).toBe(404)
})

test('a video that is longer than allowed is refused', async () => {
  const author = await join()
  const mediaIds = [await upload(author, 'campfire')]
  // Sets the limit before each try with the same upload, so it must be read anew at publishing,
  // and a refused try must leave the video usable. The clip counts as longer than 4900 ms but not
  // longer than 4980.
  const publish = async (maxVideoMs: number) => {
    await ask('PUT', '/control/config', undefined, { posts: { maxVideoMs } })
    return (await ask('POST', '/v1/posts', author, { mediaIds, hashtags: [], taggedUserIds: [] })).body
  }
  expect(await publish(4900)).toMatchObject({ code: 'media_rejected', problem: 'duration' })
  expect(await publish(4980)).toMatchObject({ isOwn: true })
})
