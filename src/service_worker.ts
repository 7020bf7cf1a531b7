/// <reference lib="webworker" />
// What runs without a page. Each matter has a module of its own; here they meet the browser's events.
import { hearPushes } from './app/push/push_events'
import { readAppConfig } from './core/config/app_config'
import { reporter } from './core/errors/reporter'
import { startErrorReports } from './core/errors/start_error_reports'
import { BuildKeeper } from './platform/builds/build_keeper'
import { isSignedPicture, PictureKeeper } from './platform/pictures/picture_keeper'
import { hearPages, tellWindows } from './platform/worker/worker_messages'

// The page's own global scope has the same name in the types.
const worker = self as unknown as ServiceWorkerGlobalScope

const config = readAppConfig(import.meta.env, worker.location.origin)
startErrorReports(config)

const builds = new BuildKeeper(worker.location.origin, () => tellWindows(worker, 'another build'))
const pictures = new PictureKeeper()

// A newer worker waits until the app has been closed: browsers lose the pages that are asked for while one takes over from
// another, and this one serves those of any build. So a page may meet a worker that is older than itself.
worker.addEventListener('install', event => {
  event.waitUntil(builds.copyFirst().catch(untilNextStart))
})

/** Without a network there is no copy yet. Browsers tell of it as of an error that nobody caught, so it gives no reason. */
function untilNextStart(error: unknown) {
  if (!(error instanceof TypeError)) throw error
  reporter.recordMessage(`the app not copied: ${error}`)
  return Promise.reject()
}

worker.addEventListener('activate', event => {
  builds.takeOver()
  event.waitUntil(worker.clients.claim())
})

worker.addEventListener('fetch', event => {
  const { request } = event
  const meanwhile = (work: Promise<unknown>) => event.waitUntil(work)
  const answer = isSignedPicture(request)
    ? pictures.show(request, meanwhile)
    : builds.answer(request, meanwhile)
  if (answer) event.respondWith(answer.catch(withoutNetwork))
})

/** The page hears that it got no answer. That is nothing to mend, and as a rejection it would be reported. */
function withoutNetwork(error: unknown) {
  if (!(error instanceof TypeError)) throw error
  reporter.recordMessage(`a file out of reach: ${error}`)
  return Response.error()
}

hearPages(worker, {
  'picture owners': owners => pictures.changeOwners(owners),
  push: hearPushes(worker, config),
  'build order': (order, meanwhile) => builds.obey(order, meanwhile),
})
