import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { readConnection } from '@/features/people/domain/relationship'
import { connectionList } from '@/features/people/presentation/people_lists'
import { controllerFamily } from '@/platform/container/container'
import { postRecordsProvider } from '../data/post_records'

export type Likeable = 'post' | 'comment'

/** Who likes it, and how the signed-in member stands to them. */
export const likersProvider = controllerFamily(
  'likers',
  (ref, { kind, id }: { kind: Likeable; id: string }) => {
    const api = ref.watch(apiClientProvider)
    const posts = ref.watch(postRecordsProvider)
    const from = kind === 'post' ? path`/posts/${id}/likes` : path`/comments/${id}/likes`
    const fetchPage = (cursor?: string) => api.getPage(from, readConnection, { query: { cursor } })
    return connectionList(
      ref,
      kind === 'post' ? cursor => posts.about(id, () => fetchPage(cursor)) : fetchPage,
    )
  },
)
