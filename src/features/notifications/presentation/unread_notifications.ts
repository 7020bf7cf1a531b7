import { sessionUserIdProvider } from '@/core/auth/session'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { catchUpProvider } from '@/core/realtime/catch_up'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { RefreshQueue } from '@/core/refresh_queue'
import { Controller, controllerProvider } from '@/platform/container/container'

/** The count after a change of the inbox, whatever it was. */
const countsProvider = realtimeEvents('unreadNotificationCounts', {
  'notification:inbox_v3_received': json => json.integer('unread'),
  'notification:inbox_v3_changed': json => json.integer('unread'),
})

class UnreadNotifications extends Controller<number> {
  readonly #fetchCount: () => Promise<number>
  readonly #queue = new RefreshQueue(() => this.#load())
  #changes = 0

  constructor(fetchCount: () => Promise<number>) {
    super(0)
    this.#fetchCount = fetchCount
  }

  hear(count: number) {
    this.#changes++
    this.state = count
  }

  async refresh() {
    await this.#queue.request().catch(error => this.reportFailure(error))
  }

  async #load() {
    const changes = this.#changes
    const count = await this.#fetchCount()
    // What was heard meanwhile is newer.
    if (this.isCurrent && this.#changes === changes) this.state = count
  }
}

export const unreadNotificationsProvider = controllerProvider('unreadNotifications', ref => {
  const api = ref.watch(apiClientProvider)
  const unread = new UnreadNotifications(() =>
    api.getObject(path`/notifications/unread`, json => json.integer('count')),
  )
  if (ref.watch(sessionUserIdProvider) === undefined) return unread
  ref.onDispose(ref.watch(countsProvider).listen(count => unread.hear(count)))
  ref.listen(catchUpProvider, () => unread.refresh())
  void unread.refresh()
  return unread
})
