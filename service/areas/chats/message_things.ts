import { ifThere } from '../../kit/refusal'
import type { World } from '../../world'
import { Streams } from '../live/streams'
import { Posts } from '../posts/posts'
import { Stories } from '../stories/stories'
import type { MessageContent } from './chats'

/** What a message carries of other areas, as this reader may see it now: null once it is gone for them. */
export function thingsOf(
  { photoId, postId, liveId, storyId }: MessageContent,
  world: World,
  readerId: string,
) {
  const [posts, streams, stories] = [world.part(Posts), world.part(Streams), world.part(Stories)]
  return {
    ...(photoId && { photo: world.storage.record(photoId) }),
    ...(postId && { post: ifThere(() => posts.view(posts.seenBy(readerId, postId), readerId)) }),
    ...(liveId && { live: ifThere(() => streams.view(streams.seenBy(readerId, liveId))) }),
    ...(storyId && { story: ifThere(() => stories.record(stories.inChat(readerId, storyId), readerId)) }),
  }
}
