/*
 * Publishes up to 500 posts for one author at a control's request and answers with their ids. The
 * scenes come from one album that lives as long as the route does, so later requests go on drawing
 * from the same one.
 */
import type { FastifyInstance } from 'fastify'
import { expect, integer, list, object, oneOf, optional, text } from '../../kit/checks'
import { Chance } from '../../kit/random'
import type { World } from '../../world'
import { Album } from '../media/album'
import { Posts } from './posts'
import { keepSounds } from './reel_sounds'

const checks = object({
  authorId: text(),
  count: integer(1, 500),
  kind: oneOf('photo', 'video', 'album'),
  tagged: optional(list(text())),
  hashtags: optional(list(text())),
})

export function postControls(control: FastifyInstance, world: World) {
  const album = new Album(world.storage, new Chance('posts that a control asked for'))
  const media = {
    photo: () => [album.photo()],
    video: () => [album.clip()],
    album: () => [album.photo(), album.clip(), album.photo()],
  }

  control.post('/posts', async request => {
    const { authorId, count, kind, tagged = [], hashtags = [] } = expect(checks, request.body)
    const posts = world.part(Posts)
    const ids: string[] = []
    // One after another, as each post is dated later than the one before: the ids in the answer
    // run from oldest to newest.
    while (ids.length < count) {
      // An album asks for three scenes; those that could not be had are dropped.
      const scenes = media[kind]().filter(each => each !== undefined)
      const mediaIds = scenes.map(each => each.mediaId)
      await keepSounds(world, mediaIds)
      const words = { caption: scenes[0]?.caption.en ?? null, hashtags, tagIds: tagged }
      ids.push(posts.publish(authorId, mediaIds, words).id)
    }
    return ids
  })
}
