import { callOverPushes, callPushes } from '@/features/calls/presentation/call_pushes'
import { chatReadPushes } from '@/features/chat/presentation/chat_read_pushes'
import { messagePushes } from '@/features/chat/presentation/message_pushes'
import { liveInviteOverPushes, liveInvitePushes } from '@/features/live/presentation/live_invite_pushes'
import { livePushes } from '@/features/live/presentation/live_pushes'
import { activityPushes, subscriptionPushes } from './activity_pushes'

const pushKinds = [
  messagePushes,
  chatReadPushes,
  activityPushes,
  subscriptionPushes,
  livePushes,
  liveInvitePushes,
  liveInviteOverPushes,
  callPushes,
  callOverPushes,
] as const

type Known = (typeof pushKinds)[number]

/** Those that a controller takes in front of the app. */
export type PushForApp = Extract<Known, { inFront: 'app' }>['kind']

export const pushKindOf = (name: unknown) => pushKinds.find(each => each.kind === name)
