/*
 * Maps a notification to the path it opens, by way of the subject of its kind. Inbox entries and
 * push payloads may lack an id, so a missing one leads to the inbox instead of a broken path.
 */
import { chatLocation } from '@/features/chat/chat_locations'
import { requestsLocation } from '@/features/people/people_locations'
import { postLocation } from '@/features/posts/posts_locations'
import { profileLocation, tavoPlusLocation } from '@/features/profile/profile_locations'
import { oneStory } from '@/features/stories/domain/one_story'
import { storyLocation } from '@/features/stories/stories_locations'
import { type NotificationKind, notificationSubjects } from '../domain/notification'
import { notificationsLocation } from '../notifications_locations'

interface Target {
  readonly kind: NotificationKind
  readonly actorId?: string | undefined
  readonly postId?: string | undefined
  readonly conversationId?: string | undefined
  readonly storyId?: string | undefined
}

/** Where the thing is that a notification tells of, or the inbox if there is no such place. */
export function activityLocation({ kind, actorId, postId, conversationId, storyId }: Target): string {
  const to = (locationOf: (id: string) => string, id: string | undefined) =>
    id === undefined ? notificationsLocation() : locationOf(id)
  // There is no default: a new subject without a case leaves a way to the end without a return,
  // which strict type checking reports.
  switch (notificationSubjects[kind]) {
    case 'conversation':
      return to(chatLocation, conversationId)
    case 'story':
      // Stories are found by their author, so the actor is required. Without a storyId the path
      // covers all of the author's stories; with one, it is narrowed to that story.
      return to(author => {
        const all = storyLocation(author)
        return storyId === undefined ? all : oneStory(all, storyId)
      }, actorId)
    case 'post':
    case 'comment':
      return to(postLocation, postId)
    case 'member':
      return to(profileLocation, actorId)
    case 'request':
      return requestsLocation()
    case 'notice':
      return notificationsLocation()
    case 'subscription':
      return tavoPlusLocation()
  }
}
