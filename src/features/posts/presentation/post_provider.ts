import { recordFamily } from '@/core/records/record_family'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { readOnce } from '@/core/values/read_once'
import { accessNewsProvider } from '@/features/people/data/relations'
import { controllerFamily } from '@/platform/container/container'
import { commentNewsProvider } from '../data/comment_events'
import { postRecordsProvider } from '../data/post_records'
import { postsRepositoryProvider } from '../data/posts_repository'

/** A post as it is now, by its id. */
export const postProvider = recordFamily('post', postRecordsProvider)

/**
 * Keeps a post true that somebody looks at by itself: the copy of the phone shows at once, and is read anew. It fails
 * when the post is gone.
 */
export const postLoaderProvider = controllerFamily('postLoader', (ref, id: string) => {
  const repository = ref.watch(postsRepositoryProvider)
  void ref.watch(postRecordsProvider).restore([id])
  return accountValue(
    ref,
    new LoadedValue(() => repository.read(id)),
    accessNewsProvider,
    commentNewsProvider,
  )
})

/** For a form: the post as it was when this page opened, and not before. */
export const freshPostProvider = controllerFamily(
  'freshPost',
  (ref, { id }: { readonly id: string; readonly page: number }) => {
    const posts = ref.watch(postRecordsProvider)
    const repository = ref.watch(postsRepositoryProvider)
    return readOnce(ref, async () => {
      await repository.read(id)
      return posts.get(id)
    })
  },
)
