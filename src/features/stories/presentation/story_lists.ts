/*
 * Keeps the stories of an author or of a highlight in lists that are loaded once and then follow
 * the story events. `storyList` does the shared work: it fetches, remembers what was seen and puts
 * each changed story in its place by age. On top of each list stands a provider that filters it
 * for showing, by the time of day's end or by the highlights a story is in. An author's list also
 * compares itself with the summaries and reports when nothing is left.
 */
import { accountValue } from '@/core/account_value'
import { LoadedValue } from '@/core/loaded_value'
import { isClosed } from '@/core/network/api_exception'
import { type ApiPath, path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { accessNewsProvider } from '@/features/people/data/relations'
import { controllerFamily, family, type Loaded, type Ref } from '@/platform/container/container'
import { after } from '@/platform/timers'
import { readStory, type Story } from '../domain/story'
import { storyEventsProvider } from './story_actions'
import { placesOfProvider, readStoryPlaces, storyPlacesProvider } from './story_places'
import { authorsWithoutStoriesProvider, storySummariesProvider } from './story_tray'

class StoryList extends LoadedValue<readonly Story[]> {
  /** `tellEmpty`: nothing is left, or the service has nothing for this member. */
  constructor(
    fetch: () => Promise<readonly Story[]>,
    private readonly tellEmpty: () => void,
  ) {
    super(fetch)
  }

  /**
   * An event can take away the last story, so emptiness is checked after each change and not only
   * after loading.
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
        // The new state has no `value`, so stories that are closed to this member disappear.
        this.state = { error, busy: false }
        this.tellEmpty()
      }
      throw error
    }
  }

  #look() {
    // A list without a value is not yet loaded and doesn't count as empty.
    if (this.state.value?.length === 0) this.tellEmpty()
  }
}

/** `belongs`: whether a story may stand in it now. */
function storyList(
  ref: Ref,
  path: ApiPath,
  belongs: (story: Story, isKnown: boolean) => boolean,
  tellEmpty = () => {},
) {
  const api = ref.watch(apiClientProvider)
  const places = ref.watch(storyPlacesProvider)
  /** Also those of which the service could not be told. */
  const seen = new Set<string>()
  const list = new StoryList(async () => {
    // Taken before the request, so that `places` knows how old the answer is when it comes.
    const asked = places.moment()
    const all = await api.getList(path, json => ({ story: readStory(json), places: readStoryPlaces(json) }))
    places.put(
      all.flatMap(({ places }) => places ?? []),
      asked,
    )
    // The answer may still call a story unseen that was marked here in the meantime; `seen`
    // corrects it.
    return all
      .map(({ story }) => (seen.has(story.id) ? { ...story, seen: true } : story))
      .filter(story => belongs(story, true))
  }, tellEmpty)
  const stop = ref.watch(storyEventsProvider).listen(({ kind, story }) => {
    const isSeen = kind === 'seen' || story.seen
    if (isSeen) seen.add(story.id)
    list.update(all => {
      const others = all.filter(({ id }) => id !== story.id)
      // `others` is shorter only if the story was in the list, which is what `isKnown` says. An
      // ended story fails `belongs` in an author's list and leaves it, but stays in a highlight
      // that already had it.
      if (kind === 'deleted' || !belongs(story, others.length < all.length)) return others
      return [...others, { ...story, seen: isSeen }].sort((a, b) => +a.createdAt - +b.createdAt)
    })
  })
  ref.onDispose(stop)
  return accountValue(ref, list, accessNewsProvider)
}

/** What a member shares, the oldest first; who shows it watches `storiesTodayProvider`. */
export const authorStoriesProvider = controllerFamily('authorStories', (ref, authorId: string) => {
  const belongs = (story: Story) => story.author.id === authorId && isToday(story)
  const withoutStories = ref.watch(authorsWithoutStoriesProvider)
  const list = storyList(ref, path`/users/${authorId}/stories`, belongs, () => withoutStories.tell(authorId))
  const stop = ref.watch(storySummariesProvider).listen(({ author, storiesCount, lastStoryAt }) => {
    const stories = list.state.value
    if (author.id !== authorId || !stories) return
    // The list is sorted, so its last story is the newest. With 2 stories here and a summary that
    // counts 3, or with another time for the last one, the list is told that it may have changed.
    const isSame = stories.length === storiesCount && +(stories.at(-1)?.createdAt ?? 0) === +lastStoryAt
    if (!isSame) list.upkeep.mayHaveChanged()
  })
  ref.onDispose(stop)
  return list
})

/**
 * A story that expires at this very moment is already out.
 */
const isToday = ({ expiresAt }: Story) => expiresAt.getTime() > Date.now()

/** What a member shares today, the oldest first. A story leaves at the moment when its day is over. */
export const storiesTodayProvider = family(
  'storiesToday',
  (ref, authorId: string): Loaded<readonly Story[]> => {
    const stories = ref.watch(authorStoriesProvider(authorId))
    if (!stories.value) return stories
    const events = ref.watch(storyEventsProvider)
    const value = stories.value.filter(isToday)
    // Each story shown gets a timer for its end, and what `after` returns is run on disposal, so a
    // rebuilt list doesn't keep the old timers.
    for (const story of value)
      ref.onDispose(
        after(story.expiresAt.getTime() - Date.now(), () => events.tell({ kind: 'ended', story })),
      )
    return { ...stories, value }
  },
)

/** Who shows it watches `highlightStoriesProvider`. */
export const highlightListProvider = controllerFamily('highlightList', (ref, id: string) => {
  const places = ref.watch(storyPlacesProvider)
  // What came in the service's answer or is in the list already stays; a story new to it must have
  // this highlight among its places.
  const belongs = (story: Story, isKnown: boolean) =>
    isKnown || !!places.get(story.id)?.highlightIds.includes(id)
  return storyList(ref, path`/highlights/${id}/stories`, belongs)
})

/** What a highlight keeps, the oldest first. */
export const highlightStoriesProvider = family(
  'highlightStories',
  (ref, id: string): Loaded<readonly Story[]> => {
    const stories = ref.watch(highlightListProvider(id))
    if (!stories.value) return stories
    // Only a plain false removes a story. If its places are unknown, the result is undefined and
    // the story stays.
    const stays = (story: Story) =>
      ref.watch(placesOfProvider(story.id), places => places?.highlightIds.includes(id)) !== false
    return { ...stories, value: stories.value.filter(stays) }
  },
)
