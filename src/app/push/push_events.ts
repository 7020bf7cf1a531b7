/// <reference lib="webworker" />
import type { AppConfig } from '@/core/config/app_config'
import { reportProviderFailure } from '@/core/errors/provider_failures'
import { reporter } from '@/core/errors/reporter'
import { isJsonObject, type JsonObject } from '@/core/json'
import { appLocaleProvider, readAppLocalizations } from '@/core/l10n/localizations'
import { keptOpeningProvider } from '@/core/navigation/pending_opening'
import { plainRequests } from '@/core/network/plain_requests'
import { serviceClockProvider } from '@/core/network/service_clock'
import { announcementsProvider } from '@/core/push/announcements'
import { pushRecipientProvider } from '@/core/push/push_recipient'
import { storeOfProvider } from '@/core/storage/local_store'
import { createScope, override } from '@/platform/container/container'
import { databaseProvider } from '@/platform/files/database'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { shadeProvider } from '@/platform/worker/shade'
import { askWindows, tellWindows } from '@/platform/worker/worker_messages'
import { PushBackground } from './push_background'

/** In milliseconds: a window that is busy may need a moment. */
const patience = 2_000
/** Browsers let a tap open a window for a short time only. */
const patienceOfTap = 500

/** Handles pushes and taps on notifications in the service worker. Returns what takes the pushes that a page hears. */
export function hearPushes(
  worker: ServiceWorkerGlobalScope,
  { apiBase }: AppConfig,
): (push: JsonObject) => Promise<void> {
  const scope = createScope({ observer: reportProviderFailure })
  const windows = () => worker.clients.matchAll({ type: 'window', includeUncontrolled: true })

  const background = new PushBackground({
    recipient: scope.read(pushRecipientProvider),
    announcements: scope.read(announcementsProvider),
    clock: scope.read(serviceClockProvider),
    shade: scope.read(shadeProvider),
    async localizations() {
      // A scope reads the chosen language once, and that may have changed since the last push: each gets a new one.
      const database = scope.read(databaseProvider)
      const now = createScope({ overrides: [override(databaseProvider, () => database)] })
      return readAppLocalizations(now).finally(() => now.dispose())
    },
    async offerToWindow(push) {
      const inFront = (await windows()).filter(each => each.visibilityState === 'visible')
      return (await askWindows(inFront, 'push', push, patience)) !== undefined
    },
    openings: scope.read(keptOpeningProvider),
    storeOf: userId => scope.read(storeOfProvider(userId)),
    post: plainRequests(apiBase, scope.read(fetchProvider), () => scope.read(appLocaleProvider)),
  })

  const bringApp = async () => {
    const all = await windows()
    const window = (await askWindows(all, 'opening', undefined, patienceOfTap)) ?? all[0]
    try {
      if (!(await window?.focus().catch(() => undefined))) await worker.clients.openWindow('/')
    } catch (error) {
      // What was tapped opens with the next start.
      reporter.recordMessage(`a tap opened no window: ${error}`)
    }
  }

  worker.addEventListener('push', event => {
    event.waitUntil(
      receivePush(worker, event).catch(error => reporter.reportError(error, 'a push not handled')),
    )
  })
  worker.addEventListener('notificationclick', event => {
    const { notification, action } = event
    notification.close()
    const tapped = async () => {
      const isNeeded = await background.tapped(notification, action)
      await tellWindows(worker, 'note tapped')
      if (isNeeded) await bringApp()
    }
    event.waitUntil(tapped())
  })

  async function receivePush({ registration }: ServiceWorkerGlobalScope, { data }: PushEvent) {
    const push: unknown = data?.json()
    const subscription = await registration.pushManager.getSubscription()
    const mustShow = subscription !== null && isApple(subscription.endpoint)
    await background.receive(isJsonObject(push) ? push : {}, { mustShow })
  }
  return push => background.receive(push)
}

/** Whether the phone is an iPhone: after three pushes that show nothing, it ends the subscription without a word. */
const isApple = (endpoint: string) => new URL(endpoint).hostname.endsWith('push.apple.com')
