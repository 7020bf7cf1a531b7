/*
 * Adds the two paths by which a member creates a post and changes it. Both build their field
 * checks from the current rules, ask Sanctions about a mute, refuse repeated entries and check the
 * tags before they hand over to Posts, whose view of the post is the answer. Creating also checks
 * each upload and keeps the sound of videos before the post exists.
 */
import type { FastifyInstance } from 'fastify'
import { expect, list, nullable, object, optional, text, uuid } from '../../kit/checks'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Uploads } from '../media/uploads'
import { Sanctions } from '../moderation/sanctions'
import { checkTags } from '../people/tags'
import { Posts, type Words } from './posts'
import { keepSounds } from './reel_sounds'

/** How posts come to be, and what their authors change later. */
export function publishingRoutes(v1: FastifyInstance, world: World) {
  const posts = world.part(Posts)
  const uploads = world.part(Uploads)
  const sanctions = world.part(Sanctions)
  // A function, so that the limits are read at each request and a config changed meanwhile counts
  // from the next one on.
  const limits = () => world.config.rules.posts

  function checks() {
    const { captionMax, hashtagMax, maxHashtags, maxTags } = limits()
    // The u flag enables the \p classes and makes the limit count code points. With a hashtagMax
    // of 30, thirty Cyrillic letters pass and 31 do not; a space or a leading # matches nothing
    // here.
    const hashtag = text({ pattern: new RegExp(`^[\\p{Alphabetic}\\p{Nd}_]{1,${hashtagMax}}$`, 'u') })
    return {
      hashtags: list(hashtag, maxHashtags),
      taggedUserIds: list(uuid, maxTags),
      caption: text({ min: 1, max: captionMax }),
    }
  }

  function noneTwice(...lists: string[][]) {
    // A Set drops equal entries, so ['sea', 'sea'] gives 1 < 2 and is refused. Each list is judged
    // by itself.
    if (lists.some(each => new Set(each).size < each.length))
      throw new Refusal(400, 'invalid_request', {}, 'Something is in a list twice')
  }

  v1.post('/posts', async ({ memberId, body }) => {
    const { caption, hashtags, taggedUserIds } = checks()
    const draft = expect(
      object({
        mediaIds: list(uuid, limits().maxMedia),
        caption: optional(caption),
        hashtags,
        taggedUserIds,
      }),
      body,
    )
    sanctions.check(memberId, 'MUTE')
    // The list check is given only an upper limit, so an empty list is turned away here.
    if (draft.mediaIds.length === 0) throw new Refusal(400, 'invalid_request', {}, 'A post shows something')
    noneTwice(draft.mediaIds, draft.hashtags, draft.taggedUserIds)
    // Has to come before keepSounds, which takes for granted that every id is in storage.
    for (const id of draft.mediaIds) uploads.shareable(memberId, id, limits().maxVideoMs)
    checkTags(world, memberId, draft.taggedUserIds)
    // Awaited before publishing, so that the view returned below already knows which videos have
    // sound.
    await keepSounds(world, draft.mediaIds)
    const words: Words = {
      caption: draft.caption ?? null,
      hashtags: draft.hashtags,
      tagIds: draft.taggedUserIds,
    }
    return posts.view(posts.publish(memberId, draft.mediaIds, words), memberId)
  })

  v1.patch<{ Params: { id: string } }>('/posts/:id', async ({ memberId, params, body }) => {
    const post = posts.ownedBy(memberId, params.id)
    sanctions.check(memberId, 'MUTE')
    const { caption, hashtags, taggedUserIds } = checks()
    // A null never reaches the inner check, so whatever does reach it is an attempt to set a place
    // and is refused.
    const noPlace = nullable<never>((_, name) => {
      throw new Refusal(400, 'invalid_request', {}, `${name} can only be taken away`)
    })
    const change = expect(
      object({ caption: nullable(caption), location: noPlace, hashtags, taggedUserIds }),
      body,
    )
    noneTwice(change.hashtags, change.taggedUserIds)
    // Whoever was tagged before may stay, whatever has happened between the two since.
    checkTags(
      world,
      memberId,
      change.taggedUserIds.filter(id => !post.tagIds.includes(id)),
    )
    // The answer is drawn from the same post object, so it relies on edit changing that object in
    // place.
    posts.edit(post, { caption: change.caption, hashtags: change.hashtags, tagIds: change.taggedUserIds })
    return posts.view(post, memberId)
  })
}
