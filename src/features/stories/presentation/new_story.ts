/*
 * Connects the media composer with the service for stories. The publisher belongs to the account
 * it was built for: it posts a story or deletes it again, then announces the result if that
 * account is still the current one. Each page number gets its own composer, limited to one medium.
 */
import { sessionUserIdProvider } from '@/core/auth/session'
import { unlessMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { ownApiClientProvider } from '@/core/providers'
import { composerSurroundings, MediaComposer } from '@/features/media/presentation/media_composer'
import { controllerFamily, provider } from '@/platform/container/container'
import { StoryPublication, type StoryPublisher } from '../data/story_publication'
import { readStory } from '../domain/story'
import { type StoryEvent, storyEventsProvider } from './story_actions'

const storyPublisherProvider = provider('storyPublisher', (ref): StoryPublisher => {
  const api = ref.watch(ownApiClientProvider)
  const myId = ref.watch(sessionUserIdProvider) ?? ''
  /** In the session of now: the member may have been away meanwhile. Another one hears nothing. */
  const tell = (event: StoryEvent) => {
    // `myId` was taken when the publisher was built, while this reads the current account. If
    // anna's story arrives after boris has signed in, the ids differ and no event is sent.
    if (ref.read(sessionUserIdProvider) === myId) ref.read(storyEventsProvider).tell(event)
  }
  return {
    async publish(mediaId, words, idempotencyKey) {
      const body = { mediaId, ...words }
      const story = await api.send('POST', path`/stories`, { body, idempotencyKey, read: readStory })
      // Reached only when the service has answered with the story; a failed request throws before
      // it.
      tell({ kind: 'published', story })
    },
    async takeBack(mediaId) {
      const stories = await api.getList(path`/users/${myId}/stories`, readStory)
      // Only the id of the medium is known here, so the stories are searched for it, and each
      // match is deleted and announced in turn.
      for (const story of stories.filter(({ media }) => media.id === mediaId)) {
        await api.send('DELETE', path`/stories/${story.id}`).catch(unlessMissing)
        tell({ kind: 'deleted', story })
      }
    },
  }
})

/** Each page has its own: one that was left goes on with what was shared there. */
export const newStoryProvider = controllerFamily(
  'newStory',
  (ref, _page: number) =>
    new MediaComposer({
      ...composerSurroundings(ref),
      publication: new StoryPublication(ref.watch(storyPublisherProvider)),
      maxMedia: 1,
    }),
)
