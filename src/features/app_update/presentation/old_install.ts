import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { asyncProvider } from '@/platform/container/container'
import { isAppInstalledProvider } from '@/platform/installed_apps'
import { updateRoadsProvider } from './app_update_provider'

/** Whether the former app, which no longer works, is still on the phone. Looks again on every return. */
export const oldInstallProvider = asyncProvider('oldInstall', async ref => {
  const { self } = ref.watch(updateRoadsProvider)
  const isForeground = ref.watch(appForegroundProvider)
  return self && isForeground && ref.watch(isAppInstalledProvider)('app.tavo.tavo')
})
