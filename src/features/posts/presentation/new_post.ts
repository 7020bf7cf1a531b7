import { composerSurroundings, MediaComposer } from '@/features/media/presentation/media_composer'
import { controllerFamily, provider } from '@/platform/container/container'
import { ownPostsRepositoryProvider } from '../data/posts_repository'
import { PostPublication, type Publisher } from '../data/publication'
import { postLimitsProvider } from '../domain/post_limits'
import { postActionsProvider } from './post_actions'

const postPublisherProvider = provider('postPublisher', (ref): Publisher => {
  const repository = ref.watch(ownPostsRepositoryProvider)
  const actions = ref.watch(postActionsProvider)
  return {
    async publish(mediaIds, words, key) {
      const post = await repository.publish(mediaIds, words, key)
      // In the session of now: its member may have been away meanwhile. Another one hears nothing.
      ref.read(postActionsProvider).published(post)
      return post
    },
    edit: (post, words) => actions.edit(post, words),
  }
})

/** Each page has its own: one that was left goes on with what was shared there. */
export const newPostProvider = controllerFamily(
  'newPost',
  (ref, _page: number) =>
    new MediaComposer({
      ...composerSurroundings(ref),
      publication: new PostPublication(ref.watch(postPublisherProvider)),
      maxMedia: ref.read(postLimitsProvider).maxMedia,
    }),
)
