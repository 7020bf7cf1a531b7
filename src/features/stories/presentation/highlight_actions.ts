/*
 * Sends each highlight change straight to the repository and then brings the local state in line
 * with it. One private method makes the request, applies the outcome to the owner's list and marks
 * that list as possibly out of date. When a request throws, the steps after it are skipped, so the
 * list, the record of places and the listeners hear only of changes that went through. Adding or
 * removing a single story also updates its places and tells an event.
 */
import type { Events } from '@/core/events'
import type { LoadedValue } from '@/core/loaded_value'
import type { Records } from '@/core/records/records'
import { provider } from '@/platform/container/container'
import { type HighlightsRepository, highlightsRepositoryProvider } from '../data/highlights_repository'
import type { Highlight } from '../domain/highlight'
import type { Story } from '../domain/story'
import { highlightsProvider } from './highlights'
import { type StoryEvent, storyEventsProvider } from './story_actions'
import { highlightListProvider } from './story_lists'
import { type StoryPlaces, storyPlacesProvider } from './story_places'

interface Needs {
  readonly repository: HighlightsRepository
  readonly events: Events<StoryEvent>
  readonly places: Records<StoryPlaces>
  readonly highlightsOf: (ownerId: string) => LoadedValue<readonly Highlight[]>
  readonly storiesIn: (highlightId: string) => LoadedValue<readonly Story[]>
}

/** What members do to their own highlights. */
class HighlightActions {
  constructor(private readonly needs: Needs) {}

  /** Of its first story. */
  async create(title: string, story: Story) {
    const { repository } = this.needs
    // The filter is there because a list loaded in the meantime may already have the new
    // highlight.
    const made = await this.#change(
      story.author.id,
      () => repository.create(title, story.id),
      (all, made) => [made, ...all.filter(({ id }) => id !== made.id)],
    )
    this.#place(story, made.id, true)
  }

  async rename(ownerId: string, id: string, title: string) {
    await this.#change(
      ownerId,
      () => this.needs.repository.rename(id, title),
      (all, renamed) => all.map(each => (each.id === id ? renamed : each)),
    )
  }

  async delete(ownerId: string, id: string) {
    await this.#change(
      ownerId,
      () => this.needs.repository.delete(id),
      all => all.filter(each => each.id !== id),
    )
    // Any known story may have been in the highlight, so its id is taken out of each record.
    this.needs.places.changeAll(story => without(id, story))
  }

  /**
   * Whether the story would be gone for good without this highlight. What was done on another phone counts, too, so
   * the service is asked.
   */
  async isLastPlace(story: Story, id: string): Promise<boolean> {
    if (story.expiresAt.getTime() > Date.now()) return false
    // This has to finish before the places are read, or the answer would rest on what this phone
    // knew earlier. A story kept in sun and sea gives false for sun; one kept in sun alone, or
    // with no known place, gives true.
    await this.needs.storiesIn(id).refresh()
    return (this.needs.places.get(story.id)?.highlightIds ?? []).every(each => each === id)
  }

  async setKept(story: Story, id: string, isKept: boolean) {
    const { repository } = this.needs
    // The list itself stays as it is, but going through here still marks it as possibly changed.
    await this.#change(
      story.author.id,
      () => (isKept ? repository.add(id, story.id) : repository.remove(id, story.id)),
      all => all,
    )
    this.#place(story, id, isKept)
  }

  /** Whatever came of it, the service is asked what there is now. */
  async #change<T>(
    ownerId: string,
    request: () => Promise<T>,
    after: (all: readonly Highlight[], outcome: T) => readonly Highlight[],
  ): Promise<T> {
    const highlights = this.needs.highlightsOf(ownerId)
    try {
      const outcome = await request()
      highlights.update(all => after(all, outcome))
      return outcome
    } finally {
      // This runs after a failure as well, since a request can reach the service even when its
      // answer gets lost.
      highlights.upkeep.mayHaveChanged()
    }
  }

  #place(story: Story, id: string, isKept: boolean) {
    const { places, events } = this.needs
    // Taking the id out before adding it keeps it single: adding sun to sun, sea gives sea, sun.
    const others = without(id, places.get(story.id) ?? { id: story.id, highlightIds: [] })
    const now = isKept ? { ...others, highlightIds: [...others.highlightIds, id] } : others
    places.put([now], places.moment())
    events.tell({ kind: 'kept', story })
  }
}

const without = (highlightId: string, { id, highlightIds }: StoryPlaces): StoryPlaces => ({
  id,
  highlightIds: highlightIds.filter(each => each !== highlightId),
})

export const highlightActionsProvider = provider(
  'highlightActions',
  ref =>
    new HighlightActions({
      repository: ref.watch(highlightsRepositoryProvider),
      events: ref.watch(storyEventsProvider),
      places: ref.watch(storyPlacesProvider),
      highlightsOf: ownerId => ref.read(highlightsProvider(ownerId).controller),
      storiesIn: highlightId => ref.read(highlightListProvider(highlightId).controller),
    }),
)
