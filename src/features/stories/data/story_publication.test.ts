/*
 * Tries `StoryPublication` against each possible run of six request outcomes, and checks after
 * each press that at most one story exists. `serviceWith` plays the service and uses up one
 * outcome per request, `sequences` makes the runs, and the test presses on with changing drafts
 * until a send succeeds.
 */
import { expect, test } from 'vitest'
import { ApiException } from '@/core/network/api_exception'
import { StoryPublication, type StoryPublisher } from './story_publication'

const fates = ['answered', 'lost', 'answer lost', 'refused', 'turned away'] as const
type Fate = (typeof fates)[number]

interface Shared {
  readonly mediaId: string
  readonly caption: string
}

/** Acts on a key once, as the service does, and lets each request meet what is in store for it. */
function serviceWith(inStore: Fate[]) {
  const stories: Shared[] = []
  const known = new Set<string>()
  // Where the failure stands decides what is left behind: `lost`, `turned away` and `refused`
  // throw before the act, but `answer lost` throws after it. To the sender, `lost` and `answer
  // lost` look the same.
  const meet = (act: () => void) => {
    // Once the outcomes are used up each request is answered, so the pressing comes to an end.
    const fate = inStore.shift() ?? 'answered'
    if (fate === 'lost') throw new ApiException({})
    if (fate === 'turned away') throw new ApiException({ statusCode: 429 })
    if (fate === 'refused') throw new ApiException({ statusCode: 403, code: 'stories_daily_limit' })
    act()
    if (fate === 'answer lost') throw new ApiException({})
  }
  const publisher: StoryPublisher = {
    async publish(mediaId, { caption = '' }, key) {
      // A key that has been acted on succeeds at once, without a second story and without using up
      // an outcome.
      if (known.has(key)) return
      meet(() => {
        known.add(key)
        stories.push({ mediaId, caption })
      })
    },
    // The search and each deletion are requests of their own, so this can fail halfway. `found` is
    // a separate array, because `stories` shrinks during the loop.
    async takeBack(mediaId) {
      const found = stories.filter(each => each.mediaId === mediaId)
      meet(() => {})
      for (const story of found) meet(() => stories.splice(stories.indexOf(story), 1))
    },
  }
  return { publisher, stories }
}

/**
 * Five outcomes over six requests make 5^6 = 15,625 runs. Length 0 yields one empty run, on which
 * the longer ones are built.
 */
function* sequences(length: number): Generator<Fate[]> {
  if (length === 0) return yield []
  for (const rest of sequences(length - 1)) for (const fate of fates) yield [fate, ...rest]
}

/**
 * From the first to the second only the words change, and from the second to the third only the
 * picture, so each difference is tried alone.
 */
const drafts: Shared[] = [
  { mediaId: 'sea', caption: 'first' },
  { mediaId: 'sea', caption: 'second' },
  { mediaId: 'sun', caption: 'second' },
]

test('whatever happens to six requests in a row, there is one story with the last picture and words, or none', async () => {
  for (const inStore of sequences(6)) {
    // A copy, since `serviceWith` empties its array and the original is still needed for the
    // failure messages.
    const { publisher, stories } = serviceWith([...inStore])
    const publication = new StoryPublication(publisher)
    // `press >> 1` halves the count: presses 0 and 1 send the first draft, 2 and 3 the second, 4
    // and 5 the third, and 6 starts over.
    for (let press = 0, isDone = false; !isDone; press++) {
      // Each change is tried twice.
      const draft = drafts[(press >> 1) % drafts.length]!
      isDone = await publication.send([draft.mediaId], { caption: draft.caption, taggedUserIds: [] }).then(
        () => true,
        () => false,
      )
      expect(stories.length, inStore.join()).toBeLessThanOrEqual(1)
      if (isDone) expect(stories, inStore.join()).toEqual([draft])
    }
  }
})
