import type { PushHearer } from '@/core/push/push_handler'
import { callStatuses, isMissedCall } from '@/features/calls/domain/call_record'
import { callControllerProvider } from '@/features/calls/presentation/call_controller/call_controller'
import { readChatRead } from '@/features/chat/domain/message_push'
import { readInvitationPush, stageCallProvider } from '@/features/live/presentation/invitation/stage_call'
import { foregroundNotificationsProvider } from '@/features/notifications/presentation/foreground_notifications'
import type { Ref } from '@/platform/container/container'

type MakeHearer = (ref: Pick<Ref, 'read'>) => PushHearer

const banner: MakeHearer = ref => push => ref.read(foregroundNotificationsProvider.controller).offer(push.raw)

const chatRead: MakeHearer = ref => push => {
  ref.read(foregroundNotificationsProvider.controller).hearRead(readChatRead(push))
  // Its notification may stand there still.
  return false
}

/** It rings, or stops, as soon as the service has said so itself. */
const call: MakeHearer = ref => async () => {
  await ref.read(callControllerProvider.controller).catchUp()
  return true
}

const callOver: MakeHearer = ref => async push => {
  await ref.read(callControllerProvider.controller).catchUp()
  // Perhaps nobody was looking.
  return !isMissedCall({ status: push.enum('status', callStatuses) }, false)
}

const stageCall: MakeHearer = ref => push => {
  ref.read(stageCallProvider.controller).hearPush(readInvitationPush(push))
  return true
}

/** What pushes do in front of the app, by their kinds. */
export const pushHearers: ReadonlyMap<unknown, MakeHearer> = new Map([
  ['message', banner],
  ['activity', banner],
  ['subscription', banner],
  ['live', banner],
  ['live_invite', stageCall],
  ['chat_read', chatRead],
  ['call', call],
  ['call_over', callOver],
])
