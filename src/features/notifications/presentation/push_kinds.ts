/*
 * Gathers the kinds of pushes from calls, chats, live streams and activity in one list, from which
 * both the lookup by name and the types are derived.
 */
import { callOverPushes, callPushes } from '@/features/calls/presentation/call_pushes'
import { chatReadPushes } from '@/features/chat/presentation/pushes/chat_read_pushes'
import { messagePushes } from '@/features/chat/presentation/pushes/message_pushes'
import { livePushes } from '@/features/live/finding/presentation/live_pushes'
import { stageCallOverPushes, stageCallPushes } from '@/features/live/stage/presentation/stage_call_pushes'
import { activityPushes, subscriptionPushes } from './activity_pushes'

/**
 * The const assertion keeps each entry's own type, which PushForApp filters by.
 */
const pushKinds = [
  messagePushes,
  chatReadPushes,
  activityPushes,
  subscriptionPushes,
  livePushes,
  stageCallPushes,
  stageCallOverPushes,
  callPushes,
  callOverPushes,
] as const

type Known = (typeof pushKinds)[number]

/** The kinds of pushes that a controller takes while the app is in front. */
export type PushForApp = Extract<Known, { inFront: 'app' }>['kind']

/**
 * An unknown name, or a value that is no string, gives undefined.
 */
export const pushKindOf = (name: unknown) => pushKinds.find(each => each.kind === name)
