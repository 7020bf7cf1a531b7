import { accountValue } from '@/core/account_value'
import { LoadedValue } from '@/core/loaded_value'
import { ApiException } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { relationNewsProvider } from '@/features/people/data/relations'
import { controllerFamily } from '@/platform/container/container'
import { readStory, type Story } from '../domain/story'
import { storyEventsProvider } from './story_actions'

/** Any other failure leaves the stories that are there. */
const closed = [401, 403, 404, 410]

class AuthorStories extends LoadedValue<readonly Story[]> {
  protected override async load() {
    try {
      await super.load()
    } catch (error) {
      if (error instanceof ApiException && closed.includes(error.statusCode ?? 0))
        this.state = { error, busy: false }
      throw error
    }
  }
}

/** What a member shares today, the oldest first. */
export const authorStoriesProvider = controllerFamily('authorStories', (ref, authorId: string) => {
  const api = ref.watch(apiClientProvider)
  const stories = new AuthorStories(() => api.getList(path`/users/${authorId}/stories`, readStory))
  const stop = ref
    .watch(storyEventsProvider)
    .listen(({ kind, story: { id } }) =>
      stories.update(all =>
        kind === 'deleted'
          ? all.filter(each => each.id !== id)
          : all.map(each => (each.id === id ? { ...each, seen: true } : each)),
      ),
    )
  ref.onDispose(stop)
  return accountValue(ref, stories, relationNewsProvider)
})
