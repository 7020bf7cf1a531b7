import { serviceClockProvider } from '@/core/network/service_clock'
import { ownOutboxProvider, watchWaiting } from '@/core/outbox/own_outbox'
import { family, type Loaded, provider } from '@/platform/container/container'
import type { Highlight } from '../../domain/highlight'
import type { Story } from '../../domain/story'
import { highlightListProvider } from '../lists/story_lists'
import { type HighlightChange, highlightParcels, withChange } from './highlight_parcels'
import { highlightsProvider } from './highlights'
import { placesOfProvider } from './story_places'

/** What members do to their own highlights. Each settles when the change is in the outbox. */
export const highlightActionsProvider = provider('highlightActions', ref => {
  const outbox = ref.watch(ownOutboxProvider)
  const clock = ref.watch(serviceClockProvider)
  const put = (change: HighlightChange) => outbox.add(highlightParcels, change)
  return {
    /** Makes a highlight with this story as its first. */
    create: (title: string, { id: storyId }: Story) => put({ act: 'create', title, storyId }),
    rename: (id: string, title: string) => put({ act: 'rename', id, title }),
    delete: (id: string) => put({ act: 'delete', id }),
    keep: ({ id: storyId }: Story, id: string) => put({ act: 'add', id, storyId }),
    /** `mayEnd`: the member knows that the story goes for good. */
    letGo: ({ id: storyId }: Story, id: string, mayEnd: boolean) =>
      put({ act: 'remove', id, storyId, mayEnd }),

    /**
     * Whether the story would be gone for good without this highlight. The service is asked, since another phone may
     * have changed something; changes that are still on their way to it count, too.
     */
    async isLastPlace(story: Story, id: string): Promise<boolean> {
      if (story.expiresAt.getTime() > clock.now()) return false
      await ref.read(highlightListProvider(id).controller).refresh()
      return ref.read(keptInProvider(story.id)).every(each => each === id)
    },
  }
})

const changesProvider = provider('highlightChanges', ref =>
  watchWaiting(ref, highlightParcels)?.map(({ content }) => content),
)

/** What a member keeps on their profile, with what is still on its way to the service. */
export const shownHighlightsProvider = family(
  'shownHighlights',
  (ref, ownerId: string): Loaded<readonly Highlight[]> => {
    const { value, ...state } = ref.watch(highlightsProvider(ownerId))
    if (!value) return state
    const changes = ref.watch(changesProvider)
    if (!changes) return { ...state, busy: true }
    return { ...state, value: changes.reduce((all, change) => withChange(all, change), value) }
  },
)

/** The highlights that hold the story, as the member wants it. */
export const keptInProvider = family('keptIn', (ref, storyId: string): readonly string[] => {
  const known = ref.watch(placesOfProvider(storyId))?.highlightIds ?? []
  return (ref.watch(changesProvider) ?? [])
    .filter(change => change.act === 'delete' || change.storyId === storyId)
    .reduce((ids, { act, id }) => {
      const others = ids.filter(each => each !== id)
      return act === 'add' && id ? [...others, id] : others
    }, known)
})

/** What a highlight keeps, as its owner wants it. */
export const highlightStoriesProvider = family(
  'highlightStories',
  (ref, id: string): Loaded<readonly Story[]> => {
    const { value, ...state } = ref.watch(highlightListProvider(id))
    if (!value) return state
    const stays = ({ id: storyId, own }: Story) => !own || ref.watch(keptInProvider(storyId)).includes(id)
    return { ...state, value: value.filter(stays) }
  },
)

/** Whether a new highlight is on its way to the service. */
export const isHighlightComingProvider = provider('isHighlightComing', ref =>
  (ref.watch(changesProvider) ?? []).some(({ act }) => act === 'create'),
)
