import { FormatError } from '@/core/json'
import { chatLocation } from '@/features/chat/chat_locations'
import { requestsLocation } from '@/features/people/people_locations'
import { postLocation } from '@/features/posts/posts_locations'
import { profileLocation } from '@/features/profile/profile_locations'
import { storyLocation } from '@/features/stories/stories_locations'
import { tavoPlusLocation } from '@/features/subscriptions/subscriptions_locations'
import type { NotificationKind } from '../domain/notification'
import { notificationsLocation } from '../notifications_locations'

interface Target {
  readonly kind: NotificationKind
  readonly actorId?: string | undefined
  readonly postId?: string | undefined
  readonly conversationId?: string | undefined
  readonly storyId?: string | undefined
}

/** Where the thing itself is that the member hears of. */
export function activityLocation(target: Target): string {
  const needed = (name: 'actorId' | 'postId' | 'conversationId') => {
    const id = target[name]
    if (id === undefined) throw new FormatError(`Missing notification target: ${name}`)
    return id
  }
  switch (target.kind) {
    case 'message':
      return chatLocation(needed('conversationId'))
    case 'storyTag':
      return storyLocation(needed('actorId')) + storyQuery(target.storyId)
    case 'postLike':
    case 'commentLike':
    case 'postComment':
    case 'commentReply':
    case 'postTag':
      return postLocation(needed('postId'))
    case 'follow':
    case 'followAccepted':
      return profileLocation(needed('actorId'))
    case 'followRequest':
      return requestsLocation()
    case 'system':
      return notificationsLocation()
    case 'subscription':
      return tavoPlusLocation()
  }
}

/** The very one, if it is known. */
const storyQuery = (story: string | undefined) =>
  story === undefined ? '' : `?${new URLSearchParams({ story })}`
