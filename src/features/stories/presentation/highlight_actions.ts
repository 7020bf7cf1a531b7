import type { Events } from '@/core/events'
import type { LoadedValue } from '@/core/loaded_value'
import { provider } from '@/platform/container/container'
import { type HighlightsRepository, highlightsRepositoryProvider } from '../data/highlights_repository'
import type { Highlight } from '../domain/highlight'
import type { Story } from '../domain/story'
import { highlightsProvider } from './highlights'
import { type StoryEvent, storyEventsProvider } from './story_actions'

interface Needs {
  readonly repository: HighlightsRepository
  readonly events: Events<StoryEvent>
  readonly highlightsOf: (ownerId: string) => LoadedValue<readonly Highlight[]>
}

/** What members do to their own highlights. */
class HighlightActions {
  constructor(private readonly needs: Needs) {}

  /** Of its first story, which comes back as it is now. */
  async create(title: string, story: Story): Promise<Story> {
    const { repository } = this.needs
    const made = await this.#change(
      story.author.id,
      () => repository.create(title, story.id),
      (all, made) => [made, ...all.filter(({ id }) => id !== made.id)],
    )
    return this.#kept(story, ids => [...ids, made.id])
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
  }

  /** Gives the story as it is afterwards. */
  async setKept(story: Story, id: string, isKept: boolean): Promise<Story> {
    const { repository } = this.needs
    await this.#change(
      story.author.id,
      () => (isKept ? repository.add(id, story.id) : repository.remove(id, story.id)),
      all => all,
    )
    return this.#kept(story, ids => [...ids.filter(each => each !== id), ...(isKept ? [id] : [])])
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
      highlights.upkeep.mayHaveChanged()
    }
  }

  #kept(story: Story, change: (ids: readonly string[]) => readonly string[]): Story {
    const { own } = story
    if (!own) return story
    const now = { ...story, own: { ...own, highlightIds: change(own.highlightIds) } }
    this.needs.events.tell({ kind: 'kept', story: now })
    return now
  }
}

export const highlightActionsProvider = provider(
  'highlightActions',
  ref =>
    new HighlightActions({
      repository: ref.watch(highlightsRepositoryProvider),
      events: ref.watch(storyEventsProvider),
      highlightsOf: ownerId => ref.read(highlightsProvider(ownerId).controller),
    }),
)
