import { sessionUserIdProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { SystemNotifications } from '@/core/push/system_notifications'
import { catchUpProvider } from '@/core/realtime/catch_up'
import { chatReadEventsProvider } from '@/features/chat/data/chat_read_events'
import { chatRepositoryProvider } from '@/features/chat/data/chat_repository'
import type { ChatUnread } from '@/features/chat/domain/chat_unread'
import type { ChatRead } from '@/features/chat/domain/message_push'
import { clearRead } from '@/features/chat/presentation/chat_pushes'
import { notificationEventsProvider } from '@/features/notifications/data/notification_events'
import { provider } from '@/platform/container/container'
import { shadeProvider } from '@/platform/shade'
import { after } from '@/platform/timers'

/** Takes out of the phone's notifications what the member has read, on whichever phone, and what has run out. */
export class ShadeKeeper {
  #isOver = false
  #cancel = () => {}

  constructor(
    private readonly notifications: SystemNotifications,
    private readonly unread: () => Promise<readonly ChatUnread[]>,
  ) {}

  readonly hearRead = (read: ChatRead) => this.#quietly(() => clearRead(this.notifications, read))

  /** How many entries of the inbox are unread now. */
  readonly hearInbox = (unread: number) =>
    this.#quietly(async () => {
      if (unread > 0) return
      for (const kind of ['activity', 'subscription'])
        for (const { close } of await this.notifications.shown(kind)) close()
    })

  /** Events may have been missed, and iPhones get none: each push to them would have to show something. */
  readonly catchUp = () =>
    this.#quietly(async () => {
      await this.#removeOld()
      const shown = await this.notifications.shown('message')
      if (shown.length === 0) return
      const conversations = await this.unread()
      for (const { about, close } of shown)
        if (conversations.some(each => each.conversationId === about && each.unreadCount === 0)) close()
    })

  dispose() {
    this.#isOver = true
    this.#cancel()
  }

  readonly #removeOld = async () => {
    const next = await this.notifications.tidy()
    this.#cancel()
    if (next === undefined || this.#isOver) return
    this.#cancel = after(next - Date.now(), () => void this.#quietly(this.#removeOld))
  }

  async #quietly(work: () => Promise<void>) {
    try {
      await work()
    } catch (error) {
      // The next return to the app, or to the network, tries again.
      if (!(error instanceof UserFacingError)) reporter.reportError(error, 'notifications not cleared')
    }
  }
}

export const shadeKeeperProvider = provider('shadeKeeper', ref => {
  const userId = ref.watch(sessionUserIdProvider)
  if (userId === undefined) return
  const keeper = new ShadeKeeper(
    new SystemNotifications(ref.read(shadeProvider)),
    ref.watch(chatRepositoryProvider).unread,
  )
  ref.onDispose(() => keeper.dispose())
  ref.onDispose(
    ref.watch(chatReadEventsProvider).listen(read => {
      if (read.userId === userId) void keeper.hearRead(read)
    }),
  )
  ref.onDispose(ref.watch(notificationEventsProvider).listen(unread => void keeper.hearInbox(unread)))
  ref.listen(catchUpProvider, () => void keeper.catchUp())
})
