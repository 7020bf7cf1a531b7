/*
 * Starts the app: reads the config, creates the one scope that view and duties share, draws the
 * view with it and then sets going what can wait. The order matters: error reports start before
 * the scope is created, and the duties are subscribed before the first drawing. Sending from the
 * outbox follows once the first account has settled, and in production the offline copy, the
 * reading ahead and the photo code come one after the other. Outbox and photo code are dynamic
 * imports, so the first screen need not wait for them.
 */
import './app/theme/theme.css'
import { StrictMode } from 'react'
import { TavoApp } from './app/app'
import { draw } from './app/draw'
import { firstAccount } from './app/first_account'
import { loadLater } from './app/load_later'
import { startNews } from './app/push/start_news'
import { routerProvider } from './app/router/router'
import { serverConfigParts } from './app/server_config_parts'
import { streamSoundProvider } from './app/stream_sound'
import { feedbackMessagesProvider } from './app/widgets/feedback/feedback_messages'
import { readAhead, readNext } from './app/widgets/late/late'
import { appConfigProvider, readAppConfig } from './core/config/app_config'
import { findNewerBuildProvider } from './core/config/newer_build'
import { serverConfigPartsProvider } from './core/config/server_config'
import { feedbackProvider } from './core/errors/feedback'
import { errorReportsIdentityProvider } from './core/errors/identity'
import { reportProviderFailure } from './core/errors/provider_failures'
import { reporter } from './core/errors/reporter'
import { startErrorReports } from './core/errors/start_error_reports'
import { appLocaleProvider } from './core/l10n/localizations'
import { openPagesProvider } from './core/navigation/open_pages'
import { updateRequiredProvider } from './core/network/app_outdated'
import { parcelKindsProvider } from './core/outbox/parcel_kinds'
import { pushRecipientDutyProvider } from './core/push/push_recipient'
import { localStoreProvider } from './core/storage/account_stores'
import { isUpdateRequired } from './features/app_update/presentation/app_update_provider'
import { keptPicturesProvider } from './features/media/data/kept_pictures'
import { presenceReportingProvider } from './features/presence/presentation/presence_reporting'
import { subscriptionSyncProvider } from './features/subscriptions/presentation/tavo_plus'
import { createScope, override } from './platform/container/container'
import { keepFocusInView } from './platform/screen/keyboard'
import { followTextSize } from './platform/screen/text_size'
import { widenTouch } from './platform/touch/touch_reach'
import { isFromCopy, keepOfflineCopy } from './platform/worker/updates'

// Whoever has the app on the phone is as a rule signed in: the first tabs come while it is still found out who that is.
if (isFromCopy()) readNext().catch(() => {})

const config = readAppConfig(import.meta.env, location.origin)
startErrorReports(config)

/**
 * What is declared under `core` gets its content from `app` and `features` here, so that `core`
 * need not import them. The override for open pages gives out a function: the router is read when
 * that is called, not while the scope is put together.
 */
const scope = createScope({
  overrides: [
    override(appConfigProvider, () => config),
    override(parcelKindsProvider, () => async () => (await import('./app/parcel_kinds')).parcelKinds),
    override(serverConfigPartsProvider, () => serverConfigParts),
    override(openPagesProvider, ref => () => ref.read(routerProvider)),
    override(updateRequiredProvider, isUpdateRequired),
    override(findNewerBuildProvider, ref => async () => {
      // Loaded when somebody asks for a newer build. If the import fails, the promise rejects, and
      // the caller has to deal with it.
      const { findNewerBuild } = await import('./features/app_update/presentation/offered_update')
      return findNewerBuild(ref)
    }),
    override(feedbackProvider, ref => ref.read(feedbackMessagesProvider.controller)),
  ],
  observer: reportProviderFailure,
})

// Duties without a view, alive as long as the app is.
const duties = [
  errorReportsIdentityProvider,
  localStoreProvider,
  keptPicturesProvider,
  pushRecipientDutyProvider,
  presenceReportingProvider,
  subscriptionSyncProvider,
  streamSoundProvider,
]
// The empty callback is meant: nobody here wants the values, the subscription itself holds the
// provider. Nothing ends these subscriptions.
for (const duty of duties) scope.subscribe(duty, () => {})

const sayLanguage = (locale: string) => {
  document.documentElement.lang = locale
}
// Set once by hand for the locale of the start; the listener below takes over for later changes.
sayLanguage(scope.read(appLocaleProvider))
scope.listen(appLocaleProvider, sayLanguage)

followTextSize()
keepFocusInView()
widenTouch()

// The page must bring an element with the id "root": the `!` satisfies the type check and tests
// nothing at run time.
draw(
  document.getElementById('root')!,
  scope,
  <StrictMode>
    <TavoApp />
  </StrictMode>,
)

startNews(scope)

// Whoever is here reads the first screen before anything leaves that was left here.
firstAccount(scope)
  .then(() => loadLater(scope, () => import('./core/outbox/sending')))
  .then(({ sendingProvider }) => scope.subscribe(sendingProvider, () => {}))

if (import.meta.env.PROD)
  keepOfflineCopy()
    // Before, it would take the line from what the member looks at.
    .then(async isComplete => {
      // An incomplete copy is no error: the chain ends quietly here, without a report and without
      // reading ahead.
      if (!isComplete) return
      await readAhead()
      // What only some phones need is no part of the copy.
      await loadLater(scope, async () => {
        // Awaited inside the callback, so that getting ready counts as part of the late work and
        // its failure reaches the catch below.
        const { darkroomProvider } = await import('./platform/photos/photos')
        await scope.read(darkroomProvider).getReady()
      })
    })
    .catch(error => reporter.recordMessage(`no copy for starts without a network: ${error}`))
