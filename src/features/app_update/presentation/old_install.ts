import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { LoadedValue } from '@/core/values/loaded_value'
import { controllerProvider } from '@/platform/container/container'
import { isAppInstalledProvider } from '@/platform/page/installed_apps'
import { updateRoadsProvider } from './app_update_provider'

/** Whether the former app, which no longer works, is still on the phone. Looks again on every return. */
export const oldInstallProvider = controllerProvider('oldInstall', ref => {
  const { self } = ref.watch(updateRoadsProvider)
  const isInstalled = ref.watch(isAppInstalledProvider)
  const value = new LoadedValue(async () => self && isInstalled('app.tavo.tavo'))
  ref.listen(appForegroundProvider, isInFront => isInFront && value.refreshQuietly())
  void value.refreshQuietly()
  return value
})
