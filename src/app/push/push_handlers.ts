/*
 * Gathers the push handlers of the features in one list and finds the one for a push by its kind.
 */
import type { PushHandler } from '@/core/push/push_handler'
import { callOverPushes, callPushes } from '@/features/calls/presentation/call_pushes'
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
  callPushes,
  callOverPushes,
]

/**
 * A kind that nobody handles gives undefined. Should two handlers share a kind, the earlier in the
 * list wins.
 */
export const pushHandlerFor = (kind: unknown) => handlers.find(each => each.kind === kind)
