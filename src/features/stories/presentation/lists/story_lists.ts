/*
 * Loads the stories of an author or of a highlight and keeps them current between loads.
 * `storyList` builds both kinds on `StoryList`, which reports its stories after each load or
 * change, while story events add, replace or remove single ones. An author's list and the tray
 * check each other: a summary that doesn't match makes the list load again, and what the list
 * knows goes back to the tray. `storiesTodayProvider` filters the author's list by the service's
 * clock and sets the timers that end stories.
 */
import type { Json } from '@/core/json'
import { isClosed } from '@/core/network/api_exception'
import { type ApiPath, path } from '@/core/network/api_path'
import { type ServiceClock, serviceClockProvider } from '@/core/network/service_clock'
import { apiClientProvider } from '@/core/providers'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { accessNewsProvider } from '@/features/people/data/relations'
import { controllerFamily, family, type Loaded, type Ref } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { readStory, type Story } from '../../domain/story'
import { emptiedHighlightsProvider } from '../highlights/highlights'
import { readStoryPlaces, storyPlacesProvider } from '../highlights/story_places'
import { storyEventsProvider } from '../story_actions'
import { knownStoriesProvider, storySummariesProvider } from './story_tray'

class StoryList extends LoadedValue<readonly Story[]> {
  /** `tell` gets the stories whenever they are known: none also when the member may not see them. */
  constructor(
    fetch: () => Promise<readonly Story[]>,
    private readonly tell: (stories: readonly Story[]) => void,
  ) {
    super(fetch)
  }

  /**
   * The change comes first, so that `tell` gets the stories as they are after it.
   */
  override update(change: (stories: readonly Story[]) => readonly Story[]) {
    super.update(change)
    this.#look()
  }

  protected override async load() {
    try {
      await super.load()
      this.#look()
    } catch (error) {
      // Any other failure leaves the stories that are there.
      if (isClosed(error)) {
        // Leaves out the value, so stories that the member may no longer see disappear. `tell` is
        // called directly, because `#look` passes over a missing value.
        this.state = { error, busy: false }
        this.tell([])
      }
      throw error
    }
  }

  #look() {
    // An empty list is told as well; only one that isn't there is passed over.
    if (this.state.value) this.tell(this.state.value)
  }
}

interface Kind {
  readonly path: ApiPath
  /** Whether a story may stand in it now. */
  readonly belongs: (story: Story, isKnown: boolean) => boolean
  /** When absent, stories keep the order of the service. */
  readonly order?: (a: Story, b: Story) => number
  readonly tell: (stories: readonly Story[]) => void
}

function storyList(ref: Ref, { path, belongs, order = () => 0, tell }: Kind) {
  const api = ref.watch(apiClientProvider)
  const places = ref.watch(storyPlacesProvider)
  /** Ids of the stories seen here, also of those of which the service could not be told. */
  const seen = new Set<string>()
  const list = new StoryList(async () => {
    // Taken before the request, so that the places are dated by when they were asked for and not
    // by when they arrived.
    const asked = places.moment()
    const read = (json: Json) => ({ story: readStory(json), places: readStoryPlaces(json) })
    const all = await api.getList(path, read, { isWhole: true })
    // Only the member's own stories come with places; for others the empty list makes `flatMap`
    // leave them out.
    places.put(
      all.flatMap(({ places }) => places ?? []),
      asked,
    )
    // A story seen here stays seen even if the answer says otherwise. `belongs` gets `true`
    // because the service itself lists the story. Without an `order`, every comparison gives 0 and
    // the stable sort keeps the order of the service.
    return all
      .map(({ story }) => (seen.has(story.id) ? { ...story, seen: true } : story))
      .filter(story => belongs(story, true))
      .sort(order)
  }, tell)
  const stop = ref.watch(storyEventsProvider).listen(({ kind, story }) => {
    const without = (all: readonly Story[]) => all.filter(({ id }) => id !== story.id)
    if (kind === 'deleted') return list.update(without)
    const isSeen = kind === 'seen' || story.seen
    if (isSeen) seen.add(story.id)
    list.update(all => {
      const place = all.findIndex(({ id }) => id === story.id)
      // Events come for stories of other lists, too: those don't belong and aren't here, so the
      // same stories remain. One that is here but no longer belongs, such as a story whose day is
      // over, is taken out.
      if (!belongs(story, place >= 0)) return without(all)
      const now = { ...story, seen: isSeen }
      // A newcomer is sorted in, while a known story is replaced where it stands.
      return place < 0 ? [...all, now].sort(order) : all.with(place, now)
    })
  })
  ref.onDispose(stop)
  return accountValue(ref, list, accessNewsProvider)
}

/** The stories of a member, the oldest first. Views watch `storiesTodayProvider` instead. */
export const authorStoriesProvider = controllerFamily('authorStories', (ref, authorId: string) => {
  const known = ref.watch(knownStoriesProvider)
  const clock = ref.watch(serviceClockProvider)
  const list = storyList(ref, {
    path: path`/users/${authorId}/stories`,
    belongs: story => story.author.id === authorId && isToday(story, clock),
    // Stories of the same moment are ordered by id, so that their order doesn't depend on how they
    // arrived.
    order: (a, b) => +a.createdAt - +b.createdAt || (a.id < b.id ? -1 : 1),
    tell: stories => known.tell({ authorId, stories }),
  })
  const stop = ref.watch(storySummariesProvider).listen(({ author, storiesCount, lastStoryAt }) => {
    const stories = list.state.value
    if (author.id !== authorId || !stories) return
    // Compares the count and the time of the newest story: 2 stories here against a count of 3
    // means loading again. An empty list counts as time 0.
    const isSame = stories.length === storiesCount && +(stories.at(-1)?.createdAt ?? 0) === +lastStoryAt
    if (!isSame) list.upkeep.mayHaveChanged()
  })
  ref.onDispose(stop)
  return list
})

const isToday = ({ expiresAt }: Story, clock: ServiceClock) => expiresAt.getTime() > clock.now()

/** What a member shares today, the oldest first. A story leaves at the moment when its day is over. */
export const storiesTodayProvider = family(
  'storiesToday',
  (ref, authorId: string): Loaded<readonly Story[]> => {
    const stories = ref.watch(authorStoriesProvider(authorId))
    if (!stories.value) return stories
    const events = ref.watch(storyEventsProvider)
    const clock = ref.watch(serviceClockProvider)
    const value = stories.value.filter(story => isToday(story, clock))
    // When a timer fires, the event makes the author's list drop the story, since `isToday` is
    // then false, and the tray checks itself, too. Timers are tied to this value and go with it,
    // so a changed list doesn't leave old ones running.
    for (const story of value)
      ref.onDispose(
        after(story.expiresAt.getTime() - clock.now(), () => events.tell({ kind: 'ended', story })),
      )
    return { ...stories, value }
  },
)

/** The stories of a highlight as the service has them. Views watch `highlightStoriesProvider` instead. */
export const highlightListProvider = controllerFamily('highlightList', (ref, id: string) => {
  const places = ref.watch(storyPlacesProvider)
  const emptied = ref.watch(emptiedHighlightsProvider)
  return storyList(ref, {
    path: path`/highlights/${id}/stories`,
    // Stories from the service or already listed stay. One that arrives by an event gets in only
    // if its places name this highlight; with no places known, it stays out.
    belongs: (story, isKnown) => isKnown || !!places.get(story.id)?.highlightIds.includes(id),
    // Also reached when the service refuses the list, as that tells an empty one: the highlight
    // then leaves the profile, too.
    tell: stories => stories.length === 0 && emptied.tell(id),
  })
})
