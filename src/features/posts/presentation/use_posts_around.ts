import { useMemo } from 'react'
import type { RowsInView } from '@/core/paging/loaded_pages'
import { useOperations, useWatch } from '@/platform/container/react'
import { newerPostsProvider, type PostsFromKey, postsFromProvider } from './post_lists'

/** Two lists that begin at the same post, as one that opens there. */
export function usePostsAround(key: PostsFromKey) {
  const [newerPosts, olderPosts] = [newerPostsProvider(key), postsFromProvider(key)]
  const [above, below] = [useOperations(newerPosts), useOperations(olderPosts)]
  const { value: newer, error } = useWatch(newerPosts)
  const older = useWatch(olderPosts)

  const state = useMemo(() => {
    if (!older.value || !newer) return older
    return { ...older, value: { ...older.value, items: [...newer.items.toReversed(), ...older.value.items] } }
  }, [newer, older])
  const count = newer?.items.length ?? 0
  const controller = useMemo(
    () => ({
      keyOf: below.keyOf,
      loadMore: () => below.loadMore(),
      retryMore: () => below.retryMore(),
      retry: async () => void (await Promise.all([above.retry(), below.retry()])),
      refresh: async () => void (await Promise.all([above.refresh(), below.refresh()])),
      readSince(moment: number) {
        above.readSince(moment)
        below.readSince(moment)
      },
      look({ first, end }: RowsInView) {
        above.look({ first: Math.max(0, count - end), end: Math.max(0, count - first) })
        below.look({ first: Math.max(0, first - count), end: Math.max(0, end - count) })
      },
    }),
    [above, below, count],
  )
  return {
    state,
    controller,
    above: {
      ...newer,
      ...(error !== undefined && { loadMoreError: error }),
      loadMore: () => above.loadMore(),
      retryMore: () => (newer ? above.retryMore() : above.retry()),
    },
  }
}
