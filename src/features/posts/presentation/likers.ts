import { connectionList } from '@/features/people/presentation/people_lists'
import { controllerFamily } from '@/platform/container/container'
import { commentsRepositoryProvider } from '../data/comments_repository'
import { postsRepositoryProvider } from '../data/posts_repository'

export type Likeable = 'post' | 'comment'

/** Who likes a post or a comment, and how the signed-in member stands to them. */
export const likersProvider = controllerFamily(
  'likers',
  (ref, { kind, id }: { kind: Likeable; id: string }) => {
    const posts = ref.watch(postsRepositoryProvider)
    const comments = ref.watch(commentsRepositoryProvider)
    const repository = kind === 'post' ? posts : comments
    return connectionList(ref, cursor => repository.likers(id, cursor))
  },
)
