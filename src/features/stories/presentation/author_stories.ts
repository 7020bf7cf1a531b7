/*
 * Holds a list of stories for each author id, loads it from the service and then patches it with
 * the events of that author's stories, so that seeing, publishing or deleting one needs no reload.
 * Listening ends when the controller is disposed.
 */
import { accountValue } from '@/core/account_value'
import { LoadedValue } from '@/core/loaded_value'
import { ApiException } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { relationNewsProvider } from '@/features/people/data/relations'
import { controllerFamily } from '@/platform/container/container'
import { readStory, type Story } from '../domain/story'
import { type StoryEvent, storyEventsProvider } from './story_actions'

/** Any other failure leaves the stories that are there. */
const closed = [401, 403, 404, 410]

class AuthorStories extends LoadedValue<readonly Story[]> {
  protected override async load() {
    try {
      await super.load()
    } catch (error) {
      // The new state carries no value, so stories that were shown until now go away. An error
      // without a status counts as 0 and leaves them.
      if (error instanceof ApiException && closed.includes(error.statusCode ?? 0))
        this.state = { error, busy: false }
      throw error
    }
  }
}

/** The stories of its author, after what has happened to one of them. */
function after({ kind, story }: StoryEvent, all: readonly Story[]): readonly Story[] {
  const others = all.filter(({ id }) => id !== story.id)
  if (kind === 'deleted') return others
  // Taking the story out first keeps it from standing there twice if a load has already brought
  // it. It goes last, as the newest.
  if (kind === 'published') return [...others, story]
  const now = kind === 'seen' ? { ...story, seen: true } : story
  return all.map(each => (each.id === story.id ? now : each))
}

/** What a member shares today, the oldest first. */
export const authorStoriesProvider = controllerFamily('authorStories', (ref, authorId: string) => {
  const api = ref.watch(apiClientProvider)
  const stories = new AuthorStories(() => api.getList(path`/users/${authorId}/stories`, readStory))
  const stop = ref.watch(storyEventsProvider).listen(event => {
    if (event.story.author.id === authorId) stories.update(all => after(event, all))
  })
  ref.onDispose(stop)
  return accountValue(ref, stories, relationNewsProvider)
})
