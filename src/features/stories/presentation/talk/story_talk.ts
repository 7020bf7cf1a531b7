/*
 * Holds the paged lists of comments and viewers of a story, one controller per story id, and the
 * ways to delete a comment. A list asks for its pages by cursor, the first one without any.
 * Deleting goes to the server first and then edits the comment list in place, so nothing is loaded
 * again for it. The parcels in story_words share both halves: recalling a sent comment deletes it
 * there and then removes it through `shownUnder`.
 */
import type { ApiClient } from '@/core/network/api_client'
import { unlessMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { accountList } from '@/core/paging/account_list'
import { apiClientProvider, ownApiClientProvider } from '@/core/providers'
import { accessNewsProvider } from '@/features/people/data/relations'
import { controllerFamily, provider } from '@/platform/container/container'
import { readStoryComment, readStoryView, type StoryComment, type StoryView } from '../../domain/story_talk'

/** What people say under a story, the newest first. */
export const storyCommentsProvider = controllerFamily('storyComments', (ref, storyId: string) => {
  const api = ref.watch(apiClientProvider)
  const fetchPage = (cursor?: string) =>
    api.getPage(path`/stories/${storyId}/comments`, readStoryComment, { query: { cursor } })
  return accountList<StoryComment>(ref, { keyOf: ({ id }) => id, fetchPage }, accessNewsProvider)
})

/** Who has seen a story of the member's, the latest first. */
export const storyViewsProvider = controllerFamily('storyViews', (ref, storyId: string) => {
  const api = ref.watch(apiClientProvider)
  return accountList<StoryView>(ref, {
    // The viewer's user id is the key of an entry, where a comment has an id of its own.
    keyOf: ({ user }) => user.id,
    fetchPage: cursor => api.getPage(path`/stories/${storyId}/viewers`, readStoryView, { query: { cursor } }),
  })
})

export const removeStoryComment = (api: ApiClient, storyId: string, id: string) =>
  api.send('DELETE', path`/stories/${storyId}/comments/${id}`).catch(unlessMissing)

export const storyTalkProvider = provider('storyTalk', ref => {
  const api = ref.watch(ownApiClientProvider)
  /** The list of comments under a story, from which a deleted one must be removed. */
  const shownUnder = (storyId: string) => {
    const comments = ref.read(storyCommentsProvider(storyId).controller)
    // An id that is not in the list changes none of its entries.
    return { remove: (id: string) => comments.update(all => all.filter(each => each.id !== id)) }
  }
  return {
    shownUnder,
    async delete(storyId: string, id: string) {
      // The comment leaves this list only once the request has resolved; if that rejects, the
      // error reaches the caller and the comment stays.
      const shown = shownUnder(storyId)
      await removeStoryComment(api, storyId, id)
      shown.remove(id)
    },
  }
})
