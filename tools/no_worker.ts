/// <reference lib="webworker" />
// Whoever has opened the built app at this address has its worker, which would go on showing that build. The server of
// `npm run dev` gives this one in its place: it clears up, shows the windows what is being developed, and is gone.
import { buildsOnPhone, removeBuild } from '../src/platform/builds/build_copy'
import { changeChosenBuild } from '../src/platform/builds/chosen_build'

const worker = self as unknown as ServiceWorkerGlobalScope

worker.addEventListener('install', () => void worker.skipWaiting())
worker.addEventListener('activate', event => event.waitUntil(leave()))

async function leave() {
  await changeChosenBuild(() => undefined)
  for (const build of await buildsOnPhone()) await removeBuild(build)
  await worker.registration.unregister()
  for (const window of await worker.clients.matchAll({ type: 'window' })) await window.navigate(window.url)
}
