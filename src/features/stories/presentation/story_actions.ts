import { sessionEvents } from '@/core/auth/session_events'
import { errandsProvider } from '@/core/errands'
import { unlessMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import type { Story } from '../domain/story'

/** What has happened to a story, mostly by the member. */
export type StoryEvent =
  | { readonly kind: 'published'; readonly story: Story }
  | { readonly kind: 'seen'; readonly story: Story }
  /** Also when the service says that there is no such story. */
  | { readonly kind: 'deleted'; readonly story: Pick<Story, 'id'> }
  /** The story's day is over. */
  | { readonly kind: 'ended'; readonly story: Story }
  /** The story's number of viewers has changed. */
  | { readonly kind: 'counted'; readonly story: Story }

export const storyEventsProvider = sessionEvents<StoryEvent>('storyEvents')

export const storyActionsProvider = provider('storyActions', ref => {
  const api = ref.watch(apiClientProvider)
  const events = ref.watch(storyEventsProvider)
  const errands = ref.watch(errandsProvider)
  return {
    /** The story counts as seen at once, before the service has heard of it. */
    markSeen(story: Story) {
      events.tell({ kind: 'seen', story })
      errands.run(`story ${story.id} seen`, () => api.send('POST', path`/stories/${story.id}/view`))
    },

    async delete(story: Story) {
      await api.send('DELETE', path`/stories/${story.id}`).catch(unlessMissing)
      events.tell({ kind: 'deleted', story })
    },
  }
})
