/*
 * Closes notifications that have nothing new left to tell, by comparing what the phone shows with
 * the unread chats, the inbox, the page in view and the clock. The provider makes a keeper for the
 * signed-in account and passes it events, changes of page and returns to the app. Events close
 * things at once, while catchUp makes up for those that were missed. Each job runs through
 * #quietly, so that a failure in one leaves the others running.
 */
import { sessionUserIdProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { navigationLocationProvider } from '@/core/navigation/navigation_location'
import type { Page } from '@/core/network/page'
import { SystemNotifications } from '@/core/push/system_notifications'
import { catchUpProvider } from '@/core/realtime/catch_up'
import { callsLocation } from '@/features/calls/calls_locations'
import { chatReadEventsProvider } from '@/features/chat/data/chat_read_events'
import { chatRepositoryProvider } from '@/features/chat/data/chat_repository'
import type { ChatUnread } from '@/features/chat/domain/chat_unread'
import type { ChatRead } from '@/features/chat/domain/message_push'
import { clearRead } from '@/features/chat/presentation/pushes/chat_read_pushes'
import { streamLocation } from '@/features/live/live_locations'
import { notificationEventsProvider } from '@/features/notifications/data/notification_events'
import { notificationsRepositoryProvider } from '@/features/notifications/data/notifications_repository'
import type { AppNotification } from '@/features/notifications/domain/notification'
import { provider } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { shadeProvider } from '@/platform/worker/shade'

interface Needs {
  readonly notifications: SystemNotifications
  readonly unreadChats: () => Promise<readonly ChatUnread[]>
  /** The latest entries of the inbox. */
  readonly inbox: () => Promise<Page<AppNotification>>
  /** The path of the page that the member looks at. */
  readonly path: () => string | undefined
}

/** Takes out of the phone's notifications what the member has read, on whichever phone, and what has run out. */
export class ShadeKeeper {
  readonly #needs: Needs
  /**
   * Set by dispose. A #removeOld that still waits for tidy at that moment must not set a timer
   * afterwards, as nobody would cancel it.
   */
  #isOver = false
  /**
   * Cancels the timer for the next note to run out, and does nothing until there is one.
   */
  #cancel = () => {}

  constructor(needs: Needs) {
    this.#needs = needs
  }

  readonly hearRead = (read: ChatRead) => this.#quietly(() => clearRead(this.#needs.notifications, read))

  /** Hears how many entries of the inbox are unread now. */
  readonly hearInbox = (unread: number) =>
    this.#quietly(async () => {
      // Only zero is clear. With 3 unread, the number doesn't tell which of the notes shown they
      // are, so all stay.
      if (unread === 0) for (const { close } of await this.#activity()) close()
    })

  readonly lookAround = () =>
    this.#quietly(async () => {
      const { notifications, path } = this.#needs
      // An open list of calls shows what these notes tell, so they go together.
      if (path() === callsLocation()) for (const { close } of await notifications.shown('call_over')) close()
      for (const { payload, close } of await notifications.shown('live_invite'))
        if (payload.streamId !== undefined && path() === streamLocation(payload.streamId)) close()
    })

  /** Events may have been missed, and iPhones get no pushes that only remove something: each has to show something. */
  readonly catchUp = () =>
    Promise.all([
      this.lookAround(),
      ...[this.#removeOld, this.#clearChats, this.#clearActivity].map(work => this.#quietly(work)),
    ])

  dispose() {
    this.#isOver = true
    this.#cancel()
  }

  readonly #clearChats = async () => {
    const shown = await this.#needs.notifications.shown('message')
    // With nothing shown, the chats need not be asked for.
    if (shown.length === 0) return
    const chats = await this.#needs.unreadChats()
    // A chat that isn't in the list keeps its notification: only a count of 0 closes it.
    for (const { about, close } of shown)
      if (chats.some(each => each.conversationId === about && each.unreadCount === 0)) close()
  }

  readonly #clearActivity = async () => {
    const shown = await this.#activity()
    if (shown.length === 0) return
    const { items, nextCursor } = await this.#needs.inbox()
    // A read entry on the page, or the lack of an older page, is taken as the end of the unread
    // ones. An empty inbox without a cursor thus closes everything.
    const news = items.filter(({ isRead }) => !isRead)
    // When all entries of the page are unread, older ones may be unread, too.
    if (news.length === items.length && nextCursor !== undefined) return
    // With 'a' unread and 'b' read on the page, notes about 'b' and about an entry not on the page
    // both close, and 'a' stays.
    for (const { about, close } of shown) if (!news.some(({ id }) => id === about)) close()
  }

  async #activity() {
    const { notifications } = this.#needs
    return [...(await notifications.shown('activity')), ...(await notifications.shown('subscription'))]
  }

  /**
   * Sets itself up again: tidy gives the time at which the next note runs out, and the timer then
   * calls this method once more. It ends when tidy gives undefined.
   */
  readonly #removeOld = async () => {
    const next = await this.#needs.notifications.tidy()
    // Cancelled after the wait, not before: when two runs overlap, the later one also removes the
    // timer of the earlier, so that one stands at most.
    this.#cancel()
    if (next === undefined || this.#isOver) return
    this.#cancel = after(next - Date.now(), () => void this.#quietly(this.#removeOld))
  }

  /**
   * Callers drop the promise, so a failure has to end here. A UserFacingError isn't reported.
   */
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
  // Signed out, there is no keeper and nothing is listened to.
  if (userId === undefined) return
  const inbox = ref.watch(notificationsRepositoryProvider)
  const keeper = new ShadeKeeper({
    notifications: new SystemNotifications(ref.read(shadeProvider)),
    unreadChats: ref.watch(chatRepositoryProvider).unread,
    inbox: () => inbox.fetchPage(),
    // Read at each call, not watched: a change of page must not make a new keeper.
    path: () => ref.read(navigationLocationProvider),
  })
  ref.onDispose(() => keeper.dispose())
  ref.onDispose(
    ref.watch(chatReadEventsProvider).listen(read => {
      // The event names who has read. Another member's reading must not clear this member's
      // notifications.
      if (read.userId === userId) void keeper.hearRead(read)
    }),
  )
  ref.onDispose(ref.watch(notificationEventsProvider).listen(unread => void keeper.hearInbox(unread)))
  ref.listen(catchUpProvider, () => void keeper.catchUp())
  ref.listen(navigationLocationProvider, () => void keeper.lookAround())
  // Much may have been read while the app was closed.
  void keeper.catchUp()
})
