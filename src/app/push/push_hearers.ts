import type { PushHearer } from '@/core/push/push_handler'
import { readChatRead } from '@/features/chat/domain/message_push'
import { foregroundNotificationsProvider } from '@/features/notifications/presentation/foreground_notifications'
import type { Ref } from '@/platform/container/container'

type MakeHearer = (ref: Pick<Ref, 'read'>) => PushHearer

const banner: MakeHearer = ref => push => ref.read(foregroundNotificationsProvider.controller).offer(push.raw)

const chatRead: MakeHearer = ref => push => {
  ref.read(foregroundNotificationsProvider.controller).hearRead(readChatRead(push))
  // Its notification may stand there still.
  return false
}

/** What pushes do in front of the app, by their kinds. */
export const pushHearers: ReadonlyMap<unknown, MakeHearer> = new Map([
  ['message', banner],
  ['activity', banner],
  ['subscription', banner],
  ['live', banner],
  ['chat_read', chatRead],
])
