/*
 * Decides whether the app takes a push itself or leaves it to the phone's notifications. A push
 * that comes over the socket is first handed to the service worker, and only the function returned
 * here judges whether it belongs in front.
 */
import { sessionUserIdProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { Json, type JsonObject } from '@/core/json'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { newsEvents } from '@/core/push/news_line'
import { pushTokenProvider } from '@/features/notifications/data/push_token'
import { foregroundNotificationsProvider } from '@/features/notifications/presentation/foreground_notifications'
import { pushKindOf } from '@/features/notifications/presentation/push_kinds'
import { provider } from '@/platform/container/container'
import { tellWorker } from '@/platform/worker/worker_messages'
import { pushHearers } from './push_hearers'

/** Without a subscription at a push server, pushes come over the socket. */
const localPushesProvider = newsEvents('localPushes', {
  'push:local': json => ({ token: json.text('token'), push: json.object('data').raw }),
})

/** Takes what the service worker hears while the app is in front. False leaves it to the worker. */
export const pushRoutingProvider = provider('pushRouting', ref => {
  ref.onDispose(
    ref.watch(localPushesProvider).listen(async ({ token, push }) => {
      if (await ref.read(pushTokenProvider).isOurs(token)) void tellWorker('push', push)
    }),
  )
  // Watched, so that a change of account makes a new function that compares with the new member.
  const userId = ref.watch(sessionUserIdProvider)
  return async (push: JsonObject): Promise<boolean> => {
    const kind = pushKindOf(push.kind)
    // Without the check of userId, a push without a recipientId would match when nobody is signed
    // in: both are undefined.
    const isHere = ref.read(appForegroundProvider) && userId !== undefined && push.recipientId === userId
    if (!kind || !isHere) return false
    try {
      switch (kind.inFront) {
        case 'banner':
          // The await matters: without it, a rejection would get past this try to the caller.
          return await ref.read(foregroundNotificationsProvider.controller).offer(push)
        case 'app':
          return await pushHearers[kind.kind](ref)(Json.of(push, 'push'))
        case 'phone':
          return false
      }
    } catch (error) {
      reporter.reportError(error, 'a push not handled')
      // After a failure, too, the push is left to the worker.
      return false
    }
  }
})
