import { composerSurroundings, MediaComposer } from '@/features/media/presentation/media_composer'
import { controllerFamily } from '@/platform/container/container'
import { PostPublication } from '../data/publication'
import { postLimitsProvider } from '../domain/post_limits'
import { postActionsProvider } from './post_actions'

/** Each page has its own: one that was left goes on with what was shared there. */
export const newPostProvider = controllerFamily(
  'newPost',
  (ref, _page: number) =>
    new MediaComposer({
      ...composerSurroundings(ref),
      publication: new PostPublication(ref.watch(postActionsProvider)),
      maxMedia: ref.read(postLimitsProvider).maxMedia,
    }),
)
