import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { asyncProvider } from '@/platform/container/container'
import { isAppInstalledProvider } from '@/platform/page/installed_apps'
import { updateRoadsProvider } from './app_update_provider'

/** Whether the former app, which no longer works, is still on the phone. Looks again on every return. */
export const oldInstallProvider = asyncProvider('oldInstall', async ref => {
  ref.listen(appForegroundProvider, isInFront => isInFront && ref.invalidateSelf())
  return ref.watch(updateRoadsProvider).self && ref.watch(isAppInstalledProvider)('app.tavo.tavo')
})
