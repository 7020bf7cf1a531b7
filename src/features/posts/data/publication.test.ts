/*
 * Runs a PostPublication against a simulated service through all sequences of five fates. Each
 * request takes the next fate from the list, and those beyond its end are answered. The test sends
 * again until one attempt succeeds, switches the caption between attempts, and after each one
 * compares what the service holds with what the publication claims.
 */
import { expect, test } from 'vitest'
import { ApiException } from '@/core/network/api_exception'
import type { Post } from '../domain/post'
import type { PostWords } from '../domain/post_words'
import { PostPublication, type Publisher } from './publication'

const fates = ['answered', 'lost', 'answer lost', 'refused', 'turned away'] as const
type Fate = (typeof fates)[number]

/** Acts on a key once, as the service does, and lets each request meet what is in store for it. */
function serviceWith(inStore: Fate[]) {
  const posts = new Map<string, { said: PostWords; mediaIds: readonly string[] }>()
  const meet = (act: () => void, isDone = false) => {
    const fate = inStore.shift() ?? 'answered'
    if (fate === 'lost') throw new ApiException({})
    // By somebody who has not looked at the request.
    if (fate === 'turned away') throw new ApiException({ statusCode: 429 })
    // A repeat under a key that was acted on before is not refused, since the post exists already.
    // An edit never counts as done, so it can be.
    if (fate === 'refused' && !isDone) throw new ApiException({ statusCode: 403, code: 'cannot_tag' })
    if (!isDone) act()
    if (fate === 'answer lost') throw new ApiException({})
  }
  const publisher: Publisher = {
    async publish(mediaIds, words, key) {
      // A known key keeps the words of its first request, so changed words reach the post through
      // `edit` alone.
      meet(() => posts.set(key, { said: words, mediaIds }), posts.has(key))
      return { id: key } as Post
    },
    async edit({ id }, words) {
      meet(() => posts.set(id, { ...posts.get(id)!, said: words }))
    },
  }
  return { publisher, posts }
}

/**
 * Length 0 gives one empty list, and each step multiplies by the five fates: length 5 gives 5 × 5
 * × 5 × 5 × 5 = 3125.
 */
function* sequences(length: number): Generator<Fate[]> {
  if (length === 0) return yield []
  for (const rest of sequences(length - 1)) for (const fate of fates) yield [fate, ...rest]
}

test('whatever happens to five requests in a row, there is one post with the last words, or none', async () => {
  for (const inStore of sequences(5)) {
    // A copy, because the service empties its list, and the messages below name the whole
    // sequence.
    const { publisher, posts } = serviceWith([...inStore])
    const publication = new PostPublication(publisher)
    for (let press = 0, isDone = false; !isDone; press++) {
      // The member takes a change back, too.
      const words = { caption: ['first', 'second'][press % 2]!, hashtags: [], taggedUserIds: [] }
      isDone = await publication.send(['photo'], words).then(
        () => true,
        error => {
          expect(error).toBeInstanceOf(ApiException)
          return false
        },
      )
      expect(posts.size, inStore.join()).toBeLessThanOrEqual(1)
      // Whoever may still change the pictures has no post yet.
      if (!publication.hasBegun) expect(posts.size, inStore.join()).toBe(0)
      if (isDone) expect([...posts.values()], inStore.join()).toEqual([{ said: words, mediaIds: ['photo'] }])
    }
  }
})
