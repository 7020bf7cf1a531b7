import { sessionGenerationProvider } from '@/core/auth/session'
import type { Json } from '@/core/json'
import { recordFamily } from '@/core/records/record_family'
import { Records } from '@/core/records/records'
import { provider } from '@/platform/container/container'

/** The highlights that hold a story of the member's. */
export interface StoryPlaces {
  readonly id: string
  readonly highlightIds: readonly string[]
}

export const readStoryPlaces = (json: Json): StoryPlaces | undefined =>
  json.boolean('isOwn') ? { id: json.text('id'), highlightIds: json.texts('highlightIds') } : undefined

export const withoutHighlight = (highlightId: string, { id, highlightIds }: StoryPlaces): StoryPlaces => ({
  id,
  highlightIds: highlightIds.filter(each => each !== highlightId),
})

/** Places aren't stored on the phone: they come anew with each story. */
const nowhere = { keep() {}, read: async () => [], forget() {} }

/** The only place that knows which highlights hold a story: copies of the story don't say. */
export const storyPlacesProvider = provider(
  'storyPlaces',
  ref => {
    ref.watch(sessionGenerationProvider)
    return new Records<StoryPlaces>({ groups: [], most: 1000 }, nowhere)
  },
  { keepAlive: true },
)

/** The places of one story, by its id. */
export const placesOfProvider = recordFamily('placesOf', storyPlacesProvider)
