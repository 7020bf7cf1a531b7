import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { controllerFamily } from '@/platform/container/container'
import { postEventsProvider } from '../data/post_events'
import { postsRepositoryProvider } from '../data/posts_repository'

/** Whether the signed-in member has saved a post. */
export const savedPostProvider = controllerFamily('savedPost', (ref, id: string) => {
  const repository = ref.watch(postsRepositoryProvider)
  const saved = new LoadedValue(() => repository.isSaved(id))
  ref.onDispose(
    ref
      .watch(postEventsProvider)
      .listen(event => event.kind === 'saved' && event.postId === id && saved.update(() => event.saved)),
  )
  return accountValue(ref, saved)
})
