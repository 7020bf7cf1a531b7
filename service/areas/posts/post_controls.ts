import type { FastifyInstance } from 'fastify'
import { expect, integer, list, object, oneOf, optional, text } from '../../kit/checks'
import { Chance, datedId } from '../../kit/random'
import type { World } from '../../world'
import { Album } from '../media/album'
import { Posts } from './posts'

const checks = object({
  authorId: text(),
  count: integer(1, 500),
  kind: oneOf('photo', 'video', 'album'),
  tagged: optional(list(text())),
})

export function postControls(control: FastifyInstance, world: World) {
  const album = new Album(world.storage, new Chance('posts that a control asked for'))
  const media = {
    photo: () => [album.photo()],
    video: () => [album.clip()],
    album: () => [album.photo(), album.clip(), album.photo()],
  }
  let last = 0

  control.post('/posts', async request => {
    const { authorId, count, kind, tagged = [] } = expect(checks, request.body)
    const made = Array.from({ length: count }, () => {
      last = Math.max(last + 1, Date.now())
      const scenes = media[kind]().filter(each => each !== undefined)
      return {
        id: datedId(last),
        authorId,
        mediaIds: scenes.map(each => each.mediaId),
        caption: scenes[0]?.caption.en ?? null,
        hashtags: [],
        location: null,
        tagIds: tagged,
        likes: new Set<string>(),
        comments: [],
        saves: new Set<string>(),
        sharesCount: 0,
        viewsCount: 0,
        createdAt: last,
      }
    })
    const posts = world.part(Posts)
    posts.add(...made)
    for (const post of made) posts.tellTagged(post)
    return made.map(each => each.id)
  })
}
