import type { Json } from '@/core/json'
import { callStatuses, isMissedCall } from '@/features/calls/domain/call_record'
import { callPushesInFrontProvider } from '@/features/calls/presentation/call_pushes_in_front'
import { readChatRead } from '@/features/chat/domain/message_push'
import { readCallOnStage, stageCallProvider } from '@/features/live/stage/presentation/stage_call'
import { foregroundNotificationsProvider } from '@/features/notifications/presentation/foreground_notifications'
import type { PushForApp } from '@/features/notifications/presentation/push_kinds'
import type { Ref } from '@/platform/container/container'

/** Makes what takes a push. If that returns false, the push goes to the phone's notifications. */
type MakeHearer = (ref: Pick<Ref, 'read'>) => (push: Json) => boolean | Promise<boolean>

const chatRead: MakeHearer = ref => push => {
  ref.read(foregroundNotificationsProvider.controller).hearRead(readChatRead(push))
  // The chat's notification may still stand among the phone's: there, the push removes it.
  return false
}

const call: MakeHearer = ref => async push => {
  await ref.read(callPushesInFrontProvider).hear(push)
  return true
}

const callOver: MakeHearer = ref => async push => {
  await ref.read(callPushesInFrontProvider).hear(push)
  // A missed call also gets a notification: perhaps nobody was looking.
  return !isMissedCall({ status: push.enum('status', callStatuses) }, false)
}

const stageCall: MakeHearer = ref => push => {
  ref.read(stageCallProvider.controller).hearPush(readCallOnStage(push))
  return true
}

/** What takes each kind of push while the app is in front. */
export const pushHearers: Readonly<Record<PushForApp, MakeHearer>> = {
  live_invite: stageCall,
  chat_read: chatRead,
  call,
  call_over: callOver,
}
