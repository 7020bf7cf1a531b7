/*
 * Keeps the sound of videos when they are published and lets members list and open those sounds.
 * keepSounds writes the copy onto the stored medium; both routes start from heardBy, which walks
 * the posts open to the member and picks the copies up. A sound is therefore visible just as long
 * as a post that holds its video is.
 */
import type { FastifyInstance } from 'fastify'
import { pageAfter } from '../../kit/paging'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { soundOf } from '../media/film_sounds'
import { contentOf } from '../media/storage'
import { Posts } from './posts'

/** Copies the sound out of videos that are about to be published. A silent one has none. */
export async function keepSounds({ storage }: World, mediaIds: readonly string[]) {
  for (const id of mediaIds) {
    // Publishing has checked the ids by now; an unknown one would make the next line throw.
    const media = storage.find(id)!
    // A video whose sound was kept before is passed over, so a repeated try is harmless. A silent
    // one is read again, as nothing records its silence.
    if (media.kind !== 'VIDEO' || media.sound) continue
    const sound = await soundOf(new Uint8Array(await contentOf(media.file)))
    if (!sound) continue
    const { content, durationMs } = sound
    media.sound = { file: { content, mimeType: 'audio/mp4' }, durationMs }
  }
}

export function reelSoundRoutes(v1: FastifyInstance, world: World) {
  const posts = world.part(Posts)
  const { members, storage } = world

  /** The sounds of posts that this member may see: the newest post first, the sounds of each in their order. */
  const heardBy = (memberId: string) =>
    posts.openTo(memberId).flatMap(({ id: postId, authorId, mediaIds }) =>
      mediaIds.flatMap((id, place) => {
        const sound = storage.find(id)?.sound
        if (!sound) return []
        const { displayName } = members.get(authorId)
        // Each medium needs a key of its own, or a page could not end in the middle of a post.
        // Places count down, 0 giving 999 and 1 giving 998, so that keys within a post fall along
        // the list.
        const key = `${postId} ${999 - place}`
        return { key, record: { id, authorName: displayName, durationMs: sound.durationMs } }
      }),
    )

  v1.get<{ Querystring: { cursor?: string } }>('/posts/reel-sounds', async ({ memberId, query }) => {
    const page = pageAfter(heardBy(memberId), query.cursor, ({ key }) => key)
    return { ...page, items: page.items.map(({ record }) => record) }
  })

  v1.get<{ Params: { id: string } }>('/posts/reel-sounds/:id', async ({ memberId, params }) => {
    // Searching what this member may hear, and not storage, gives a hidden sound the same 404 as
    // an unknown one.
    const sound = heardBy(memberId).find(({ record }) => record.id === params.id)
    if (!sound) throw new Refusal(404, 'not_found', {}, 'There is no such sound')
    return { ...sound.record, url: storage.address(`/media/${params.id}/sound`) }
  })
}
