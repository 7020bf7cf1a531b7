import { recordFamily } from '@/core/records/record_family'
import { asyncFamily } from '@/platform/container/container'
import { postRecordsProvider } from '../data/post_records'
import { postsRepositoryProvider } from '../data/posts_repository'

/** A post as it is now, by its id. */
export const postProvider = recordFamily('post', postRecordsProvider)

/** Looks for a post that nobody has shown yet: on the phone, and then at the service. It fails when the post is gone. */
export const postLoaderProvider = asyncFamily('postLoader', async (ref, id: string) => {
  const posts = ref.watch(postRecordsProvider)
  const repository = ref.watch(postsRepositoryProvider)
  if (posts.get(id)) return
  await posts.restore([id])
  if (ref.isCurrent) await repository.read(id)
})
