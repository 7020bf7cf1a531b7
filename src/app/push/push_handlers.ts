import type { PushHandler } from '@/core/push/push_handler'
import { chatReadPushes, messagePushes } from '@/features/chat/presentation/chat_pushes'
import { liveInviteOverPushes, liveInvitePushes, livePushes } from '@/features/live/presentation/live_pushes'
import { activityPushes, subscriptionPushes } from '@/features/notifications/presentation/activity_pushes'

const handlers: readonly PushHandler[] = [
  messagePushes,
  chatReadPushes,
  activityPushes,
  subscriptionPushes,
  livePushes,
  liveInvitePushes,
  liveInviteOverPushes,
]

export const pushHandlerFor = (kind: unknown) => handlers.find(each => each.kind === kind)
